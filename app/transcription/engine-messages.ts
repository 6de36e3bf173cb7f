/** The variable through which an engine gets its input, as JSON. */
export const ENGINE_INPUT = 'ENGINE_INPUT'

/** What an engine tells the app; after a result or an error it ends. */
export type EngineMessage = { progress: number } | { error: string } | { result: unknown }

export interface WordsInput {
  /** The speech library. */
  module: string
  model: string
  wav: string
  language: string
  threads: number
}

export interface RecognisedWords {
  /** Times in milliseconds. */
  segments: { t0: number; t1: number; text: string }[]
  language?: string
}

export interface SpeakersInput {
  /** The speaker library. */
  module: string
  segmentation: string
  embedding: string
  wav: string
  threads: number
  /** How many people speak; null when nobody said. */
  count: number | null
}
