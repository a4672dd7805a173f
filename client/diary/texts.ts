/** The diary's own texts. They come with the diary, into the same lookup as all others. */

import type { DiaryPluralKey, DiaryTextKey } from '../../i18n/diary/ru'
import { quietly } from '../core/platform/jobs'
import {
  addTexts,
  type Catalogue,
  currentLang,
  pluralOf,
  type TextKey,
  type TextValues,
  textOf,
} from '../core/text/lookup'

export type { DiaryTextKey }

const files = import.meta.glob<Catalogue>('../../i18n/diary/*.ts', { import: 'default' })
const fileOf = (lang: string) => files[`../../i18n/diary/${lang}.ts`]

/** What every lookup falls back to. */
const SOURCE = 'ru'

/** Brings the texts in; where a language has none yet, the Russian ones take their place. */
export async function loadDiaryTexts(lang: string = currentLang): Promise<void> {
  const isWritten = fileOf(lang) !== undefined
  await Promise.all([load(isWritten ? lang : SOURCE), quietly(() => load(SOURCE))])
}

async function load(lang: string): Promise<void> {
  const texts = await fileOf(lang)?.()
  if (texts) await addTexts(lang, texts)
}

/** A text of the diary or of the whole app. */
export const diaryText = (lang: string, key: DiaryTextKey | TextKey, values?: TextValues): string =>
  textOf(lang, key, values)

/** A text of the diary that depends on a number. */
export const diaryPlural = (lang: string, key: DiaryPluralKey, n: number, values?: TextValues): string =>
  pluralOf(lang, key, n, values)
