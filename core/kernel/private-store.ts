/*
 * Keeps one JSON document and one folder of copied files per namespace, in a folder named by the
 * Workspace's id. Namespaces are checked before they become part of a path, and writes replace
 * files atomically with owner-only modes. Reading comes in two manners: a single document that is
 * damaged makes the call fail, while reading them all goes on and names the damaged ones
 * separately. The answers lie in a subfolder, out of reach of that listing.
 */
import { mkdir, readdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { copyFileAtomic, writeFileAtomic } from '../system/atomic-file'
import { nullIfMissing } from '../system/null-if-missing'
import { readFile } from '../system/read-file'
import type { Manifest, PrivateStore } from './model/workspace'

/** The folder of a Workspace's private store, outside the Workspace. */
export const privateStoreDir = (storeRoot: string, { id }: Pick<Manifest, 'id'>): string =>
  join(storeRoot, id)

/** Beside the documents: as one of them, all that it holds would be private, too. */
const ANSWERS = join('answers', 'names.json')

/**
 * An owner needs the execute bit to enter a folder but not to read a file, hence 700 beside 600.
 */
const OWNER_ONLY = { folder: 0o700, file: 0o600 }

/**
 * Personal data that must never reach a teammate: a JSON document and some files
 * for each namespace, readable by the researcher's own account only.
 */
export function openPrivateStore(folder: string): PrivateStore {
  const documentOf = (namespace: string) => join(folder, `${checked(namespace)}.json`)
  const filesOf = (namespace: string) => join(folder, 'files', checked(namespace))

  async function write(file: string, value: unknown): Promise<void> {
    // The mode applies to folders created here; one that exists keeps the mode it has.
    await mkdir(dirname(file), { recursive: true, mode: OWNER_ONLY.folder })
    // Bytes are written as they are, since JSON.stringify would turn them into an object with a
    // key for each index.
    const json = value instanceof Uint8Array ? value : `${JSON.stringify(value, null, 2)}\n`
    await writeFileAtomic(file, json, { mode: OWNER_ONLY.file, onDiskFirst: true })
  }

  async function readAll(): Promise<{ documents: unknown[]; unreadable: string[] }> {
    const documents: unknown[] = []
    const unreadable: string[] = []
    // A store that was never written to has no folder and so gives no names: it reads as empty,
    // not as damaged.
    for (const name of await namesIn(folder)) {
      if (!name.endsWith('.json')) continue
      // A failed read counts as a damaged document, so one bad file doesn't keep the others from
      // being read.
      const text = await readFile(join(folder, name), 'utf8').catch(() => '')
      const document = valueIn(text)
      if (document === undefined) unreadable.push(name.slice(0, -'.json'.length))
      else documents.push(document)
    }
    return { documents, unreadable }
  }

  return {
    async get(namespace) {
      // Just a missing file gives an empty object. Damaged JSON throws, so a caller can't take it
      // for a document that was never set.
      const text = await readFile(documentOf(namespace), 'utf8').catch(nullIfMissing)
      return text === null ? {} : JSON.parse(text)
    },
    // Being async turns the throw of checked into a rejected promise; otherwise the call itself
    // would throw.
    set: async (namespace, value) => write(documentOf(namespace), value),
    documents: async () => (await readAll()).documents,
    readAll,
    async keepFile(namespace, from) {
      const files = filesOf(namespace)
      await mkdir(files, { recursive: true, mode: OWNER_ONLY.folder })
      // Files with the same base name share one place: after x/export.csv, keeping y/export.csv in
      // the same namespace replaces it.
      const kept = join(files, basename(from))
      await copyFileAtomic(from, kept, { mode: OWNER_ONLY.file, onDiskFirst: true })
      return kept
    },
    async keptFiles(namespace) {
      const files = filesOf(namespace)
      return (await namesIn(files)).map((name) => join(files, name))
    },
    async remove(namespace) {
      // With force a missing path is no error, so a namespace with just a document, just files or
      // neither can be removed.
      await rm(documentOf(namespace), { force: true })
      await rm(filesOf(namespace), { recursive: true, force: true })
    },
    answers: async () => valueIn(await readFile(join(folder, ANSWERS), 'utf8').catch(() => '')),
    setAnswers: (answers) => write(join(folder, ANSWERS), answers),
  }
}

/** Nothing for a damaged text, and for an emptied one: that doesn't say that nothing is private. */
function valueIn(json: string): unknown {
  try {
    const value = JSON.parse(json)
    // Object() makes null an object without keys, so null, {}, [], true and false all give
    // undefined. A number has no keys either but does say something, so even 0 is let through by
    // its type.
    return Object.keys(Object(value)).length > 0 || typeof value === 'number' ? value : undefined
  } catch {
    return undefined
  }
}

function checked(namespace: string): string {
  // Dots may follow the first letter, as in research.dataset.ds-1, but without a slash no name
  // leads out of the folder. Capitals are refused, so no two namespaces differ by case alone.
  if (!/^[a-z][a-z0-9.-]*$/.test(namespace))
    throw new Error(`Invalid private store namespace: ${namespace}`)
  return namespace
}

const namesIn = async (folder: string) => (await readdir(folder).catch(nullIfMissing)) ?? []
