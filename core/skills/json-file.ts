import { asMapping, jsonText, type Mapping } from '../base/mapping'
import { isMissingOrEmpty, readOrNull, writeOwn } from './workspace-writes'

/** The file's object, an empty one where there is nothing to lose, null when it holds anything else. */
export async function readJsonObject(root: string, path: string): Promise<Mapping | null> {
  if (await isMissingOrEmpty(root, path)) return {}
  try {
    return asMapping(JSON.parse((await readOrNull(root, path)) ?? ''))
  } catch {
    return null
  }
}

export const writeJson = (root: string, path: string, value: Mapping): Promise<boolean> =>
  writeOwn(root, path, jsonText(value))
