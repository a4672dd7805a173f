/** Lengths, ages and verbs in the family's words. */

import { formatDuration } from '../platform/duration'
import { ageText } from './age'
import { currentLang, hasTextKey, translateIn } from './lookup'

export const durationLabel = (ms: number) => formatDuration(ms, currentLang)

export const babyAgeLabel = (birthDay: string, now = new Date()) => ageText(birthDay, currentLang, now)

/** A verb of the diary in the child's grammatical gender. */
export function verbLabel(lang: string, gender: string | undefined, verb: string): string {
  const key = `verb.${verb}.${gender === 'f' ? 'f' : 'm'}`
  return hasTextKey(key) ? translateIn(lang, key) : key
}
