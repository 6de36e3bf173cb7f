import { isMap, isSeq } from 'yaml'
import { sameData } from '../../base/mapping'
import { linesFor } from '../../base/text'
import { openYaml, printYaml, topMap } from '../../base/yaml'
import { mergeKind } from './merge-kind'
import { goesOn, type HeldText, Pasts, tellingLines } from './pasts'
import { recordsIn } from './start-of-records'

/** Prose that was deleted longer ago is written again on purpose. */
const JUST_NOW_MS = 10 * 60_000

/**
 * A text that came `at` a time, without what was deleted here before and is back in it, as whoever
 * merged it knew nothing of that; null when there is no such thing. `held` is what the file held
 * until then.
 */
export function withoutDeleted(
  file: string,
  held: readonly HeldText[],
  came: string,
  at = 0,
): string | null {
  // Who puts back an earlier text means it.
  if (held.some(({ text }) => text === came)) return null
  const there = tellingLines(came)
  const known = new Set(held.flatMap(({ text }) => [...tellingLines(text)]))
  const hasNews = [...there].some((line) => !known.has(line))
  // No record has another's id, but who only writes a line of prose again wants it there.
  if (mergeKind(file) !== 'yaml')
    return hasNews ? withoutLines(held, came, { after: at - JUST_NOW_MS }) : null
  const last = tellingLines(held.findLast(({ by }) => by !== 'copy')?.text ?? '')
  const holdsAll = (lines: ReadonlySet<string>, all: ReadonlySet<string>) =>
    [...all].every((line) => lines.has(line))
  const isMerge =
    hasNews ||
    holdsAll(there, last) ||
    !held.some(({ text }) => holdsAll(tellingLines(text), there))
  return isMerge ? withoutRecords(held, came) : null
}

/**
 * The same for a text that is known to be a merge. What a drive brought `since` it kept the
 * copy is a part of that merge.
 */
export const withoutReturned = (
  file: string,
  held: readonly HeldText[],
  merged: string,
  since?: number,
): string | null =>
  mergeKind(file) === 'yaml' ? withoutRecords(held, merged) : withoutLines(held, merged, { since })

type Parts = ReadonlyMap<string, unknown>

interface Step {
  at: number
  before: Parts
  after: Parts
}

/**
 * Where somebody here took a part out, unless it was put back since. Who brings it back in a text
 * that `isMerge` knew nothing of that.
 */
function tookOut(
  held: readonly HeldText[],
  parts: readonly Parts[],
  name: string,
  isMerge: (place: number) => boolean,
): Step | null {
  let step: Step | null = null
  let last = -1
  for (const [place, { by, at = 0 }] of held.entries()) {
    if (by === 'copy') continue
    const [had, has] = [parts[last]?.has(name), parts[place]!.has(name)]
    if (had && !has && by === 'here') step = { at, before: parts[last]!, after: parts[place]! }
    else if (!had && has && !(by === 'drive' && isMerge(place))) step = null
    last = place
  }
  return step
}

function withoutRecords(held: readonly HeldText[], came: string): string | null {
  const parts = held.map(({ text }): Parts => recordsIn(text) ?? new Map())
  const isNew = (place: number) =>
    held.findIndex(({ text }) => text === held[place]!.text) === place
  const pasts = new Pasts(held, came)
  const isBack = (name: string, value: unknown) => {
    const step = tookOut(held, parts, name, isNew)
    // A version that wasn't in the text it was taken out of was deleted by nobody.
    const had = step ? [...pasts.at(parts.indexOf(step.before))] : []
    return had.some((place) => sameData(parts[place]!.get(name), value))
  }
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

function withoutLines(
  held: readonly HeldText[],
  came: string,
  { since = Number.POSITIVE_INFINITY, after = Number.NEGATIVE_INFINITY },
): string | null {
  const parts = held.map(({ text }) => new Map([...tellingLines(text)].map((line) => [line, line])))
  const there = tellingLines(came)
  const isMerge = (place: number) => held[place]!.by === 'drive' && (held[place]!.at ?? 0) >= since
  const before = parts[held.findLastIndex(({ by }, place) => by !== 'copy' && !isMerge(place))]
  const last = parts[held.findLastIndex(({ by }) => by !== 'copy')]
  const isBack = (line: string) => {
    const step = there.has(line) && !before?.has(line) && tookOut(held, parts, line, isMerge)
    // One that was written anew is gone only where the new one is, or was gone before.
    const isSettled = (each: string) => there.has(each) || !last?.has(each)
    if (!step || step.at < after) return false
    // Who breaks a line where somebody had gone on with it hasn't brought the shorter one back.
    const isLonger = (each: string) => goesOn(each, line)
    if ([...step.after.keys()].some(isLonger) && ![...there].some(isLonger)) return false
    return [...step.after.keys()].every((each) => step.before.has(each) || isSettled(each))
  }
  const lines = came.split(/\r?\n/)
  const left = lines.filter((line) => !isBack(line.trim()))
  if (left.length === lines.length) return null
  return linesFor(came, left.join('\n').replace(/\n{3,}/g, '\n\n'))
}
