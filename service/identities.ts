import * as z from 'zod/mini'
import type { Identity } from './families.ts'

/**
 * The token with which Apple or Google would tell who somebody is. These are the stand-in's own:
 * tests and fake phones make them, and no other service would believe one.
 */
export const identityToken = (provider: Identity['provider'], subject: string, email?: string) =>
  Buffer.from(JSON.stringify({ provider, subject, email })).toString('base64url')

/** Who a token speaks of: never by the address in it, which may change hands. */
export function identityIn(token: string): Identity | undefined {
  try {
    return IDENTITY.parse(JSON.parse(Buffer.from(token, 'base64url').toString()))
  } catch {
    return undefined
  }
}

const IDENTITY = z.object({ provider: z.enum(['apple', 'google']), subject: z.string() })
