import { isMap, isSeq } from 'yaml'
import { sameData } from '../../base/mapping'
import { linesFor } from '../../base/text'
import { openYaml, printYaml, topMap } from '../../base/yaml'
import { mergeKind } from './merge-kind'
import { type HeldText, tellingLines } from './pasts'
import { recordsIn } from './start-of-records'

/**
 * A text that came, without what was deleted here before and is back in it, as whoever merged it
 * knew nothing of that; null when there is no such thing. `held` is what the file held until then.
 */
export function withoutDeleted(
  file: string,
  held: readonly HeldText[],
  came: string,
): string | null {
  // A line of prose may be written again on purpose, but no record has another's id.
  return mergeKind(file) === 'yaml' && isMerge(held, came) ? withoutRecords(held, came) : null
}

/** Who puts back an earlier text means it. A merge brings something new, or has all that was there. */
function isMerge(held: readonly HeldText[], came: string): boolean {
  if (held.some(({ text }) => text === came)) return false
  const there = tellingLines(came)
  const known = new Set(held.flatMap(({ text }) => [...tellingLines(text)]))
  const last = tellingLines(held.findLast(({ by }) => by !== 'copy')?.text ?? '')
  return [...there].some((line) => !known.has(line)) || [...last].every((line) => there.has(line))
}

/** The same for a text that is known to be a merge, into `file` as it was `before`. */
export const withoutReturned = (
  file: string,
  held: readonly HeldText[],
  merged: string,
  before = held.findLast(({ by }) => by !== 'copy')?.text ?? '',
): string | null =>
  mergeKind(file) === 'yaml' ? withoutRecords(held, merged) : withoutLines(held, merged, before)

type Parts = ReadonlyMap<string, unknown>

/** What a part was last followed by, when somebody here took it out. */
function tookOut(held: readonly HeldText[], parts: readonly Parts[], name: string) {
  const last = parts.findLastIndex((each) => each.has(name))
  const next = held.findIndex(({ by }, place) => place > last && by !== 'copy')
  const isHere = last >= 0 && held[next]?.by === 'here'
  return isHere ? { before: parts[last]!, after: parts[next]! } : null
}

function withoutRecords(held: readonly HeldText[], came: string): string | null {
  const parts = held.map(({ text }) => recordsIn(text) ?? new Map())
  const isBack = (name: string, value: unknown) =>
    tookOut(held, parts, name) && parts.some((each) => sameData(each.get(name), value))
  const back = [...(recordsIn(came) ?? [])].flatMap(([name, value]) =>
    name.includes('\0') && isBack(name, value) ? name : [],
  )
  const document = back.length > 0 ? openYaml(came) : null
  const map = document && topMap(document)
  if (!document || !map) return null
  for (const { key, value } of map.items)
    if (isSeq(value))
      value.items = value.items.filter(
        (item) => !isMap(item) || !back.includes(`${key}\0${item.get('id')}`),
      )
  return printYaml(document, 0)
}

function withoutLines(held: readonly HeldText[], came: string, before: string): string | null {
  const parts = held.map(({ text }) => new Map([...tellingLines(text)].map((line) => [line, line])))
  const there = tellingLines(came)
  const newest = tellingLines(before)
  const isBack = (line: string) => {
    const step = there.has(line) && !newest.has(line) && tookOut(held, parts, line)
    // One that was written anew is gone only where the new one is, or was gone before.
    const isSettled = (each: string) => there.has(each) || !newest.has(each)
    return step && [...step.after.keys()].every((each) => step.before.has(each) || isSettled(each))
  }
  const lines = came.split(/\r?\n/)
  const left = lines.filter((line) => !isBack(line.trim()))
  if (left.length === lines.length) return null
  return linesFor(came, left.join('\n').replace(/\n{3,}/g, '\n\n'))
}
