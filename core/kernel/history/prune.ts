import { mkdir, readdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { inGroups } from '../../base/in-groups'
import { isTempName } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { HISTORY_DAYS } from '../model/history'
import { beganAt, entryTime, oldestFirst, pastTime } from './entry-id'
import { parseLog } from './entry-log'
import { isUnread } from './versions'

export const ENTRIES = 'entries'
/**
 * Where those go that merged a drive's copy. It may bring another weeks later: whoever has forgotten
 * by then what came from a teammate takes what that one never had for deleted.
 */
export const MERGES = 'merges'

const HOUR_MS = 60 * 60 * 1000
const DAY_MS = 24 * HOUR_MS
export const MAX_AGE_MS = HISTORY_DAYS * DAY_MS
/** A clock with a wrong date is put right sooner. */
const TRUSTED_MS = 7 * DAY_MS
/** A younger version may belong to a change that another process hasn't logged yet. */
const SPARED_MS = HOUR_MS
/** A log still written this much later than the next entries began is a long job's. */
const LATE_MS = 60 * 1000
/** Its time tells when versions were last swept. */
const SWEPT = 'swept'
const LOG = '.jsonl'
/** Behind the name of a log that is too old if the clock is right. */
const ASIDE = '.old'

/**
 * Drops the entries beyond the newest `limit` or over a month old, and versions
 * nobody names. The entry that has just begun stays, and merges do for the month.
 */
export async function pruneHistory(dir: string, limit: number, begun: string): Promise<void> {
  const folder = join(dir, ENTRIES)
  const own = begun + LOG
  const names = (await readdir(folder)).filter((name) => name !== own)
  const recent = names.filter((name) => name.endsWith(LOG) && !isOld(name))
  const beyond = (await tooMany(folder, [...recent, own], limit)).filter((name) => name !== own)
  const old = await tooOld(folder, names, recent)
  if (beyond.length + old.length === 0) return
  await Promise.all([dropAll(folder, old), ...beyond.map((name) => dropUnlessMerge(dir, name))])

  // Reading all logs would hold up each save, and sooner there is nothing to delete.
  if (await isYoung(join(dir, SWEPT))) return
  await writeFile(join(dir, SWEPT), '', { mode: 0o600 })
  const merges = join(dir, MERGES)
  const merged = await namesIn(merges)
  const vouching = [...recent, ...merged.filter((name) => !isOld(name))]
  await dropAll(merges, await tooOld(merges, merged, vouching))
  // In this order, one that another process moves meanwhile isn't overlooked.
  const kept = [...(await logsIn(folder)), ...(await logsIn(merges))]
  const texts = await Promise.all(kept.map((log) => readFile(log, 'utf8')))
  const named = texts.flatMap((text) =>
    [...text.matchAll(/"(?:before|after)":"([0-9a-f]{64})"/g)].map(([, hash]) => hash!),
  )
  await sweepVersions(join(dir, 'blobs'), new Set(named))
}

const namesIn = async (folder: string): Promise<string[]> =>
  (await readdir(folder).catch(nullIfMissing)) ?? []

const logsIn = async (folder: string): Promise<string[]> =>
  (await namesIn(folder))
    .filter((name) => name.endsWith(LOG) || name.endsWith(LOG + ASIDE))
    .map((name) => join(folder, name))

async function dropAll(folder: string, names: string[]): Promise<void> {
  await Promise.all(names.map((name) => rm(join(folder, name), { force: true })))
}

async function dropUnlessMerge(dir: string, name: string): Promise<void> {
  const log = join(dir, ENTRIES, name)
  const [header = ''] = (await readFile(log).then(String, () => '')).split('\n', 1)
  if (parseLog(header)?.header.owner !== 'teammate') return rm(log, { force: true })
  await mkdir(join(dir, MERGES), { recursive: true, mode: 0o700 })
  await rename(log, join(dir, MERGES, name)).catch(nullIfMissing) // another process did
}

const isOld = (name: string): boolean => entryTime(name) < Date.now() - MAX_AGE_MS

/**
 * Only entries of the last weeks vouch for the date. Without them the clock may have
 * been set ahead: then old entries are set aside, and are back once it is put right.
 */
async function tooOld(folder: string, names: string[], recent: string[]): Promise<string[]> {
  const aside = names.filter((name) => name.endsWith(LOG + ASIDE))
  const old = names.filter((name) => name.endsWith(LOG) && isOld(name))
  const move = async (from: string, to: string) => {
    if (!names.includes(to)) await rename(join(folder, from), join(folder, to))
  }
  for (const name of aside) if (!isOld(name)) await move(name, name.slice(0, -ASIDE.length))
  if (recent.some((name) => entryTime(name) < Date.now() - TRUSTED_MS))
    return [...old, ...aside.filter(isOld)]
  for (const name of old) await move(name, name + ASIDE)
  return []
}

/** The oldest beyond `limit`, but for those that a long job still writes. */
async function tooMany(folder: string, logs: string[], limit: number): Promise<string[]> {
  if (logs.length <= limit) return []
  const inOrder = oldestFirst(logs)
  const [oldestKept = ''] = inOrder.splice(-limit)
  const since = beganAt(oldestKept) + LATE_MS
  const isLate = await inGroups(
    inOrder,
    async (name) => pastTime(await writtenAt(join(folder, name))) > since,
  )
  return inOrder.filter((_, place) => !isLate[place])
}

/** Whole, or cut short while it was written. Anything else isn't the app's to delete. */
const isVersion = (name: string): boolean => /^[0-9a-f]{64}$/.test(name) || isTempName(name)

async function sweepVersions(folder: string, named: ReadonlySet<string>): Promise<void> {
  const unused = (await readdir(folder)).filter((name) => isVersion(name) && !named.has(name))
  for (const name of unused) {
    const version = join(folder, name)
    if (!(await isYoung(version))) await rm(version, { force: true })
  }
}

const isYoung = async (file: string): Promise<boolean> =>
  Math.abs(Date.now() - (await writtenAt(file))) < SPARED_MS

/** 0 for a file that is gone. */
const writtenAt = (file: string): Promise<number> =>
  stat(file).then(
    // A recording's version has the time at which it was recorded.
    ({ mtimeMs, ctimeMs }) => (isUnread(file) ? ctimeMs : mtimeMs),
    () => 0,
  )
