import { readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { entryTime } from './entry-id'

const MAX_AGE_MS = 30 * 24 * 60 * 60 * 1000
/** A younger version may belong to a change that another process hasn't logged yet. */
const SPARED_MS = 60 * 60 * 1000
/** A log still written this much later than the next entries began is a long job's. */
const LATE_MS = 60 * 1000
/** Its time tells when versions were last swept. */
const SWEPT = 'swept'

/** Drops the entries beyond the newest `limit` or over a month old, and versions nobody names. */
export async function pruneHistory(dir: string, limit: number): Promise<void> {
  const entries = join(dir, 'entries')
  const logs = (await readdir(entries)).filter((name) => name.endsWith('.jsonl')).sort()
  const oldest = Date.now() - MAX_AGE_MS
  const beyond = Math.max(0, logs.length - limit)
  const keptSince = entryTime(logs[beyond] ?? '')
  const old: string[] = []
  for (const [place, name] of logs.entries()) {
    const isLate = async () => (await writtenAt(join(entries, name))) > keptSince + LATE_MS
    if (entryTime(name) < oldest || (place < beyond && !(await isLate()))) old.push(name)
  }
  if (old.length === 0) return
  await Promise.all(old.map((name) => rm(join(entries, name), { force: true })))

  // Reading all logs would hold up each save, and sooner there is nothing to delete.
  if (await isYoung(join(dir, SWEPT))) return
  await writeFile(join(dir, SWEPT), '', { mode: 0o600 })
  const kept = logs.filter((name) => !old.includes(name))
  const texts = await Promise.all(kept.map((name) => readFile(join(entries, name), 'utf8')))
  const named = texts.flatMap((text) =>
    [...text.matchAll(/"(?:before|after)":"([0-9a-f]{64})"/g)].map(([, hash]) => hash!),
  )
  await sweepVersions(join(dir, 'blobs'), new Set(named))
}

async function sweepVersions(folder: string, named: ReadonlySet<string>): Promise<void> {
  const unused = (await readdir(folder)).filter((name) => !named.has(name))
  for (const name of unused) {
    const version = join(folder, name)
    if (!(await isYoung(version))) await rm(version, { force: true })
  }
}

const isYoung = async (file: string): Promise<boolean> =>
  Date.now() - (await writtenAt(file)) < SPARED_MS

/** 0 for a file that is gone. */
const writtenAt = (file: string): Promise<number> =>
  stat(file).then(
    ({ mtimeMs }) => mtimeMs,
    () => 0,
  )
