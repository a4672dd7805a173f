import { expect, it } from 'vitest'
import type { CastMember } from '../../../../shared/stories/records'
import { bodyOf, fieldsOf, needsPortrait } from './hero'

const mira: CastMember = {
  id: 'mira',
  kind: 'hero',
  name: 'Mira',
  role: 'girl',
  born: '2022-06-12',
  likes: ['space'],
  look: 'A yellow sweater',
  portrait: 'v1',
}

it('takes a birthday and likes from whoever is no child any more, and gives likes to nobody who has none', () => {
  const fields = { ...fieldsOf(mira), role: 'mom' }
  expect(bodyOf('hero', fields, mira)).toMatchObject({ role: 'mom', born: null, likes: [] })
  const { likes: _, ...guest } = mira
  expect(bodyOf('hero', fieldsOf(guest), guest)).not.toHaveProperty('likes')
})

it.each([
  ['girl', 'girl', null],
  ['girl', 'grandma', 'grandma'],
  ['grandma', 'grandma', null],
])('keeps for a %s the voice %s as %s', (role, voice, kept) => {
  expect(bodyOf('hero', { ...fieldsOf(mira), role, voice }, mira).voice).toBe(kept)
})

it.each([
  ['the words stand as they were', {}, mira, false],
  ['a space was added', { look: 'A yellow sweater ' }, mira, true],
  ['there is no portrait yet', {}, { ...mira, portrait: undefined }, true],
  ['there are no words', { look: ' ' }, { ...mira, portrait: undefined }, false],
  ['nothing is saved yet', {}, undefined, true],
])('draws a portrait or not when %s', (_, change, saved, isDrawn) => {
  expect(needsPortrait('hero', { ...fieldsOf(mira), ...change }, saved)).toBe(isDrawn)
})
