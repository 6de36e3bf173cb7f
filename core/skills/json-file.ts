import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { asMapping, type Mapping } from '../base/mapping'
import { writeInside } from './workspace-writes'

/** The file's object, an empty one without a file, null when it holds anything else. */
export async function readJsonObject(root: string, path: string): Promise<Mapping | null> {
  try {
    return asMapping(JSON.parse(await readFile(join(root, path), 'utf8')))
  } catch (problem) {
    return (problem as NodeJS.ErrnoException).code === 'ENOENT' ? {} : null
  }
}

export const jsonText = (value: unknown): string => `${JSON.stringify(value, null, 2)}\n`

export const writeJson = (root: string, path: string, value: Mapping): Promise<boolean> =>
  writeInside(root, path, jsonText(value))
