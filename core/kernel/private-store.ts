import { mkdir, readdir, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { copyFileAtomic, writeFileAtomic } from '../system/atomic-file'
import { nullIfMissing } from '../system/null-if-missing'
import { readFile } from '../system/read-file'
import type { Manifest, PrivateStore } from './model/workspace'

/** The folder of a Workspace's private store, outside the Workspace. */
export const privateStoreDir = (storeRoot: string, { id }: Pick<Manifest, 'id'>): string =>
  join(storeRoot, id)

const OWNER_ONLY = { folder: 0o700, file: 0o600 }

/**
 * Personal data that must never reach a teammate: a JSON document and some files
 * for each namespace, readable by the researcher's own account only.
 */
export function openPrivateStore(folder: string): PrivateStore {
  const documentOf = (namespace: string) => join(folder, `${checked(namespace)}.json`)
  const filesOf = (namespace: string) => join(folder, 'files', checked(namespace))

  async function readAll(): Promise<{ values: unknown[]; unreadable: string[] }> {
    const values: unknown[] = []
    const unreadable: string[] = []
    for (const name of await namesIn(folder)) {
      if (!name.endsWith('.json')) continue
      try {
        values.push(JSON.parse(await readFile(join(folder, name), 'utf8')))
      } catch {
        unreadable.push(name)
      }
    }
    return { values, unreadable }
  }

  return {
    async get(namespace) {
      const text = await readFile(documentOf(namespace), 'utf8').catch(nullIfMissing)
      return text === null ? {} : JSON.parse(text)
    },
    async set(namespace, value) {
      const file = documentOf(namespace)
      await mkdir(folder, { recursive: true, mode: OWNER_ONLY.folder })
      const json = value instanceof Uint8Array ? value : `${JSON.stringify(value, null, 2)}\n`
      await writeFileAtomic(file, json, { mode: OWNER_ONLY.file })
    },
    documents: async () => (await readAll()).values,
    unreadable: async () => (await readAll()).unreadable,
    async keepFile(namespace, from) {
      const files = filesOf(namespace)
      await mkdir(files, { recursive: true, mode: OWNER_ONLY.folder })
      const kept = join(files, basename(from))
      await copyFileAtomic(from, kept, { mode: OWNER_ONLY.file })
      return kept
    },
    async keptFiles(namespace) {
      const files = filesOf(namespace)
      return (await namesIn(files)).map((name) => join(files, name))
    },
    async remove(namespace) {
      await rm(documentOf(namespace), { force: true })
      await rm(filesOf(namespace), { recursive: true, force: true })
    },
  }
}

function checked(namespace: string): string {
  if (!/^[a-z][a-z0-9.-]*$/.test(namespace))
    throw new Error(`Invalid private store namespace: ${namespace}`)
  return namespace
}

const namesIn = async (folder: string) => (await readdir(folder).catch(nullIfMissing)) ?? []
