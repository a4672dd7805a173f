import { expect, test } from 'vitest'

type Table = Readonly<Record<string, string>>

const units = import.meta.glob<Table>(['./**/*.ts', '!./*.test.ts'], { eager: true, import: 'default' })
/** Each file against the Russian one beside it. */
const tables = Object.entries(units).map(([path, texts]) => {
  const [folder, lang] = [path.slice(0, path.lastIndexOf('/') + 1), path.slice(path.lastIndexOf('/') + 1, -3)]
  return { file: path.slice(2), lang, texts, source: units[`${folder}ru.ts`] ?? {} }
})

const stemOf = (key: string) => key.replace(/\.(zero|one|two|few|many|other)$/, '')
const isPlural = (source: Table, key: string) => `${stemOf(key)}.other` in source
const placeholdersOf = (text: string) => [...new Set(text.match(/\{\w+\}/g))].sort().join()

test.each(tables)('$file has every text, in all the forms of its grammar', ({ lang, texts, source }) => {
  const forms = new Intl.PluralRules(lang).resolvedOptions().pluralCategories
  const expected = Object.keys(source).flatMap((key) =>
    isPlural(source, key) ? forms.map((form) => `${stemOf(key)}.${form}`) : [key],
  )
  expect(Object.keys(texts).sort()).toEqual([...new Set(expected)].sort())
})

test.each(tables)('$file says something in every text, and fills in what Russian fills in', (table) => {
  const { texts, source } = table
  const faulty = Object.entries(texts).filter(([key, text]) => {
    const model = source[isPlural(source, key) ? `${stemOf(key)}.other` : key] ?? ''
    return !text.trim() || text === key || placeholdersOf(text) !== placeholdersOf(model)
  })
  expect(faulty).toEqual([])
})
