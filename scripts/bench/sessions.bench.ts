/*
 * Times finding, listing and serving Sessions among 500, and copying a large recording in. It
 * writes its own small Workspace, because the reference one has no recordings. The first lookup
 * runs once and has no target; the same lookup is then timed again in the Workspace that is
 * already open.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { listSessions, readSession } from '../../core/sessions/list-sessions'
import { serveMedia } from '../../core/sessions/media/media-scheme'
import { copyWithProgress } from '../../core/sessions/recording/copy-progress'
import type { Bench } from './measure'

const STUDIES = 25
const SESSIONS_EACH = 20
const RECORDING_BYTES = 512 * 1024 * 1024

export default async function sessions({ measure, open, folder }: Bench): Promise<void> {
  const root = await folder('workspace')
  let number = 0
  for (let study = 0; study < STUDIES; study++) {
    for (let session = 0; session < SESSIONS_EACH; session++) {
      const at = join(root, `studies/study-${study}/sessions/person-${session}`)
      // Counts on through all Studies, so that IDs are unique: S250 is `person-9` of `study-12`,
      // as 12 * 20 + 10 = 250.
      const id = `S${String(++number).padStart(2, '0')}`
      const recording = 'recording:\n  file: recording.mp4\n  kind: video\n  duration: 3600\n'
      await mkdir(at, { recursive: true })
      await writeFile(
        join(at, 'session.yaml'),
        `id: ${id}\nname: Person ${session}\n${recording}imported: 2026-01-01T00:00:00.000Z\n`,
      )
      // Fifteen bytes are enough for the range asked for below: bytes 2 to 5 are `ving`.
      await writeFile(join(at, 'recording.mp4'), 'moving pictures')
      await writeFile(join(at, 'transcript.yaml'), 'segments: []\n')
    }
  }
  const workspace = await open(root, { watch: false })
  await measure(
    'reading one Session of 500, the first time',
    null,
    () => readSession(workspace, 'S250'),
    { times: 1 },
  )
  await measure('reading one Session of 500', 60, () => readSession(workspace, 'S250'))
  const request = { url: 'quillmoor-media://recording/S250', range: 'bytes=2-5' }
  await measure('a range of its recording', 60, () => serveMedia(workspace, request))
  await measure('the Sessions of a Study', 100, () => listSessions(workspace, 'studies/study-3'))

  const source = join(root, 'long.mp4')
  // Filled by repeating the text. It is written before the clock starts, so only the copying
  // counts.
  await writeFile(source, Buffer.alloc(RECORDING_BYTES, 'moving pictures'))
  await measure('copying 512 MB in', 5000, () =>
    copyWithProgress(source, join(root, 'copy.mp4'), {
      size: RECORDING_BYTES,
      signal: new AbortController().signal,
      // Runs the step it is given at once, with nothing before or after it.
      last: async (step) => step(),
      onProgress: () => undefined,
    }),
  )
}
