import { prefsFrom, readPref, writePref } from './preferences'

/** What is half written and saved nowhere, by its name: also after the app was closed, or died. */
export interface Kept<T> {
  read(): T | undefined
  /** It has to fit into JSON. */
  keep(value: T): void
  forget(): void
}

const kept = new Map<string, unknown>()
let workspace = ''

/** What is kept before a folder is set up, and was by earlier versions, goes by its path. */
const NAMES = /^(note|draft|edit|text|left words|editors of left words|renumbered sessions)\b/

/**
 * What is kept from now on belongs to this Workspace: others have Sessions of the same numbers. Sharing
 * moves its folder into a drive, and a half-written Note is to be there again after that.
 */
export function keepFor({ known, root }: { known: string; root: string }): void {
  workspace = known
  const before = `quillmoor.kept:${root} `
  if (known === root) return
  for (const key of prefsFrom(before)) {
    const name = key.slice(before.length)
    if (!NAMES.test(name)) continue
    if (readPref(keyOf(name)) === null) writePref(keyOf(name), readPref(key))
    writePref(key, null)
  }
}

/** The Workspace that things are kept for now. */
export const keptFor = (): string => workspace

const keyOf = (name: string): string => `quillmoor.kept:${workspace} ${name}`

/** Of all that is kept under a name that begins so. */
export const keptNames = (start: string): string[] =>
  prefsFrom(keyOf(start)).map((key) => key.slice(keyOf('').length))

export function keptAs<T>(name: string): Kept<T> {
  const key = keyOf(name)
  return {
    read() {
      if (!kept.has(key)) {
        const stored = readPref(key)
        if (stored) kept.set(key, JSON.parse(stored))
      }
      return kept.get(key) as T | undefined
    },
    keep(value) {
      kept.set(key, value)
      writePref(key, JSON.stringify(value))
    },
    forget() {
      kept.delete(key)
      writePref(key, null)
    },
  }
}
