import { expect, test } from 'vitest'
import ru from './ru'

type Table = Readonly<Record<string, string>>

const units = import.meta.glob<{ default: Table }>(['./*.ts', '!./*.test.ts'], { eager: true })
const tables = Object.entries(units).map(([path, unit]) => ({ lang: path.slice(2, -3), texts: unit.default }))

const source: Table = ru
const isPlural = (stem: string) => `${stem}.other` in source
const stemOf = (key: string) => key.replace(/\.(zero|one|two|few|many|other)$/, '')
const placeholdersOf = (text: string) => [...new Set(text.match(/\{\w+\}/g))].sort().join()

test.each(tables)('$lang has every text, in all the forms of its grammar', ({ lang, texts }) => {
  const forms = new Intl.PluralRules(lang).resolvedOptions().pluralCategories
  const stems = new Set(Object.keys(source).map((key) => (isPlural(stemOf(key)) ? stemOf(key) : key)))
  const expected = [...stems].flatMap((stem) =>
    isPlural(stem) ? forms.map((form) => `${stem}.${form}`) : [stem],
  )
  expect(Object.keys(texts).sort()).toEqual(expected.sort())
})

test.each(tables)('$lang says something in every text, and fills in what Russian fills in', ({ texts }) => {
  const faulty = Object.entries(texts).filter(([key, text]) => {
    const model = source[isPlural(stemOf(key)) ? `${stemOf(key)}.other` : key] ?? ''
    return !text.trim() || text === key || placeholdersOf(text) !== placeholdersOf(model)
  })
  expect(faulty).toEqual([])
})
