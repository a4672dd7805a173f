/*
 * Covers the pure functions that read, change and compare castings, and the default voice of a
 * hero's role, including role names that no table knows.
 */
import { expect, it } from 'vitest'
import type { Casting } from '../../../../shared/stories/records'
import { defaultVoiceOf } from './presets'
import { castingSlot, sameCasting, setCastingSlot } from './voices'

/**
 * The reader is a ready-made voice but not the default one, so the tests can tell a hidden choice
 * from a reset one.
 */
const casting: Casting = { mode: 'roles', reader: 'narrator-m', parts: { fox: 'papa', owl: 'granny' } }

it('shows every ready-made reader as the default choice, and clears a slot with an empty voice', () => {
  expect(castingSlot(casting, 'narrator')).toBe('')
  expect(castingSlot({ ...casting, reader: 'papa' }, 'narrator')).toBe('papa')
  expect(setCastingSlot(casting, 'narrator', '').reader).toBe('narrator-f')
  expect(setCastingSlot(casting, 'fox', '').parts).toEqual({ owl: 'granny' })
  // The earlier calls had to return copies and leave their argument alone.
  expect(casting.parts).toEqual({ fox: 'papa', owl: 'granny' })
})

it('knows two castings that sound the same', () => {
  expect(sameCasting(casting, { ...casting, parts: { owl: 'granny', fox: 'papa' } })).toBe(true)
  // Both have two slots, so the count alone can't tell them apart; `fox` is missing in the second.
  expect(sameCasting(casting, { ...casting, parts: { owl: 'granny', hare: 'papa' } })).toBe(false)
  expect(sameCasting({ ...casting, parts: {} }, { mode: 'roles', reader: 'narrator-m' })).toBe(true)
})

it.each([
  ['sister', 'girl'],
  ['toy', 'small-animal'],
  ['other', 'narrator-m'],
  ['dragon', undefined],
  ['constructor', undefined],
])('gives a hero who is %s the voice %s', (role, voice) => {
  expect(defaultVoiceOf(role)).toBe(voice)
})
