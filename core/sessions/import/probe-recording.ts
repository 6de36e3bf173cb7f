/*
 * Describes a picked file as the Session it would become, and writes nothing. The path is checked
 * first; then a transcript goes to its own probe and anything else is probed as media.
 */
import { stat } from 'node:fs/promises'
import { isAbsolute, normalize } from 'node:path'
import { basename } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { SessionError } from '../../records/model/errors'
import { probeMedia } from '../media/probe'
import type { RecordingProbe } from '../model/import'
import { transcriptFormatOf } from '../model/transcript'
import { probeTranscript } from './import-transcript'

/** The file somebody picked to make a Session of. */
export function checkRecordingPath(source: unknown): string {
  // The type is unknown, so a missing value is refused here just like a relative path.
  if (typeof source !== 'string' || !isAbsolute(source))
    throw new SessionError('Choose a recording file to import.')
  return normalize(source)
}

/** What a file would become as a Session, before anything is made. */
export async function probeRecording(_: Workspace, path: string): Promise<RecordingProbe> {
  const source = checkRecordingPath(path)
  return transcriptFormatOf(source) ? probeTranscript(source) : probeFile(source)
}

/**
 * Expects a path that is already checked. A file that can't be probed fails before its size is
 * read.
 */
export async function probeFile(path: string): Promise<RecordingProbe> {
  const { video, duration, audio } = await probeMedia(path)
  const { size } = await stat(path)
  return { path, name: basename(path), size, kind: video ? 'video' : 'audio', duration, audio }
}
