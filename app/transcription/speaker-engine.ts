/*
 * Works out who speaks when in a decoded recording. The native addon first finds the turns;
 * regroupSpeakers then groups them anew, asking voicePrint for the sound of the turns it compares.
 * Both halves read the same samples in memory and share one progress: the first fills it up to
 * 0.85, the second the rest.
 */
import { createRequire } from 'node:module'
import { SAMPLE_RATE } from '../../core/sessions/media/decode'
import { regroupSpeakers, type SpeakerTurn } from '../../core/sessions/model/speaker-groups'
import { readFile } from '../../core/system/read-file'
import { asEngine } from './engine-child'
import type { SpeakersInput } from './engine-messages'
import { samplesOf } from './wav'

/** The parts of the sherpa-onnx binding that are used here. */
interface Sherpa {
  OfflineSpeakerDiarization: new (config: object) => { handle: object }
  SpeakerEmbeddingExtractor: new (
    config: object,
  ) => {
    createStream(): {
      acceptWaveform(wave: { sampleRate: number; samples: Float32Array }): void
      inputFinished(): void
    }
    isReady(stream: object): boolean
    compute(stream: object): Float32Array
  }
}

/** Its native part, which also tells how far it is. */
interface SherpaAddon {
  offlineSpeakerDiarizationProcessAsync(
    handle: object,
    samples: Float32Array,
    onProgress: (done: number, all: number) => void,
  ): Promise<SpeakerTurn[]>
}

/** The share of the work that is done once the turns are found. */
const TURNS_FOUND = 0.85
const REPORT_STEP = 0.005

await asEngine(async (input: SpeakersInput, onProgress) => {
  const report = inSteps(onProgress)
  // Requiring from the binding's own path lets './addon.js' below be found beside it, wherever the
  // binding lies.
  const load = createRequire(input.module)
  const sherpa = load(input.module) as Sherpa
  const addon = load('./addon.js') as SherpaAddon
  const embedding = { model: input.embedding, numThreads: input.threads }
  const samples = samplesOf(await readFile(input.wav))
  const { handle } = new sherpa.OfflineSpeakerDiarization({
    segmentation: { pyannote: { model: input.segmentation }, numThreads: input.threads },
    embedding,
    // The expected number of people is applied when the turns are grouped anew.
    clustering: { numClusters: -1, threshold: 0.5 },
    minDurationOn: 0.2,
    minDurationOff: 0.5,
  })
  // Half of the native work counts as 0.425 of the whole, so the progress goes on from there when
  // the regrouping begins.
  const turns = await addon.offlineSpeakerDiarizationProcessAsync(handle, samples, (done, all) =>
    report((TURNS_FOUND * done) / all),
  )
  report(TURNS_FOUND)

  const extractor = new sherpa.SpeakerEmbeddingExtractor(embedding)
  // Each call takes a stream of its own, so that no sound of an earlier call gets into the print.
  // inputFinished has to come before isReady, as it tells the extractor that no more sound
  // follows.
  const voicePrint = (of: readonly SpeakerTurn[]): ArrayLike<number> => {
    const stream = extractor.createStream()
    stream.acceptWaveform({ sampleRate: SAMPLE_RATE, samples: joined(samples, of) })
    stream.inputFinished()
    // Too short a sound has no print, and is then like nobody's.
    return extractor.isReady(stream) ? extractor.compute(stream) : []
  }
  return regroupSpeakers(turns, voicePrint, input.count, (fraction) =>
    report(TURNS_FOUND + (1 - TURNS_FOUND) * fraction),
  )
})

/**
 * Puts the sound of the turns into one array, in the order given. A turn from 1 to 2.5 seconds
 * adds one and a half times SAMPLE_RATE samples; one that ends after the recording is clipped by
 * subarray, and no turns give an empty array. The pieces are views, so the samples are copied just
 * once, into the result.
 */
function joined(samples: Float32Array, turns: readonly SpeakerTurn[]): Float32Array {
  const at = (seconds: number) => Math.floor(seconds * SAMPLE_RATE)
  const pieces = turns.map(({ start, end }) => samples.subarray(at(start), at(end)))
  const whole = new Float32Array(pieces.reduce((length, piece) => length + piece.length, 0))
  let offset = 0
  for (const piece of pieces) {
    whole.set(piece, offset)
    offset += piece.length
  }
  return whole
}

/**
 * Lets a fraction through when it is at least REPORT_STEP above the last one that was: after 0.3,
 * 0.304 is dropped and 0.306 passes. Exactly 1 passes however small the step, or the end could go
 * unreported.
 */
function inSteps(onProgress: (fraction: number) => void): (fraction: number) => void {
  let reported = 0
  return (fraction) => {
    if (fraction - reported < REPORT_STEP && fraction !== 1) return
    reported = fraction
    onProgress(fraction)
  }
}
