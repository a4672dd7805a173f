import * as z from 'zod/mini'

const LONGEST_ADDRESS = 254

const address = z.email()

/** The address as the service knows it, or null for what is none. */
export function validEmail(text: string): string | null {
  const email = text.trim().toLowerCase()
  return email.length <= LONGEST_ADDRESS && address.safeParse(email).success ? email : null
}

/** An address that its owner recognises and nobody else learns: `an•••@example.com`. */
export function maskEmail(email: string): string {
  const at = email.lastIndexOf('@')
  const name = [...email.slice(0, at)]
  return `${name.slice(0, name.length > 2 ? 2 : 1).join('')}•••${email.slice(at)}`
}
