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

/** In the state folder, until the agent's request is over. */
const FOLDER = 'state/edits'

const placeOf = (path: string) => shortHash(path.normalize())
const endOf = (session: string) => `-${shortHash(session)}.json`

/** Keeps what an agent is about to do to a file; without edits, what it said of the one before goes. */
export async function announceEdits(
  stateDir: string,
  session: string,
  path: string,
  edits: readonly WordEdit[],
): Promise<void> {
  const folder = join(stateDir, FOLDER)
  const file = join(folder, `${placeOf(path)}${endOf(session)}`)
  if (edits.length === 0) return rm(file, { force: true })
  await mkdir(folder, { recursive: true, mode: 0o700 })
  await writeFileAtomic(file, JSON.stringify(edits), { mode: 0o600 })
}

export async function forgetEdits(stateDir: string, session: string): Promise<void> {
  const folder = join(stateDir, FOLDER)
  const files = await readdir(folder).catch(() => [])
  const own = files.filter((file) => file.endsWith(endOf(session)))
  await Promise.all(own.map((file) => rm(join(folder, file), { force: true })))
}

/** The place of the latest version that an announced edit made this text from; -1 when none did. */
export async function editedVersion(
  stateDir: string,
  path: string,
  text: string,
  versions: readonly string[],
): Promise<number> {
  const folder = join(stateDir, FOLDER)
  const files = await readdir(folder).catch(() => [])
  const announced = files.filter((file) => file.startsWith(placeOf(path)))
  const made = lines(text)
  const places = await Promise.all(
    announced.map(async (file) => {
      const edits = await readEdits(join(folder, file))
      return versions.findLastIndex((version) => edits && lines(edited(version, edits)) === made)
    }),
  )
  return Math.max(-1, ...places)
}

async function readEdits(file: string): Promise<WordEdit[] | null> {
  try {
    return JSON.parse(await readFile(file, 'utf8'))
  } catch {
    return null // another hook is at it
  }
}

/** Agents are shown every line with the same ending, and take an emptied one out. */
const lines = (text?: string): string | undefined => text?.split(/\r?\n/).filter(Boolean).join('\n')

/** Nothing where the words aren't. */
function edited(version: string, edits: readonly WordEdit[]): string | undefined {
  let text = version.replaceAll('\r\n', '\n')
  for (const { old, new: put, all } of edits) {
    if (!old || !text.includes(old)) return undefined
    text = all ? text.replaceAll(old, () => put) : text.replace(old, () => put)
  }
  return text
}
