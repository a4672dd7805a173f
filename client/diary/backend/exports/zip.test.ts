/*
 * Collects what `zipStream` yields and reads numbers back at fixed offsets, then checks the limit
 * on entries and the packing of dates. `listed` turns an array into the async source that the
 * stream expects.
 */
import { expect, test } from 'vitest'
import { crc32, dosDateTime, type ZipEntry, zipStream } from './zip'

async function* listed(entries: ZipEntry[]) {
  yield* entries
}

test('an archive has the bytes that other programs look for', async () => {
  const entry = { name: '2026-03-08_1905_feeding.jp', bytes: new Uint8Array(1_000) }
  const pieces: Uint8Array[] = []
  for await (const piece of zipStream(listed([entry]))) pieces.push(piece)
  const archive = Buffer.concat(pieces)
  // The name has 26 bytes: 30 + 26 for the header, 1,000 for the content, 46 + 26 for the list's
  // record and 22 for the end make 1,150.
  expect(archive.length).toBe(1_150)
  expect([archive.readUInt32LE(0), archive.readUInt32LE(1_056)]).toEqual([0x04034b50, 0x02014b50])
  // The end record: how many entries, how long their list is, and where it begins.
  const end = archive.subarray(-22)
  expect([end.readUInt16LE(10), end.readUInt32LE(12), end.readUInt32LE(16)]).toEqual([1, 72, 1_056])
  expect(crc32(new TextEncoder().encode('123456789'))).toBe(0xcbf43926)
})

test('more photos than an archive can hold make none', async () => {
  // One more than the 65,535 entries that are allowed.
  const entries = Array.from({ length: 65_536 }, () => ({ name: 'a', bytes: new Uint8Array() }))
  const write = async () => {
    for await (const _ of zipStream(listed(entries)));
  }
  await expect(write()).rejects.toMatchObject({ status: 413 })
})

test('times are those of the device, from 1980 on', () => {
  const at = new Date(2026, 2, 8, 19, 5, 31).getTime()
  // 31 seconds become 15 steps of two seconds, and 2026 is year 46 counted from 1980.
  expect(dosDateTime(at)).toEqual({ time: 19 * 2048 + 5 * 32 + 15, date: 46 * 512 + 3 * 32 + 8 })
  // 33 is 1 * 32 + 1: the first of January in year 0, which is 1980.
  const none = { time: 0, date: 33 }
  expect([dosDateTime(null), dosDateTime(new Date(1979, 11, 31).getTime())]).toEqual([none, none])
})
