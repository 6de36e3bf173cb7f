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

/** What is kept from now on belongs to this Workspace: others have Sessions of the same numbers. */
export function keepFor(root: string): void {
  workspace = root
}

/** The folder of the Workspace that things are kept for now. */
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
