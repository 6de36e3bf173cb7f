/**
 * Walks through the chunks of a WAV file up to the one named data, and turns its 16-bit samples
 * into fractions.
 */
const HEADER_BYTES = 12
const CHUNK_HEAD_BYTES = 8

/** The samples of a WAV file with 16 bits each, from -1 to 1. */
export function samplesOf(wav: Buffer): Float32Array {
  for (let at = HEADER_BYTES; at + CHUNK_HEAD_BYTES <= wav.length; ) {
    const size = wav.readUInt32LE(at + 4)
    const start = at + CHUNK_HEAD_BYTES
    if (wav.toString('latin1', at, at + 4) === 'data') {
      // A size that reaches beyond the file is cut to what is there.
      const end = Math.min(start + size, wav.length)
      const samples = new Float32Array((end - start) >> 1)
      for (let i = 0; i < samples.length; i++) samples[i] = wav.readInt16LE(start + i * 2) / 32_768
      return samples
    }
    // Chunks start at even places: one of 5 bytes is followed by a padding byte that its size
    // leaves out.
    at = start + size + (size % 2)
  }
  throw new Error('The decoded audio is damaged.')
}
