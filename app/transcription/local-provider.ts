/*
 * Runs two engines on this machine, one for the words and one for the speakers, and joins what
 * they find. `transcribe` fetches the models first, then lets both engines work side by side on
 * one progress bar and gives the lines their speakers at the end. `addSpeakers` runs only the
 * second engine, for lines that exist already. A speaker search that gives an error leaves the
 * words intact in the first case and fails the job in the second.
 */
import { TranscriptionError } from '../../core/sessions/model/errors'
import { assignSpeakers } from '../../core/sessions/model/speaker-groups'
import type {
  TranscriptionContext,
  TranscriptionMedia,
  TranscriptionProvider,
} from '../../core/sessions/transcription/transcription-service'
import { speakerTimeLimit } from './engine-limits'
import { type Engine, findSpeakers, findWords, speakerEngine, wordsEngine } from './engines'
import { fetchModel, fetchModels } from './fetch-models'
import type { ModelStore } from './model-store'
import {
  type Model,
  SPEAKER_MODELS,
  type SpeakerModels,
  USUAL_MODEL,
  WHISPER_MODELS,
} from './model-table'

export interface ProviderOptions {
  models: ModelStore
  whisper?: keyof typeof WHISPER_MODELS
  /** False leaves the speakers unnamed. */
  speakers?: boolean
  /** `auto` lets the engine find out. */
  language?: string
  /** Milliseconds for a recording of so many seconds. */
  speakerTimeLimit?: (duration: number | null) => number
  /** Other models than the published ones. */
  tables?: { speech: Model; voices: SpeakerModels }
  /** Other engines than the app's own. */
  engines?: { words: () => Engine; speakers: () => Engine }
}

/** The share of the bar that the words take while both engines run. */
const WORDS_SHARE = 0.8

const speakersDetail = (fraction: number): string =>
  `Telling speakers apart · ${Math.round(fraction * 100)}%`

/** Transcription by whisper.cpp and sherpa-onnx, without anything leaving the machine. */
export function localTranscriptionProvider(options: ProviderOptions): TranscriptionProvider {
  const { models, whisper = USUAL_MODEL, speakers = true, language = 'auto' } = options
  const { speech, voices } = options.tables ?? {
    speech: WHISPER_MODELS[whisper],
    voices: SPEAKER_MODELS,
  }
  const engines = options.engines ?? { words: wordsEngine, speakers: speakerEngine }
  const voiceModels = [voices.segmentation, voices.embedding]
  const needed = speakers ? [speech, ...voiceModels] : [speech]

  const searchSpeakers = (
    media: TranscriptionMedia,
    context: TranscriptionContext,
    onProgress: (fraction: number) => void,
  ) => {
    const segmentation = models.path(voices.segmentation)
    const embedding = models.path(voices.embedding)
    const limit = (options.speakerTimeLimit ?? speakerTimeLimit)(media.duration)
    const input = { segmentation, embedding, limit }
    return findSpeakers(engines.speakers, input, media, context, onProgress)
  }

  return {
    id: `whisper.cpp/${whisper}`,
    label: 'On this machine (whisper.cpp)',
    locality: 'local',

    // A sum of 0 becomes null, so null means that there is nothing to download.
    setup: async () => ({ downloadBytes: (await models.missingBytes(needed)) || null }),

    async transcribe(media, context) {
      await fetchModels(models, needed, context)
      await media.wav()
      context.progress(0, 'Transcribing')
      const done = { words: 0, speakers: 0 }
      let hasWords = false
      // Each engine knows only its own fraction, so the last one of both is kept. Words at 0.5 and
      // speakers at 0.425 put the bar at 0.8 × 0.5 + 0.2 × 0.425 = 0.485.
      const report = (part: Partial<typeof done>) => {
        Object.assign(done, part)
        context.progress(
          WORDS_SHARE * done.words + (1 - WORDS_SHARE) * done.speakers,
          hasWords ? speakersDetail(done.speakers) : 'Transcribing',
        )
      }
      // Without words nobody needs the speakers.
      const stop = new AbortController()
      const searching = speakers
        ? searchSpeakers(
            media,
            { ...context, signal: AbortSignal.any([context.signal, stop.signal]) },
            (fraction) => report({ speakers: fraction }),
          )
        : null
      // A rejection that comes while the words are still awaited would otherwise count as
      // unhandled, which ends a Node process by default. The original promise keeps its outcome,
      // so the later `await` still throws it.
      searching?.catch(() => undefined) // waited for below, once the words are there
      try {
        const input = { model: models.path(speech), language }
        const { segments, language: heard } = await findWords(
          engines.words,
          input,
          media,
          context,
          (fraction) => report({ words: fraction }),
        )
        hasWords = true
        // `hasWords` has to be set before this, since the report reads it to switch the text to
        // the speakers.
        if (searching) report({ words: 1 })
        const found = await searching
        // The engine counts in milliseconds: a `t1` of 2500 ends at 2.5 seconds.
        const lines = segments.map(({ t0, t1, text }) => ({
          start: t0 / 1000,
          end: t1 / 1000,
          speaker: null,
          text,
        }))
        // `found` is null when no speakers were asked for; then the lines stay unnamed and there
        // is no error either.
        return {
          segments: found && 'turns' in found ? assignSpeakers(lines, found.turns) : lines,
          language: heard,
          speakerError: found && 'error' in found ? found.error : undefined,
        }
      } finally {
        // Ends the speaker search when the words have failed or were cancelled. After a normal run
        // the search is over and this changes nothing.
        stop.abort()
      }
    },

    async addSpeakers(media, context) {
      await Promise.all(voiceModels.map((model) => fetchModel(models, model, context)))
      await media.wav()
      const report = (fraction: number) => context.progress(fraction, speakersDetail(fraction))
      report(0)
      const found = await searchSpeakers(media, context, report)
      if ('error' in found) throw new TranscriptionError('failed', found.error)
      // Gives a function rather than lines, so the caller decides which segments the turns are
      // applied to.
      return (segments) => assignSpeakers(segments, found.turns)
    },
  }
}
