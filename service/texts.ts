import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { LANGUAGES, pickLanguage } from '../shared/i18n/languages.ts'

type Texts = Readonly<Record<string, string>>

const FOLDER = join(import.meta.dirname, '..', 'i18n')
const fileOf = (language: string) => join(FOLDER, `${language}.ts`)
const loaded = new Map<string, Promise<Texts>>()

/** One of the app's texts, in the first language of a request that has any; nothing when there is no such text. */
export async function textFor(languages: string, key: string): Promise<string | undefined> {
  const written = LANGUAGES.filter((language) => existsSync(fileOf(language)))
  const language = pickLanguage(languages, written)
  const texts = loaded.get(language) ?? load(language)
  loaded.set(language, texts)
  return (await texts)[key]
}

async function load(language: string): Promise<Texts> {
  const { runnerImport } = await import('vite')
  const { module } = await runnerImport<{ default: Texts }>(fileOf(language))
  return module.default
}
