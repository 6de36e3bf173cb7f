import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileAtomic } from '../system/atomic-file'
import { shortHash } from '../system/hash'
import { readFile } from '../system/read-file'

/** Words that an agent replaces in a file, as its hook was handed them. */
export interface WordEdit {
  old: string
  new: string
  /** Wherever they stand. */
  all: boolean
}

/** In the state folder: a file for each edit, as an agent may announce several before it makes the first. */
const FOLDER = 'state/edits'
/** What was written last may still be looked at when the request is over. */
const LOOK_MS = 10_000
/** An agent that was ended never says that its request is over. */
const LEFT_MS = 24 * 60 * 60_000
/** Most that are made between two looks. */
const MOST_EDITS = 6

const placeOf = (path: string) => shortHash(path.normalize())

interface Announced {
  file: string
  place: string
  session: string
  at: number
}

/** What agents said, the oldest first. */
async function announcedIn(folder: string): Promise<Announced[]> {
  const files = await readdir(folder).catch(() => [])
  return files
    .filter((file) => file.endsWith('.json'))
    .map((file) => {
      const [place = '', session = '', at] = file.split('-')
      return { file: join(folder, file), place, session, at: Number.parseInt(at ?? '', 10) || 0 }
    })
    .sort((a, b) => a.at - b.at)
}

const remove = (files: readonly Announced[]) =>
  Promise.all(files.map(({ file }) => rm(file, { force: true })))

/** Keeps what an agent is about to do to a file; without edits, what it said of the ones before goes. */
export async function announceEdits(
  stateDir: string,
  session: string,
  path: string,
  edits: readonly WordEdit[],
): Promise<void> {
  const folder = join(stateDir, FOLDER)
  const [place, own] = [placeOf(path), shortHash(session)]
  if (edits.length === 0) {
    const all = await announcedIn(folder)
    await remove(all.filter((each) => each.place === place && each.session === own))
    return
  }
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const name = `${place}-${own}-${Date.now()}-${process.pid}.json`
  await writeFileAtomic(join(folder, name), JSON.stringify(edits), { mode: 0o600 })
}

/** At the start and the end of an agent's request. */
export async function forgetEdits(stateDir: string, session: string): Promise<void> {
  const [own, now] = [shortHash(session), Date.now()]
  const all = await announcedIn(join(stateDir, FOLDER))
  await remove(all.filter((each) => now - each.at > (each.session === own ? LOOK_MS : LEFT_MS)))
}

/** The place of the latest version that announced edits made this text from; -1 when none did. */
export async function editedVersion(
  stateDir: string,
  path: string,
  text: string,
  versions: readonly string[],
): Promise<number> {
  const place = placeOf(path)
  const announced = (await announcedIn(join(stateDir, FOLDER))).filter(
    (each) => each.place === place,
  )
  const edits = await Promise.all(announced.slice(-MOST_EDITS).map(({ file }) => readEdits(file)))
  const made = lines(text)
  return versions.findLastIndex((version) =>
    madeFrom(version, edits).some((each) => lines(each) === made),
  )
}

/** What a text may have become: of several edits, some may have been made before, or were refused. */
function madeFrom(version: string, edits: readonly WordEdit[][]): string[] {
  const texts = new Set([version.replaceAll('\r\n', '\n')])
  for (const each of edits)
    for (const text of [...texts]) {
      const now = edited(text, each)
      if (now !== undefined) texts.add(now)
    }
  const [, ...made] = texts
  return made
}

async function readEdits(file: string): Promise<WordEdit[]> {
  try {
    return JSON.parse(await readFile(file, 'utf8'))
  } catch {
    return [] // the request ended just now
  }
}

/** Agents are shown every line with the same ending, and take an emptied one out. */
const lines = (text: string): string => text.split(/\r?\n/).filter(Boolean).join('\n')

/** Nothing where the words aren't. */
function edited(text: string, edits: readonly WordEdit[]): string | undefined {
  let now = text
  for (const { old, new: put, all } of edits) {
    if (!old || !now.includes(old)) return undefined
    now = all ? now.replaceAll(old, () => put) : now.replace(old, () => put)
  }
  return now
}
