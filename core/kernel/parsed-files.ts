import { AsyncLocalStorage } from 'node:async_hooks'
import type { Stats } from 'node:fs'
import { watchYaml } from '../base/yaml/unread'
import { quickStat } from '../system/quick-stat'
import { readSettledBytes, readSettledText } from '../system/settled-text'
import { seenInside } from './inside'
import { isChanging, type Looks, withoutPurpose } from './looks'
import type { ReadOnlyWorkspace } from './model/workspace'
import { tellIfOutside, tellUnreadable } from './unreadable-files'

/** A constant object: parsed values are kept by it. */
export interface Parser<T> {
  name: string
  parse(text: string): T
  /**
   * Says only what is what: while the file doesn't parse, changes of other files go by what it said
   * before, too.
   */
  isIdentity?: true
}

/** For large files in which only a few plain signs matter. */
export interface BytesParser<T> {
  name: string
  parseBytes(bytes: Uint8Array): T
}

type AnyParser<T> = Parser<T> | BytesParser<T>

interface Read {
  value: unknown
  /** Why its YAML doesn't parse. */
  problem?: string
}

interface Parsed {
  signature: string
  read: Promise<Read>
  /** What the file held when it last parsed. */
  good?: { value: unknown }
}

/** What a Workspace and its read-only view share. */
interface Reading {
  parsed: Map<string, Map<AnyParser<unknown>, Parsed>>
  /** Counts writes; a pass begun before the last one starts afresh. */
  writes: number
  looks?: Looks
}

interface Pass {
  reading: Reading
  writes: number
  shared: Map<string, Promise<unknown>>
  running: boolean
}

const readings = new WeakMap<object, Reading>()
const passes = new AsyncLocalStorage<Pass | undefined>()

function readingOf(workspace: object): Reading {
  const reading = readings.get(workspace) ?? { parsed: new Map(), writes: 0 }
  readings.set(workspace, reading)
  return reading
}

/** Lets pages go by what the watcher tells. */
export const readBy = (workspace: object, looks: Looks): void => {
  readingOf(workspace).looks = looks
}

/** Lets a view of a Workspace use what the Workspace has read. */
export const shareReading = (workspace: object, view: object): void =>
  void readings.set(view, readingOf(workspace))

/**
 * A file as its parser reads it, or null when it is missing or unreadable. The
 * value is kept until the file changes, so treat it as read-only. While its YAML
 * doesn't parse, as when somebody saves half a line, it reads as it did before.
 */
export async function parsedFile<T>(
  workspace: ReadOnlyWorkspace,
  path: string,
  parser: AnyParser<T>,
): Promise<T | null> {
  const { parsed, looks } = readingOf(workspace)
  // Several parsers may read one file in a pass; one look at the disk serves them.
  const look = () => seenInside(workspace.root, path).catch((problem: unknown) => ({ problem }))
  const seen = await sharedInPass(workspace, `seen\0${path}`, () =>
    looks ? looks.at(path, 'seen', look) : look(),
  )
  const signature = 'problem' in seen ? null : signatureOf(seen.found)
  if ('problem' in seen || signature === null) {
    parsed.delete(path)
    if ('problem' in seen) tellIfOutside(seen.problem)
    return null
  }
  const { file } = seen
  const byParser = parsed.get(path) ?? new Map<AnyParser<unknown>, Parsed>()
  parsed.set(path, byParser)
  const known = byParser.get(parser)
  const isIdentity = 'isIdentity' in parser
  if (known?.signature === signature) return heldBy(path, known, isIdentity) as Promise<T | null>
  const hadWords = [...byParser.values()].some((each) => !isEmpty(each.signature))
  const tries = hadWords ? LOOKS_AT_EMPTIED : 1
  const now: Parsed = { signature, read: readAs(file, parser, tries), good: known?.good }
  byParser.set(parser, now)
  const { value, problem } = await now.read
  if (problem === undefined && value !== null) now.good = { value }
  // What changed while it was read, or couldn't be read, is read again the next time.
  if (signatureOf(await quickStat(file)) !== signature) now.signature = ''
  return heldBy(path, now, isIdentity) as Promise<T | null>
}

async function heldBy(path: string, { read, good }: Parsed, isIdentity: boolean): Promise<unknown> {
  const { value, problem } = await read
  if (problem === undefined) return value
  const isKept = good !== undefined && (isIdentity || !isChanging())
  tellUnreadable({ path, problem, isKept })
  return isKept ? good.value : value
}

/**
 * A busy machine can stop another program between emptying a file and writing it. What is typed on a
 * page that took the file for empty would go nowhere.
 */
const LOOKS_AT_EMPTIED = 20

const isEmpty = (signature: string): boolean => signature.startsWith('0 ')

const signatureOf = (found: Stats | null): string | null =>
  found?.isFile() ? `${found.size} ${found.mtimeMs} ${found.ctimeMs} ${found.ino}` : null

async function readAs<T>(file: string, parser: AnyParser<T>, looks: number): Promise<Read> {
  if ('parseBytes' in parser) {
    const bytes = await readSettledBytes(file, looks).catch(() => null)
    return { value: bytes && parser.parseBytes(bytes) }
  }
  const text = await readSettledText(file, looks).catch(() => null)
  if (text === null) return { value: null }
  const { value, unread } = watchYaml(() => parser.parse(text))
  return unread === undefined ? { value } : { value, problem: await problemIn(text, unread) }
}

async function problemIn(text: string, yaml: string): Promise<string> {
  // Whoever read the file has loaded it; the agent's hooks start without.
  const { readYamlWithLines } = await import('../base/yaml')
  const [first] = readYamlWithLines(yaml).problems
  const above = text.slice(0, Math.max(0, text.indexOf(yaml))).split('\n').length - 1
  return first ? `Line ${above + first.line}: ${first.message}` : "It doesn't parse."
}

/**
 * Runs `work` as one read pass: what it looks up through `sharedInPass` is
 * looked up once. A pass opened inside another joins it.
 */
export async function readPass<T>(workspace: object, work: () => T | Promise<T>): Promise<T> {
  const reading = readingOf(workspace)
  if (openPass(reading)) return work()
  const pass: Pass = { reading, writes: reading.writes, shared: new Map(), running: true }
  try {
    return await passes.run(pass, work)
  } finally {
    pass.running = false
    // What the pass read is kept, and each of its promises keeps the pass it was made in.
    pass.shared.clear()
  }
}

/** One answer for the whole pass; outside a pass it just loads. */
export function sharedInPass<T>(
  workspace: object,
  key: string,
  load: () => Promise<T>,
): Promise<T> {
  const reading = readingOf(workspace)
  const pass = openPass(reading)
  if (!pass) return load()
  if (pass.writes !== reading.writes) {
    pass.shared.clear()
    pass.writes = reading.writes
  }
  const known = pass.shared.get(key) as Promise<T> | undefined
  if (known) return known
  const answer = load()
  pass.shared.set(key, answer)
  return answer
}

function openPass(reading: Reading): Pass | undefined {
  const pass = passes.getStore()
  return pass?.running && pass.reading === reading ? pass : undefined
}

/** Long work sees files as they are at each look: a job never inherits the pass it started in. */
export const outsidePasses = <T>(work: () => T): T =>
  withoutPurpose(() => passes.run(undefined, work))

/** Files changed: every pass under way looks things up again. */
export const dropPasses = (workspace: object): void => {
  readingOf(workspace).writes++
}
