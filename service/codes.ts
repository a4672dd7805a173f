import { randomInt } from 'node:crypto'
import { Refusal } from './answers.ts'
import type { Family } from './families.ts'

type Code = AttachCode | LoginCode | TransferCode
type Sent = { code: string; family: Family; madeAt: number; isSpent?: boolean }
/** Gives the account that asked an address to sign in with, and opens nothing. */
type AttachCode = Sent & { for: 'attach'; email: string }
/** Opens the account of an address, on the install that asked and nowhere else. */
type LoginCode = Sent & { for: 'login'; email: string; install: string }
/** Opens an account wherever it is typed: one phone of a family shows it, another takes it. */
type TransferCode = Sent & { for: 'transfer' }

const VALID_MS = 15 * 60_000
const MOST_WRONG_TRIES = 5
/** A phone whose line breaks claims again, and can't know that it had been heard. */
const CLAIM_AGAIN_MS = 60_000

/** None that look like another. */
const TRANSFER_LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'
const CODE_LENGTH = 6

export const CODE_GONE = {
  en: 'This code is no longer valid. Ask for a new one',
  ru: 'Код уже не действует, запросите новый',
}
const TOO_MANY = {
  en: 'Too many attempts. Please try again in 15 minutes',
  ru: 'Слишком много попыток, подождите 15 минут',
}

export type Codes = ReturnType<typeof createCodes>

/** The codes that open accounts or save them: each for one purpose, once, and not for long. */
export function createCodes(now: () => number, onMail: (email: string, code: string) => void) {
  const codes: Code[] = []
  const wrongTries = new Map<string, { count: number; at: number }>()
  const claims = new Map<string, { token: string; at: number }>()

  function mail(code: AttachCode | LoginCode) {
    codes.push(code)
    onMail(code.email, code.code)
  }

  /** The one that was typed, among those that this asker may use; asking for others at random ends soon. */
  function redeem<Kind extends Code>(asker: string, typed: string, isTheirs: (code: Code) => code is Kind) {
    const tries = wrongTries.get(asker)
    const count = tries && now() - tries.at < VALID_MS ? tries.count : 0
    if (count >= MOST_WRONG_TRIES) throw new Refusal(429, TOO_MANY)
    const code = codes.filter(isTheirs).findLast((each) => each.code === typed)
    if (!code) {
      wrongTries.set(asker, { count: count + 1, at: now() })
      throw new Refusal(400, 'err.badCode')
    }
    if (code.isSpent || now() - code.madeAt >= VALID_MS) throw new Refusal(410, CODE_GONE)
    code.isSpent = true
    wrongTries.delete(asker)
    return code
  }

  return {
    mailToAttach: (email: string, family: Family) =>
      mail({ for: 'attach', code: sixDigits(), email, family, madeAt: now() }),
    mailToLogin: (email: string, family: Family, install: string) =>
      mail({ for: 'login', code: sixDigits(), email, family, install, madeAt: now() }),
    transferCode(family: Family) {
      const letters = Array.from(
        { length: CODE_LENGTH },
        () => TRANSFER_LETTERS[randomInt(TRANSFER_LETTERS.length)],
      )
      const code = letters.join('')
      codes.push({ for: 'transfer', code, family, madeAt: now() })
      return code
    },

    /** The address that a code proves to be the account's own. */
    confirm(family: Family, typed: string) {
      return redeem(
        family.id,
        typed,
        (each): each is AttachCode => each.for === 'attach' && each.family === family,
      ).email
    },
    /** The token that `open` gives for the account behind a code. */
    claim(install: string, typed: string, open: (family: Family) => string) {
      const claimed = claims.get(`${install} ${typed}`)
      if (claimed && now() - claimed.at < CLAIM_AGAIN_MS) return claimed.token
      const { family } = redeem(
        install,
        typed,
        (each): each is LoginCode | TransferCode =>
          each.for === 'transfer' || (each.for === 'login' && each.install === install),
      )
      const token = open(family)
      claims.set(`${install} ${typed}`, { token, at: now() })
      return token
    },

    /** What went out by mail, newest first. */
    mailed: () => codes.flatMap((code) => ('email' in code ? [code] : [])).reverse(),
  }
}

const sixDigits = () => `${randomInt(10 ** (CODE_LENGTH - 1), 10 ** CODE_LENGTH)}`
