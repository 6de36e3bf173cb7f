/**
 * Models of a few bytes that the real speech and speaker libraries load and run, in place of
 * the hundreds of megabytes that the app downloads.
 */

const floats = (...values: number[]) => Buffer.from(Float32Array.from(values).buffer)
const integers = (...values: number[]) => Buffer.from(Int32Array.from(values).buffer)

/** A speech model without weights: it hears nothing. */
export function silentSpeechModel(): Buffer {
  const [words, sounds, textLength, bands, frequencies] = [51_865, 1500, 448, 80, 201]
  return Buffer.concat([
    integers(0x67676d6c, words, sounds, 64, 1, 1, textLength, 64, 1, 1, bands, 1),
    integers(bands, frequencies),
    Buffer.alloc(bands * frequencies * 4),
    // The one word that the library looks up.
    integers(1, 1),
    Buffer.from(' '),
  ])
}

/** Hears a low and a high tone as two people. */
export function toneSegmentationModel(): Buffer {
  const taps = 161
  const tone = (hertz: number) =>
    Array.from({ length: taps }, (_, i) => (Math.cos((i * hertz * Math.PI) / 8000) * 2) / taps)
  // Silence, the low tone, the high tone, and four kinds of talking over each other.
  const never = [-5, -5]
  const kinds = [[0, 0], [20, -10], [-10, 20], never, never, never, never]
  return onnx({
    nodes: [
      node('Conv', ['x', 'tones'], 'filtered', { pads: [80, 80] }),
      node('Abs', ['filtered'], 'loudness'),
      node('AveragePool', ['loudness'], 'frames', { kernel_shape: [991], strides: [270] }),
      node('Conv', ['frames', 'kinds', 'bias'], 'scores'),
      node('LogSoftmax', ['scores'], 'chances', { axis: 1 }),
      node('Transpose', ['chances'], 'y', { perm: [0, 2, 1] }),
    ],
    weights: [
      weights('tones', [2, 1, taps], [...tone(300), ...tone(2000)]),
      weights('kinds', [kinds.length, 2, 1], kinds.flat()),
      weights('bias', [kinds.length], [1, 0, 0, -3, -3, -3, -3]),
    ],
    input: ['N', 1, 'T'],
    output: ['N', 'F', kinds.length],
    about: {
      num_speakers: 3,
      powerset_max_classes: 2,
      num_classes: kinds.length,
      sample_rate: 16_000,
      window_size: 160_000,
      receptive_field_size: 991,
      receptive_field_shift: 270,
    },
  })
}

/** Takes the mean spectrum of a voice for its print. */
export const spectrumEmbeddingModel = (): Buffer =>
  onnx({
    nodes: [
      node('ReduceMean', ['x'], 'mean', { axes: [1], keepdims: 0 }),
      node('Add', ['mean', 'floor'], 'y'),
    ],
    weights: [weights('floor', [1], [12])],
    input: ['N', 'T', 80],
    output: ['N', 80],
    about: {
      framework: '3d-speaker',
      language: 'any',
      sample_rate: 16_000,
      output_dim: 80,
      normalize_samples: 1,
      feature_normalize_type: '',
    },
  })

// An ONNX file is one message in protocol buffers: numbered fields, each a number or bytes.

function varint(value: number): Buffer {
  const bytes: number[] = []
  let rest = BigInt.asUintN(64, BigInt(value))
  for (; rest > 127n; rest >>= 7n) bytes.push(Number(rest & 127n) | 128)
  return Buffer.from([...bytes, Number(rest)])
}

const number = (field: number, value: number) => Buffer.concat([varint(field << 3), varint(value)])

function part(field: number, ...content: (Buffer | string)[]): Buffer {
  const bytes = Buffer.concat(content.map((piece) => Buffer.from(piece as string)))
  return Buffer.concat([varint((field << 3) | 2), varint(bytes.length), bytes])
}

const attribute = ([name, value]: [string, number | number[]]) =>
  typeof value === 'number'
    ? part(5, part(1, name), number(3, value), number(20, 2))
    : part(5, part(1, name), ...value.map((each) => number(8, each)), number(20, 7))

const node = (
  operation: string,
  inputs: string[],
  output: string,
  attributes: Record<string, number | number[]> = {},
) =>
  part(
    1,
    ...inputs.map((name) => part(1, name)),
    part(2, output),
    part(4, operation),
    ...Object.entries(attributes).map(attribute),
  )

const weights = (name: string, shape: number[], values: number[]) =>
  part(
    5,
    ...shape.map((size) => number(1, size)),
    number(2, 1),
    part(8, name),
    part(9, floats(...values)),
  )

const value = (field: number, name: string, shape: (number | string)[]) => {
  const sizes = shape.map((size) =>
    part(1, typeof size === 'number' ? number(1, size) : part(2, size)),
  )
  return part(field, part(1, name), part(2, part(1, number(1, 1), part(2, ...sizes))))
}

interface Network {
  nodes: Buffer[]
  weights: Buffer[]
  input: (number | string)[]
  output: (number | string)[]
  about: Record<string, string | number>
}

const onnx = ({ nodes, weights: initial, input, output, about }: Network): Buffer =>
  Buffer.concat([
    number(1, 8),
    part(8, part(1, ''), number(2, 13)),
    part(
      7,
      ...nodes,
      part(2, 'network'),
      ...initial,
      value(11, 'x', input),
      value(12, 'y', output),
    ),
    ...Object.entries(about).map(([key, text]) => part(14, part(1, key), part(2, `${text}`))),
  ])
