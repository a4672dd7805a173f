/**
 * Writes a fixed header and then the samples as 16-bit whole numbers, low byte first.
 */
const HEADER_BYTES = 44
const BYTES_PER_SAMPLE = 2

/** One channel of sound as a file that every device plays. */
export function encodeWav16(samples: Float32Array, sampleRate = 44_100): Uint8Array<ArrayBuffer> {
  const dataBytes = samples.length * BYTES_PER_SAMPLE
  const file = new Uint8Array(HEADER_BYTES + dataBytes)
  const view = new DataView(file.buffer)
  const text = (at: number, letters: string) => file.set(new TextEncoder().encode(letters), at)
  text(0, 'RIFF')
  // Counts what follows this field, so the first 8 bytes are left out: 88,200 bytes of sound give
  // 88,236.
  view.setUint32(4, HEADER_BYTES - 8 + dataBytes, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * BYTES_PER_SAMPLE, true)
  view.setUint16(32, BYTES_PER_SAMPLE, true)
  view.setUint16(34, 8 * BYTES_PER_SAMPLE, true)
  text(36, 'data')
  view.setUint32(40, dataBytes, true)
  samples.forEach((sample, index) => {
    // Clamped first, because `setInt16` wraps around: 40,000 would turn into -25,536.
    const level = Math.round(Math.max(-1, Math.min(1, sample)) * 32_767)
    view.setInt16(HEADER_BYTES + index * BYTES_PER_SAMPLE, level, true)
  })
  return file
}
