/*
 * Holds every table of texts against the Russian one of the same folder and kind. The tables are
 * gathered once, while the file loads, and each becomes a test case of its own. One test compares
 * the keys, one the wording, and a third, for the top folder alone, the labels that a text quotes.
 * Faults are collected in a list that is expected to be empty, so that one run shows them all.
 */
import { expect, test } from 'vitest'
import { EXCEPTIONS, FORBIDDEN, FORBIDDEN_ANYWHERE, QUOTED_LABELS, STOPS } from './check/rules'

type Table = Readonly<Record<string, string>>

/**
 * `eager` makes the tables available at once, as `test.each` needs them when the tests are
 * declared.
 */
const units = import.meta.glob<Table>(['./*.ts', './diary/*.ts', './family/*.json', '!./*.test.ts'], {
  eager: true,
  import: 'default',
})
/** Each file against the Russian one beside it. */
const tables = Object.entries(units).map(([path, texts]) => {
  // "./family/de.json" gives the folder "./family/", the language "de" and the kind "json", and is
  // then compared with "./family/ru.json".
  const [, folder = '', lang = '', kind = ''] = /(.*\/)([\w-]+)\.(\w+)$/.exec(path) ?? []
  const [source = {}, english = {}] = [units[`${folder}ru.${kind}`], units[`${folder}en.${kind}`]]
  return { file: path.slice(2), lang, texts, source, english }
})

/**
 * "x.few" and "x.other" both have the stem "x". A key counts as plural only if the Russian table
 * has the form `.other` of its stem.
 */
const stemOf = (key: string) => key.replace(/\.(zero|one|two|few|many|other)$/, '')
const isPlural = (source: Table, key: string) => `${stemOf(key)}.other` in source
/** The same text in another language. */
const modelOf = (source: Table, key: string) =>
  source[key] ?? source[isPlural(source, key) ? `${stemOf(key)}.other` : key] ?? ''
/** `{years}` is the number `{y}` with its noun. */
const placeholdersOf = (text: string) =>
  [...new Set(text.replace('{years}', '{y}').match(/\{\w+\}/g))].sort().join()

test.each(tables)('$file has every text, in all the forms of its grammar', ({ lang, texts, source }) => {
  // The runtime knows which forms a language has: English has "one" and "other", so four Russian
  // forms of "x" ask for just "x.one" and "x.other".
  const forms = new Intl.PluralRules(lang).resolvedOptions().pluralCategories
  const expected = Object.keys(source).flatMap((key) =>
    isPlural(source, key) ? forms.map((form) => `${stemOf(key)}.${form}`) : [key],
  )
  // The four forms each yield the same keys, hence the set. A key too many fails just like a
  // missing one.
  expect(Object.keys(texts).sort()).toEqual([...new Set(expected)].sort())
})

test.each(tables)('$file says every text as its language writes it', (table) => {
  const faults = Object.entries(table.texts).flatMap(([key, text]) =>
    EXCEPTIONS[`${table.lang} ${key}`]
      ? []
      : reasonsAgainst(table, key, text).map((why) => `${key}: ${why}: ${text}`),
  )
  expect(faults).toEqual([])
})

function reasonsAgainst(
  { lang, source, english }: (typeof tables)[number],
  key: string,
  text: string,
): string[] {
  // A form that Russian lacks, such as "x.two", is measured against the Russian "x.other".
  const model = modelOf(source, key)
  const rules = [...FORBIDDEN_ANYWHERE, ...(FORBIDDEN[lang] ?? [])]
  const reasons = rules.filter(([pattern]) => pattern.test(text)).map(([, reason]) => reason)
  // It is called for its effect alone: a check that fails adds its reason, and the checks after it
  // still run.
  const check = (isRight: boolean, reason: string) => isRight || reasons.push(reason)

  check(text.trim() !== '' && text !== key, 'no text')
  // Placeholders are compared as a sorted set, so a translation may put them in another order or
  // repeat one.
  check(placeholdersOf(text) === placeholdersOf(model), `the placeholders are ${placeholdersOf(model)}`)
  check(text.split('\n').length === model.split('\n').length, 'other lines than in Russian')
  check(spacesAround(text) === spacesAround(model), 'spaces at an end')
  // It has to be `??`: the empty stop of Thai must not turn into ".". Every text ends with an
  // empty string, so the next check then passes.
  const stop = STOPS[lang] ?? '.'
  check(!isSentence(model) || text.endsWith(stop), 'no full stop at the end')
  check(model.endsWith('.') || !hasStopOnly(text, stop), 'a full stop too much')
  // French is left out, as its own rules ask for a space before "?" and ";".
  check(lang === 'fr' || !/\s[!?:;]/.test(text), 'a space before a mark')
  if (lang !== 'ru' && lang !== 'en') {
    // Lists of names and units may be the same everywhere.
    const isLong = model.length > 20 && /\s\p{Ll}{4}/u.test(text)
    check(CYRILLIC.includes(lang) || !/\p{Script=Cyrillic}/u.test(text), 'a Cyrillic letter')
    // Only a long model with a word in small letters counts: a short label may well be the same in
    // two languages.
    check(!isLong || text !== model, 'the Russian text')
    check(!isLong || text !== modelOf(english, key), 'the English text')
    check(!/\b(the|your|you|with)\b/i.test(text.replace(QUOTED, '')), 'an English word')
  }
  return reasons
}

/** Titles keep their language. */
const QUOTED = /[«»“”„『「‘][^«»“”„』」’]+[»«”“』」’]/gu
const CYRILLIC = ['ru', 'uk', 'bg', 'kk']
/** Units and other short forms end with a full stop, too: "8 oz.", "3 Min.". */
const isSentence = (text: string) => text.endsWith('.') && (text.match(/\p{L}{4,}/gu) ?? []).length > 1
/**
 * The last word must have five letters or more, so "Seiten." is a fault where the Russian has no
 * stop, and "Min." is not.
 */
const hasStopOnly = (text: string, stop: string) =>
  stop === '.' ? /\p{L}{5,}\.$/u.test(text) : stop !== '' && text.endsWith(stop)
/**
 * The bar keeps the two ends apart: a space in front gives " |", one behind gives "| ".
 */
const spacesAround = (text: string) => `${/^\s*/.exec(text)?.[0]}|${/\s*$/.exec(text)?.[0]}`

test.each(tables.filter(({ file }) => !file.includes('/')))(
  '$file quotes labels as they stand',
  ({ lang, texts }) => {
    // The text of `st.auto.kid` has to contain that of `st.book.kid`, letter by letter. A text
    // that is missing altogether counts as wrong too.
    const wrong = Object.entries(QUOTED_LABELS).filter(
      ([key, label]) => !EXCEPTIONS[`${lang} ${key}`] && !texts[key]?.includes(texts[label] ?? key),
    )
    expect(wrong).toEqual([])
  },
)
