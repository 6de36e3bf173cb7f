/*
 * Errors of media work and of transcription, each with a `code` that tells the cases apart without
 * reading the message.
 */
import { ReadableError } from '../../base/errors'

export type MediaErrorCode =
  'not-found' | 'unsupported-format' | 'failed' | 'out-of-disk' | 'decoder-missing'

/** What ffmpeg or the disk refused. */
export class MediaError extends ReadableError {
  constructor(
    readonly code: MediaErrorCode,
    message: string,
    options?: { cause?: unknown },
  ) {
    // `cause` keeps the underlying problem, as when `outOfDisk` wraps an ENOSPC error.
    super(message, options)
  }
}

export type TranscriptionErrorCode = 'no-provider' | 'no-audio' | 'failed' | 'missing-model'

export class TranscriptionError extends ReadableError {
  constructor(
    readonly code: TranscriptionErrorCode,
    message: string,
    options?: { cause?: unknown },
  ) {
    super(message, options)
  }
}
