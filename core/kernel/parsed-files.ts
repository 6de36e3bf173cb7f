import { AsyncLocalStorage } from 'node:async_hooks'
import { quickStat } from '../system/quick-stat'
import { readSettledBytes, readSettledText } from '../system/settled-text'
import type { ReadOnlyWorkspace } from './model/workspace'
import { absoluteOf } from './workspace-path'

/** A constant object: parsed values are kept by it. */
export interface Parser<T> {
  name: string
  parse(text: string): T
}

/** For large files in which only a few plain signs matter. */
export interface BytesParser<T> {
  name: string
  parseBytes(bytes: Uint8Array): T
}

type AnyParser<T> = Parser<T> | BytesParser<T>

interface Parsed {
  signature: string
  value: Promise<unknown>
}

/** What a Workspace and its read-only view share. */
interface Reading {
  parsed: Map<string, Map<AnyParser<unknown>, Parsed>>
  /** Counts writes; a pass begun before the last one starts afresh. */
  writes: number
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

/** Lets a view of a Workspace use what the Workspace has read. */
export const shareReading = (workspace: object, view: object): void =>
  void readings.set(view, readingOf(workspace))

/**
 * A file as its parser reads it, or null when it is missing or unreadable. The
 * value is kept until the file changes, so treat it as read-only.
 */
export async function parsedFile<T>(
  workspace: ReadOnlyWorkspace,
  path: string,
  parser: AnyParser<T>,
): Promise<T | null> {
  const { parsed } = readingOf(workspace)
  const file = absoluteOf(workspace.root, path)
  // Several parsers may read one file in a pass; one look at the disk serves them.
  const signature = await sharedInPass(workspace, `signature\0${path}`, () => signatureOf(file))
  if (signature === null) {
    parsed.delete(path)
    return null
  }
  const kept = parsed.get(path)?.get(parser)
  if (kept?.signature === signature) return kept.value as Promise<T | null>
  const value = readAs(file, parser)
  const byParser = parsed.get(path) ?? new Map<AnyParser<unknown>, Parsed>()
  byParser.set(parser, { signature, value })
  parsed.set(path, byParser)
  try {
    return await value
  } finally {
    // What changed while it was read, or couldn't be read, isn't worth keeping.
    if ((await signatureOf(file)) !== signature) byParser.delete(parser)
  }
}

async function signatureOf(file: string): Promise<string | null> {
  const found = await quickStat(file)
  return found?.isFile() ? `${found.size} ${found.mtimeMs} ${found.ctimeMs} ${found.ino}` : null
}

async function readAs<T>(file: string, parser: AnyParser<T>): Promise<T | null> {
  if ('parse' in parser) {
    const text = await readSettledText(file).catch(() => null)
    return text === null ? null : parser.parse(text)
  }
  const bytes = await readSettledBytes(file).catch(() => null)
  return bytes && parser.parseBytes(bytes)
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
export const outsidePasses = <T>(work: () => T): T => passes.run(undefined, work)

/** Files changed: every pass under way looks things up again. */
export const dropPasses = (workspace: object): void => {
  readingOf(workspace).writes++
}
