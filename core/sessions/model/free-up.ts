import { plural } from '../../base/text'

/** Where a Study's recordings are, when the Workspace lies in a team drive. */
export interface RecordingTally {
  drive: string
  cloud: { count: number; bytes: number }
  downloading: number
  here: { count: number; bytes: number }
  /** Why the app can't free up space on this drive; null when it can. */
  freeUp: string | null
}

export interface FreeUpResult {
  freed: number
  /** Kept, because they play, are transcribed or are cut into clips. */
  inUse: number
  failed: number
}

/** What freeing up a Study's recordings left on this machine; null when nothing. */
export function freedText({
  inUse,
  failed,
}: Pick<FreeUpResult, 'inUse' | 'failed'>): string | null {
  const sentences: string[] = []
  if (inUse > 0)
    sentences.push(
      inUse === 1
        ? 'One recording in use (playing, transcribed or clipped) stays on this Mac.'
        : `${inUse} recordings in use (playing, transcribed or clipped) stay on this Mac.`,
    )
  if (failed > 0) {
    const count = failed === 1 ? 'one recording' : plural(failed, 'recording')
    sentences.push(
      `The drive didn't free up ${count}: they may not have finished uploading. Try again later, or Finder → Remove Download.`,
    )
  }
  return sentences.join(' ') || null
}
