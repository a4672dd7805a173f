/*
 * Checks what the order form starts with, given a family, an occasion and what the device
 * remembers. Orders are written straight to `localStorage`, which is emptied before each test of
 * the form. A draft lives in the memory of its module instead, so it lasts until the next `open()`
 * takes it.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { CastMember, OwnStory } from '../../../../shared/stories/records'
import { type Occasion, openForm, pickOf, saveOrderDraft, unnamedHero } from './draft'
import { bringBack } from './note'
import { builtInStyleList } from './styleList'

const member = (id: string, more: Partial<CastMember> = {}): CastMember => ({
  id,
  kind: 'hero',
  name: id,
  role: 'other',
  ...more,
})
const MIRA = member('mira', { role: 'girl' })
/**
 * The sample makes him the only member whose voice the form accepts.
 */
const DAD = member('dad', { role: 'dad', sample: true })
const COTTAGE = member('cottage', { kind: 'place' })
const WHALE: OwnStory = {
  id: 'whale',
  title: '',
  minutes: 3,
  age: 4,
  lang: 'en',
  mine: true,
  createdAt: '',
  segments: [],
  cast: [MIRA, COTTAGE],
}
/**
 * Dad stands first, so a form that falls back to Mira shows that a child is looked for, not just
 * the first hero.
 */
const FAMILY = [DAD, MIRA, COTTAGE]

const open = (occasion: Partial<Occasion> = {}) =>
  openForm({ people: FAMILY, ...occasion }, builtInStyleList(), ['en'])

describe('the order form opens', () => {
  beforeEach(() => localStorage.clear())

  const remember = (order: object) => localStorage.setItem('stories.last', JSON.stringify(order))

  it('with what was ordered last, as far as it is still there and sound', () => {
    // Each field fails by itself: 'gone' isn't in the family, 7 isn't an offered length, Mira has
    // no sample, and the style only needs trimming.
    remember({ heroes: ['dad', 'gone'], place: 'cottage', minutes: 7, voice: 'mira', style: ' felt ' })
    expect(open().form).toMatchObject({
      heroes: ['dad'],
      place: 'cottage',
      minutes: 5,
      voice: 'narrator',
      style: 'felt',
    })
    // Heroes that aren't a list leave nobody, so the first child steps in.
    remember({ heroes: 'dad', voice: 'dad', style: 'crayon' })
    expect(open().form).toMatchObject({ heroes: ['mira'], voice: 'dad', style: 'watercolor' })
  })

  it.each<[string, Partial<Occasion>, string[]]>([
    ['the chosen child first', { selectedKid: MIRA }, ['mira', 'dad']],
    ['nobody but the heroes of the tale', { prev: 'owl', prevTale: { id: 'owl', title: '', n: 2 } }, []],
    ['whom the own story was about', { prev: 'whale', own: [WHALE] }, ['mira']],
    [
      'who was picked in a world, known yet or not',
      { world: { id: 'w', title: '' }, pick: ['new', 'mira'] },
      ['new', 'mira'],
    ],
  ])('with %s', (_who, occasion, heroes) => {
    // Dad is remembered in every case, so his absence shows that the occasion outweighs the last
    // order.
    remember({ heroes: ['dad'] })
    expect(open(occasion).form.heroes).toEqual(heroes)
  })

  it('as it was left for a hero card, with who is new, and only once', () => {
    const { form } = open()
    // The cottage is missing from `known`, so it counts as made since and becomes the place.
    saveOrderDraft({ form: { ...form, wish: 'a whale' }, tries: {}, known: ['mira', 'dad'] })
    expect(open().form).toMatchObject({ heroes: ['mira'], place: 'cottage', wish: 'a whale' })
    expect(open().form.wish).toBe('')
  })

  it('with an order that was refused unseen, unless a story is to be continued', () => {
    // Without `known`, everybody present counts as known, so the empty choice of heroes stays
    // empty.
    bringBack({ form: { ...open().form, wish: 'a zombie', heroes: [] }, tries: {}, error: 'Too scary' })
    // Continuing a story leaves the refused order where it is, for the plain form after it.
    expect(open({ prev: 'own' }).error).toBe('')
    expect(open()).toMatchObject({ error: 'Too scary', form: { wish: 'a zombie', heroes: [] } })
    expect(open().error).toBe('')
  })

  it('asking for the child only where nobody has a name', () => {
    const nameless = member('kid', { role: 'boy', name: '' })
    expect(open().asksKid).toBe(false)
    expect(open({ people: [nameless] })).toMatchObject({ asksKid: true, form: { kidRole: 'boy' } })
    expect(open({ people: [...FAMILY, nameless], selectedKid: nameless }).asksKid).toBe(true)
    expect(open({ people: [...FAMILY, nameless], selectedKid: nameless, prev: 'own' }).asksKid).toBe(false)
  })
})

it('keeps the six heroes who were chosen or made last', () => {
  const people = ['1', '2', '3', '4', '5', '6', '7'].map((id) => member(id))
  // '7' isn't known and joins at the end; of the seven, the last six stay, so '1' drops out.
  const { heroes } = pickOf(people, {
    heroes: ['1', '2', '3', '4', '5', '6'],
    place: null,
    known: ['1', '2', '3', '4', '5', '6'],
  })
  expect(heroes).toEqual(['2', '3', '4', '5', '6', '7'])
})

it('gives a name to the child of the chosen role', () => {
  const people = [member('boy', { role: 'boy', name: '' }), member('girl', { role: 'girl', name: '' })]
  expect(unnamedHero({ people }, 'girl')?.id).toBe('girl')
  expect(unnamedHero({ people: people.slice(0, 1) }, 'girl')?.id).toBe('boy')
})
