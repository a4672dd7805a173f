/**
 * Puts 16-bit mono samples behind a 44-byte WAV header, whose numbers are little-endian.
 */
export const SAMPLE_RATE = 11025
const HEADER_BYTES = 44

/** One channel of sound as a file that every browser plays. */
export function wavFile(samples: Int16Array) {
  const file = new Uint8Array(HEADER_BYTES + samples.byteLength)
  const view = new DataView(file.buffer)
  const text = (at: number, letters: string) => file.set(new TextEncoder().encode(letters), at)
  text(0, 'RIFF')
  // Counts what follows these first eight bytes: 100 samples take 200 bytes, the file 244, and
  // this says 236.
  view.setUint32(4, file.length - 8, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, SAMPLE_RATE, true)
  // Bytes per second: 11025 samples of two bytes make 22050.
  view.setUint32(28, SAMPLE_RATE * 2, true)
  view.setUint16(32, 2, true)
  view.setUint16(34, 16, true)
  text(36, 'data')
  view.setUint32(40, samples.byteLength, true)
  file.set(new Uint8Array(samples.buffer), HEADER_BYTES)
  return file
}
