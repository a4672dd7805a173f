/** The codes that open an account: typed, pasted with their link, or filled in by the phone. */

/** A code of the family app. Letters and digits that are easily mistaken for each other never occur in it. */
export const TRANSFER_CODE = /^[A-HJKMNP-Z2-9]{6}$/

/** Cyrillic capitals that look like a letter or digit of a code. */
const LOOKALIKES: Partial<Record<string, string>> = {
  А: 'A',
  В: 'B',
  Е: 'E',
  К: 'K',
  М: 'M',
  Н: 'H',
  О: 'O',
  Р: 'P',
  С: 'C',
  Т: 'T',
  Х: 'X',
  У: 'Y',
  З: '3',
}

/** The code in what somebody wrote or pasted, whatever the keyboard; what belongs to no code is left out. */
export function normalizeCode(text: string, longest?: number): string {
  const [, linked] = /(?:join|transfer)[/=]([^/?#&\s]*)/i.exec(text) ?? []
  return (linked ?? text)
    .normalize('NFKC')
    .replace(/\p{Nd}/gu, plainDigit)
    .toUpperCase()
    .replace(/./gu, (character) => LOOKALIKES[character] ?? character)
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, longest)
}

/** Every script has its ten digits in a row, the zero first. */
function plainDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0
  let zero = code
  while (/\p{Nd}/u.test(String.fromCodePoint(zero - 1))) zero--
  return String((code - zero) % 10)
}
