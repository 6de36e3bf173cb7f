import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, isAbsolute, join } from 'node:path'

/** Where package managers install: an app started from a desktop often lacks these in its path. */
export const TOOL_DIRS = ['/opt/homebrew/bin', '/usr/local/bin']

export const isProgram = (file: string): boolean => {
  try {
    accessSync(file, constants.X_OK)
    return statSync(file).isFile()
  } catch {
    return false
  }
}

/** The folders of a search path, and those that it often lacks. */
export const programFolders = (path = process.env.PATH ?? ''): string[] => [
  ...new Set([...path.split(delimiter).filter(isAbsolute), ...TOOL_DIRS]),
]

/** The first of these programs that this machine has, looked up anew since it may be installed meanwhile. */
export function findProgram(
  names: string | readonly string[],
  folders: readonly string[] = programFolders(),
): string | null {
  for (const name of [names].flat())
    for (const folder of folders) if (isProgram(join(folder, name))) return join(folder, name)
  return null
}
