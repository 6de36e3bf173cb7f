import { type PlainScalar, readPlainAs, type Shape } from '../../base/yaml/plain-yaml'
import type { TagMap } from '../model/bracket-tokens'

/** A text, and where it stands with its quotes. */
interface Found {
  value: PlainScalar
  from: number
  to: number
}

/** A list is its items, a mapping its keys. */
type Value = Found | Value[] | Set<string>

/** Reads a file for nothing but the lists under its keys `tags`. */
class TagLists implements Shape<Value> {
  readonly found: Value[][] = []
  scalar(value: PlainScalar, from: number, to: number) {
    return { value, from, to }
  }
  list(): Value[] {
    return []
  }
  push(list: Value[], item: Value) {
    list.push(item)
  }
  mapping() {
    return new Set<string>()
  }
  add(keys: Set<string>, key: string, _: number, value: Value) {
    if (key === 'tags' && Array.isArray(value)) this.found.push(value)
    return keys.size < keys.add(key).size
  }
  end() {}
}

/**
 * Merging two codes changes single words in hundreds of files: only those are
 * replaced. Null where more than words has to change.
 */
export function renamedTags(text: string, map: TagMap): { text: string; changed: number } | null {
  const lists = new TagLists()
  if (readPlainAs(lists, text) === undefined) return null
  const edits: (Found & { next: string })[] = []
  let changed = 0
  for (const list of lists.found) {
    const kept = new Set<string>()
    const before = edits.length
    for (const item of list) {
      if (!('value' in item) || typeof item.value !== 'string') continue
      const next = map(item.value)
      if (next === null || kept.has(next) || !/^[\w-]+$/.test(next)) return null
      kept.add(next)
      if (next === item.value) continue
      if (!text.slice(item.from, item.to).includes(item.value)) return null // written with \u…
      edits.push({ ...item, next })
    }
    if (edits.length > before) changed++
  }
  let renamed = ''
  let at = 0
  for (const { value, from, to, next } of edits.sort((a, b) => a.from - b.from)) {
    renamed += text.slice(at, from) + text.slice(from, to).replace(String(value), next)
    at = to
  }
  return { text: renamed + text.slice(at), changed }
}
