import { join } from 'node:path'
import { sampleProvider } from '../../core/sessions/transcription/sample-provider'
import type { TranscriptionProvider } from '../../core/sessions/transcription/transcription-service'
import { localTranscriptionProvider } from './local-provider'
import { ModelStore } from './model-store'

let provider: TranscriptionProvider | undefined

/** One for the whole run, so that every Workspace shares its models and their downloads. */
export function transcriptionProvider(dataFolder: string): TranscriptionProvider {
  provider ??=
    process.env.QUILLMOOR_TRANSCRIBER === 'sample'
      ? sampleProvider
      : localTranscriptionProvider({ models: new ModelStore(join(dataFolder, 'models')) })
  return provider
}
