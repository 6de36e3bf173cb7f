import { byLine } from './by-line'
import { joinLines } from './join-lines'
import { joinOrder } from './join-lists'
import type { Sides } from './join-sentences'
import { mostAlike } from './lcs'
import { likenessOf } from './sentences'
import { rowEntries } from './table-rows'
import { type Entry, linesOf, ownLines, withOwn, yamlEntries } from './yaml-entries'

export type TextLines = readonly string[]
/** What stands in place of lines that both changed. */
export type Ask = (...sides: Sides<TextLines>) => TextLines

/**
 * One YAML file from what two people made of its lines: key by key, and in a list record by record.
 * One that a side took out is gone or, where the other changed it, whole; `ask` tells which.
 */
export function joinYaml(sides: Sides<TextLines>, ask: Ask): TextLines {
  // Many programs begin a file with a mark, which is neither a key nor an item.
  const starts = sides.map(startOf) as Sides<string[]>
  const entries = sides.map((lines, side) => yamlEntries(lines.slice(starts[side]!.length)))
  const start = joinLines(...starts, (_before, ours) => ours)
  return [...start, ...joinEntries(entries as Sides<Entry[]>, ask)]
}

/** The lines down to the mark `---`, where nothing but comments stands above it. */
function startOf(lines: TextLines): string[] {
  const first = lines.findIndex((line) => !/^(?:#|\s*$)/.test(line))
  return /^---\s*$/.test(lines[first] ?? '') ? lines.slice(0, first + 1) : []
}

/** One CSV file from what two people made of its rows. */
export function joinTable(sides: Sides<TextLines>, ask: Ask): TextLines {
  const rows = rowEntries(sides)
  return rows ? joinEntries(rows, ask) : ask(...sides)
}

function joinEntries(sides: Sides<readonly Entry[]>, ask: Ask): TextLines {
  // Keys among items, or deeper than others, can't be read.
  const shapes = new Set(sides.slice(1).flatMap((entries) => entries.map(({ shape }) => shape)))
  shapes.delete(null)
  if (shapes.size > 1) return ask(...(sides.map(linesOf) as Sides<string[]>))
  const known = plainNames(sides[0])
  const [old, ours, theirs] = sides.map((entries) => {
    const names = namesOf(entries, sides[0], known)
    return new Map(entries.map((entry, at) => [names[at]!, entry]))
  }) as Sides<Map<string, Entry>>
  return joinOrder([...old.keys()], [...ours.keys()], [...theirs.keys()]).flatMap((name) =>
    joinEntry([old.get(name), ours.get(name), theirs.get(name)], ask),
  )
}

/** Each by its id or words; the second one of the same is another. */
function plainNames(entries: readonly Entry[]): string[] {
  const counts = new Map<string, number>()
  return entries.map((entry) => {
    const name = entry.id === null ? `\n${ownLines(entry).join('\n')}` : entry.id
    const count = counts.get(name) ?? 0
    counts.set(name, count + 1)
    return `${count} ${name}`
  })
}

/** What says nothing of who it is keeps its name as long as most of its words stay. */
function namesOf(entries: readonly Entry[], olds: readonly Entry[], known: readonly string[]) {
  const names = plainNames(entries)
  const [before, now] = [new Set(known), new Set(names)]
  const gone = [...olds.keys()].filter((at) => !now.has(known[at]!))
  const came = [...entries.keys()].filter((at) => !before.has(names[at]!))
  const likeness = (a: number, b: number) => {
    const [was, is] = [olds[gone[a]!]!, entries[came[b]!]!]
    const areApart = (was.id !== null && is.id !== null) || was.shape !== is.shape
    const same = areApart ? 0 : likenessOf(wordsIn(was), wordsIn(is))
    return same > 0.5 ? same : 0
  }
  for (const [a, b] of mostAlike(gone.length, came.length, likeness))
    names[came[b]!] = known[gone[a]!]!
  return names
}

const wordsIn = (entry: Entry): string => ownLines(entry).join('\n')

function joinEntry(entries: Sides<Entry | undefined>, ask: Ask): TextLines {
  const [, ours, theirs] = entries
  const each = <T>(read: (entry: Entry) => readonly T[]) =>
    entries.map((entry) => [...(entry ? read(entry) : [])]) as Sides<T[]>
  const value = joinValue()
  return [...around('above'), ...value, ...around('below')]

  function joinValue(): TextLines {
    const sides = each(ownLines)
    const [was, our, their] = sides.map((lines) => lines.join('\n'))
    if (our === their || their === was) return sides[1]
    if (our === was) return sides[2]
    if (!ours || ours.own !== theirs?.own) return ask(...sides)
    const inside = each((entry) => entry.inside ?? [])
    return withOwn(ours.own, joinEntries(inside, ask))
  }

  function around(place: 'above' | 'below'): TextLines {
    const sides = each((entry) => entry[place])
    // What one took out and the other kept has all that stood with it.
    if (value.length > 0 && !(ours && theirs)) return sides[ours ? 1 : 2]
    return byLine((_before, one, other) => [...one, ...other])(...sides, 0)
  }
}
