import { rm } from 'node:fs/promises'
import { asMapping } from '../../base/mapping'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'
import { gitStateFile } from './git-state'
import type { Repository } from './repository'

/** A Sync's own commit, kept while its pull waits for picks, so that undoing takes it back too. */
export interface SyncRecord {
  commit: string
  /** Where the branch stood; null when the commit was its first. */
  before: string | null
}

const recordFile = (repo: Repository): Promise<string> => gitStateFile(repo, 'quillmoor-sync.json')

export async function syncRecord(repo: Repository): Promise<SyncRecord | null> {
  try {
    const record = asMapping(JSON.parse(await readFile(await recordFile(repo), 'utf8')))
    if (typeof record?.commit !== 'string') return null
    return {
      commit: record.commit,
      before: typeof record.before === 'string' ? record.before : null,
    }
  } catch {
    return null
  }
}

export async function setSyncRecord(repo: Repository, record: SyncRecord | null): Promise<void> {
  const file = await recordFile(repo)
  if (record) await writeFileAtomic(file, `${JSON.stringify(record)}\n`)
  else await rm(file, { force: true })
}
