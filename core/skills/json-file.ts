import { join } from 'node:path'
import { asMapping, type Mapping } from '../base/mapping'
import { isThere } from '../kernel/workspace-path'
import { readOrNull, writeInside } from './workspace-writes'

/** The file's object, an empty one without a file, null when it holds anything else. */
export async function readJsonObject(root: string, path: string): Promise<Mapping | null> {
  if (!(await isThere(join(root, path)))) return {}
  try {
    return asMapping(JSON.parse((await readOrNull(root, path)) ?? ''))
  } catch {
    return null
  }
}

export const jsonText = (value: unknown): string => `${JSON.stringify(value, null, 2)}\n`

export const writeJson = (root: string, path: string, value: Mapping): Promise<boolean> =>
  writeInside(root, path, jsonText(value))
