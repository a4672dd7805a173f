/*
 * Checks the search from the request to its hits, and then the comparison of words by itself.
 * Importing `./search` for its side effect registers the route that `dispatchLocal` finds, so that
 * import must stay although it names nothing. All searches read one diary in memory, in which each
 * row is there for a particular case.
 */
import { beforeAll, describe, expect, it } from 'vitest'
import { memoryDiary } from '../../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../../core/text/catalogue'
import { dispatchLocal } from '../router'
import './search'
import { oneEditApart, queryTerms, termScore } from './words'

beforeAll(() => loadCatalogue('ru'))

const at = '2026-03-08T10:00:00Z'
const row = (id: string, fields: object) => ({ id, babyId: 'mira', at, ...fields })
/**
 * The milestone lies in the meta data under the child's id, not among the rows. The caption of
 * `endless` has 200,000 words, more than can be handed to one function as arguments, so a search
 * that spread them would fail.
 */
const diary = memoryDiary({
  meta: {
    user: { id: 'ann', units: 'metric' },
    space: { id: 'home' },
    babies: [{ id: 'mira' }],
    'milestones:mira': [{ skill: 'claps', date: '2026-01-05' }],
  },
  health: [
    row('dose', { kind: 'med', medName: 'Нурофен', medRef: 'algifor', doseText: '5 мл' }),
    row('fever', { kind: 'temp', tempTenths: 375, note: 'Вечером жар' }),
    row('ill', { kind: 'symptom', illRef: 'otitis', note: 'parcetamol, а не paracetamol' }),
  ],
  solids: [row('new', { food: 'Кабачок', earlier: true }), row('soup', { food: 'Суп É́lan' })],
  moments: [row('endless', { caption: 'а '.repeat(200_000) })],
  diapers: [row('green', { kind: 'dirty', color: 'green' })],
  cheatsheets: [{ id: 'sheet', babyId: '', at, title: 'Сон' }],
})

async function find(query: string, more = '') {
  const answer = await dispatchLocal(`search?q=${encodeURIComponent(query)}${more}`, {}, diary)
  return answer.json()
}
/**
 * A milestone has no id of its own here and is told by its skill.
 */
const idsOf = async (query: string, more?: string) =>
  (await find(query, more)).hits.map(
    (hit: { row: { id?: string; skill?: string } }) => hit.row.id ?? hit.row.skill,
  )

describe('the search', () => {
  it('marks the words it found where they stand, whatever their case and accents', async () => {
    const { total, hits } = await find('ELAN')
    expect([total, hits[0]]).toMatchObject([1, { kind: 'solids', field: 'food', fuzzy: false }])
    // Marks count characters of the text as written, so the slice has to bring back the accents
    // that the comparison ignored. Both sides are normalised because an accent can be encoded in
    // more than one way.
    const [[from, to]] = hits[0].marks
    expect(hits[0].text.slice(from, to).normalize('NFC')).toBe('É́lan'.normalize('NFC'))
  })

  it('finds what a record implies', async () => {
    expect(await idsOf('infection')).toEqual(['ill'])
    expect(await idsOf('green')).toEqual(['green'])
    expect(await idsOf('claps')).toEqual(['claps'])
    // The first word stands in the note and the number is implied by the 375 tenths; the comma is
    // read as a point. With 38 the second word is found nowhere, and one missing word is enough to
    // lose the record.
    expect(await idsOf('жар 37,5')).toEqual(['fever'])
    expect(await idsOf('жар 38')).toEqual([])
    // Another brand of the same ingredient.
    expect((await find('motrin')).hits).toMatchObject([
      { row: { id: 'dose' }, marks: [], via: expect.any(String) },
    ])
  })

  it('looks only where it was asked to', async () => {
    // The first word stands only in a solid marked `earlier`, which isn't searched. The other two
    // queries have fewer than two letters.
    expect([await idsOf('кабачок'), await idsOf(''), await idsOf('ж')]).toEqual([[], [], []])
    expect([await idsOf('сон'), await idsOf('сон', '&with=cheatsheets')]).toEqual([[], ['sheet']])
    expect((await find('нурофен', '&offset=1')).hits).toEqual([])
  })
})

// "parcetamol" is cut to the stem "parcetam", which "paracetamol" doesn't contain; but its first
// nine letters, "paracetam", are one letter away, hence 1. "каша" is cut to "каш" and allows words
// of five letters at most, so "кашель" with six gives 0.
it.each([
  ['paracetamol', 'paracetamol', 2],
  ['paracetaml', 'paracetamol', 2],
  ['parcetamol', 'paracetamol', 1],
  ['каша', 'кашу', 2],
  ['каша', 'кашель', 0],
  ['сон', 'сонный', 2],
  ['сон', 'бессонный', 0],
  ['37.5', '37.55', 2],
  ['发烧', '宝宝昨晚发烧了', 2],
  ['ไข้', 'เมื่อคืนมีไข้สูง', 2],
])('of %s, %s is %i', (query, word, score) => {
  const [term] = queryTerms(query)
  expect(term && termScore(word, term)).toBe(score)
})

it('forgives one slip, and not two', () => {
  const pairs = [
    ['sleep', 'sleep'],
    ['slep', 'sleep'],
    ['selep', 'sleep'],
    ['slapp', 'sleep'],
    ['sl', 'sleep'],
  ]
  // "selep" has two neighbours swapped, which is one slip. "slapp" differs in two letters, and
  // "sl" is three letters short.
  expect(pairs.map(([a = '', b = '']) => oneEditApart(a, b))).toEqual([true, true, true, false, false])
})
