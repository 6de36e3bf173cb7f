import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileAtomic } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { newEventTime } from './entry-id'
import { MAX_AGE_MS } from './prune'

/** What went to the Trash, and where it stood then. */
export interface Trashed {
  path: string
  /** ISO time, in the order of the entries' events. */
  at: string
}

const TRASHED = 'trashed.json'

/** Also what was put back since: nobody tells of that. */
export async function trashedIn(dir: string): Promise<Trashed[]> {
  const text = await readFile(join(dir, TRASHED), 'utf8').catch(nullIfMissing)
  return text ? (JSON.parse(text) as Trashed[]) : []
}

export async function noteTrashed(dir: string, path: string): Promise<void> {
  const oldest = new Date(Date.now() - MAX_AGE_MS).toISOString()
  const known = (await trashedIn(dir)).filter(({ at }) => at > oldest)
  await mkdir(dir, { recursive: true, mode: 0o700 })
  const text = `${JSON.stringify([...known, { path, at: newEventTime() }])}\n`
  await writeFileAtomic(join(dir, TRASHED), text, { mode: 0o600 })
}
