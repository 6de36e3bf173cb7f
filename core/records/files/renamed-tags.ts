import { type PlainScalar, readPlainAs, type Shape } from '../../base/plain-yaml'
import type { TagMap } from '../model/bracket-tokens'

/** A text, and where it stands with its quotes. */
interface Found {
  value: PlainScalar
  from: number
  to: number
}

/** Reads a file for nothing but the lists under its keys `tags`. */
class TagLists implements Shape<Found | Found[] | null> {
  readonly found: Found[][] = []
  scalar(value: PlainScalar, from: number, to: number) {
    return { value, from, to }
  }
  list(): Found[] {
    return []
  }
  push(list: Found[], item: Found) {
    list.push(item)
  }
  mapping() {
    return null
  }
  add(_: unknown, key: string, __: number, value: Found | Found[] | null) {
    if (key === 'tags' && Array.isArray(value)) this.found.push(value)
    return true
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
      if (typeof item?.value !== 'string') continue
      const next = map(item.value)
      if (next === null || kept.has(next) || !/^[\w-]+$/.test(next)) return null
      kept.add(next)
      if (next !== item.value) edits.push({ ...item, next })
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
