/** Writes ZIP archives piece by piece. What goes in is stored as it is: photos don't get smaller. */

import { Refusal } from '../router'

export type ZipEntry = {
  name: string
  /** In ms. */
  at?: number | null
  bytes: Uint8Array<ArrayBuffer>
}

/** The format's numbers end here. */
const MOST_ENTRIES = 65_535
const MOST_BYTES = 4_294_967_295

const LOCAL_HEADER = 0x04034b50
const CENTRAL_RECORD = 0x02014b50
const END_RECORD = 0x06054b50
const VERSION = 20
const UTF8_NAMES = 0x0800
const STORED = 0

/** Holds one entry at a time, and the list of all. */
export async function* zipStream(entries: AsyncIterable<ZipEntry>): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const records: Uint8Array<ArrayBuffer>[] = []
  let offset = 0
  for await (const { name, at, bytes } of entries) {
    const nameBytes = new TextEncoder().encode(name)
    const { time, date } = dosDateTime(at)
    const described = byteWriter()
      .u16(VERSION)
      .u16(UTF8_NAMES)
      .u16(STORED)
      .u16(time)
      .u16(date)
      .u32(crc32(bytes))
      .u32(bytes.length)
      .u32(bytes.length)
      .u16(nameBytes.length)
      .u16(0)
      .done()
    const header = byteWriter().u32(LOCAL_HEADER).raw(described).raw(nameBytes).done()
    const record = byteWriter().u32(CENTRAL_RECORD).u16(VERSION).raw(described)
    // Comment, disk and attributes.
    records.push(record.u16(0).u16(0).u16(0).u32(0).u32(offset).raw(nameBytes).done())
    offset += header.length + bytes.length
    refuseAbove(offset, records.length)
    yield header
    yield bytes
  }

  const size = records.reduce((sum, { length }) => sum + length, 0)
  refuseAbove(offset + size, records.length)
  yield* records
  const counts = byteWriter().u16(0).u16(0).u16(records.length).u16(records.length).done()
  yield byteWriter().u32(END_RECORD).raw(counts).u32(size).u32(offset).u16(0).done()
}

function refuseAbove(bytes: number, entries: number) {
  if (bytes > MOST_BYTES || entries > MOST_ENTRIES) throw new Refusal(413, 'err.failed')
}

/** Collects bytes, with the lowest of each number first. */
export function byteWriter() {
  const bytes: number[] = []
  const writer = {
    u16(value: number) {
      bytes.push(value & 0xff, (value >>> 8) & 0xff)
      return writer
    },
    u32: (value: number) => writer.u16(value & 0xffff).u16(value >>> 16),
    raw(more: Uint8Array) {
      for (const byte of more) bytes.push(byte)
      return writer
    },
    done: () => Uint8Array.from(bytes),
  }
  return writer
}

const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  let rest = byte
  for (let bit = 0; bit < 8; bit++) rest = rest & 1 ? 0xedb88320 ^ (rest >>> 1) : rest >>> 1
  return rest
})

export function crc32(bytes: Uint8Array): number {
  let crc = 0xffffffff
  for (const byte of bytes) crc = (CRC_TABLE[(crc ^ byte) & 0xff] ?? 0) ^ (crc >>> 8)
  return (crc ^ 0xffffffff) >>> 0
}

const FIRST_YEAR = 1980
const LAST_YEAR = 2107

/** The device's time as these archives have it: in steps of two seconds, and from 1980 on. */
export function dosDateTime(at: number | null | undefined): { time: number; date: number } {
  const when = new Date(at ?? Number.NaN)
  const year = when.getFullYear()
  if (!(year >= FIRST_YEAR && year <= LAST_YEAR)) return { time: 0, date: 33 }
  return {
    time: when.getHours() * 2048 + when.getMinutes() * 32 + Math.floor(when.getSeconds() / 2),
    date: (year - FIRST_YEAR) * 512 + (when.getMonth() + 1) * 32 + when.getDate(),
  }
}
