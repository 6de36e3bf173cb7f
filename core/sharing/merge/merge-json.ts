import { jsonText } from '../../base/mapping'
import { Clashes } from './clashes'
import { valueMerger } from './merge-values'
import { ABSENT, type YamlValue } from './yaml-values'

/**
 * Merges settings by key: where two set up one clone, the agents' have a line with a folder of each,
 * and nobody can pick one of them. Null where both changed one value, and for what is written in
 * another way, which printing it anew would change.
 */
export function mergeJson(old: string | null, first: string, second: string): string | null {
  const [before, one, other] = [old === null ? null : read(old), read(first), read(second)]
  if (!one || !other || (old !== null && !before)) return null
  const clashes = new Clashes({})
  const merged = valueMerger(clashes, before !== null, null)(before ?? ABSENT, one, other, '')
  return merged === ABSENT || clashes.open > 0 ? null : jsonText(merged.value)
}

function read(text: string): YamlValue | null {
  try {
    const value: unknown = JSON.parse(text)
    return jsonText(value) === text ? { value, node: null } : null
  } catch {
    return null
  }
}
