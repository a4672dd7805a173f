/*
 * Checks how voices are dealt out to clouds, and which cloud is lit at a given second.
 */
import { expect, test } from 'vitest'
import { activeSpeakerSlot, speakerSlots } from './speakers'

const said = (...speakers: (string | undefined)[]) => speakers.map((speaker) => ({ text: 'a', speaker }))

test.each<[name: string, speakers: (string | undefined)[], count: number, slots: number[]]>([
  ['nobody', [], 4, [0]],
  ['the narrator alone', [undefined, 'narrator'], 4, [0]],
  ['two voices', [undefined, 'fox'], 2, [0, 1]],
  ['seven voices', ['fox', undefined, 'owl', 'cat', 'hen', 'fox', 'elk', 'bee'], 5, [0, 1, 2, 3, 4, 1, 2]],
])('the clouds of %s', (_, speakers, count, slots) => {
  const found = speakerSlots(said(...speakers))
  expect(found).toMatchObject({ count, hasDialogue: slots.length > 1 })
  expect([...found.slots.values()]).toEqual(slots)
})

test('the cloud of whoever speaks is lit; a lone voice passes from cloud to cloud', () => {
  const lit = (seconds: number[], speakers: (string | undefined)[], marks?: number[]) => {
    const segments = said(...speakers)
    const { slots, hasDialogue } = speakerSlots(segments)
    return seconds.map((second) => activeSpeakerSlot(second, marks, segments, slots, hasDialogue))
  }
  const marks = Array.from({ length: 10 }, (_, index) => 1000 + index * 1000)
  const lone = marks.map(() => undefined)
  expect(lit([0.5, 1, 2, 3, 5, 7, 9.5], lone, marks)).toEqual([0, 0, 0, 1, 2, 3, 0])
  expect(lit([0.5, 1, 2, 3], ['fox', undefined, 'owl'], marks)).toEqual([0, 1, 0, 2])
  // Without marks the clock decides, even with dialogue: 36 / 12 gives 3, and 48 / 12 wraps to 0.
  expect(lit([-1, 11, 12, 36, 48], ['fox'])).toEqual([0, 0, 1, 3, 0])
})
