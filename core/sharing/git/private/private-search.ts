import { inOneForm } from '../../../base/text'
import { longestLine } from './private-values'

/** A word with what stands before it. */
const STEP = /[^\p{L}\p{N}]*[\p{L}\p{N}]+/gu
const FIRST_WORD = /[\p{L}\p{N}]/u
const ENDS_IN_WORD = /[\p{L}\p{N}]$/u
/** More than the s of `Annas`. */
const GOES_ON = /^(?!s(?![\p{L}\p{N}]))[\p{L}\p{N}]/u

/** So many values are compared one by one. */
const FEW = 8

interface Sought {
  value: string
  /** One way to write it. */
  text: string
  /** Where its first word begins. */
  at: number
}

interface Branch {
  here: Sought[]
  next: Map<string, Branch>
}

export interface Match {
  /** The private value, as `comparable` gives it. */
  value: string
  /** Where it stands in the line, once that is `inOneForm`. */
  start: number
  end: number
}

/** Finds the private values that a line holds. */
export type PrivateSearch = (line: string) => readonly Match[]

const NONE: readonly Match[] = []

/**
 * Looks for the values as words of their own, in any letter case. They are found by their
 * words, so that tens of thousands cost no more than a few.
 */
export function privateSearch(values: readonly string[]): PrivateSearch {
  let search: PrivateSearch | undefined
  return (line) => {
    search ??= searchFor(values) // takes a while, and most Syncs send little or nothing
    return search(line)
  }
}

/** No blanks tell where words end: `王小明说`, and in Korean `김민수는`. */
const WITHOUT_BLANKS =
  /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmr}\p{sc=Mymr}]/u

function searchFor(values: readonly string[]): PrivateSearch {
  const wordless: string[] = []
  const sought: Sought[] = []
  const byFirstSign = new Map<string, string[]>()
  const spelled = new Map(values.flatMap((each) => spellings(each)))
  for (const [text, value] of spelled) {
    const at = text.search(FIRST_WORD)
    if (at < 0) wordless.push(text)
    else if (!WITHOUT_BLANKS.test(text)) sought.push({ text, value, at })
    else if (!byFirstSign.get(text.charAt(0))?.push(text)) byFirstSign.set(text.charAt(0), [text])
  }
  const root = branchOf(sought, 0, 0)

  return (line) => {
    const text = folded(line)
    const found: Match[] = []
    for (const value of wordless) {
      const start = placeOf(text, value)
      if (start >= 0) found.push({ value, start, end: start + value.length })
    }
    if (byFirstSign.size > 0)
      for (let start = 0; start < text.length; start++)
        for (const value of byFirstSign.get(text.charAt(start)) ?? [])
          if (text.startsWith(value, start)) found.push({ value, start, end: start + value.length })
    const steps = text.match(STEP) ?? []
    let end = 0
    steps.forEach((step, n) => {
      end += step.length
      const word = step.slice(step.search(FIRST_WORD))
      for (const branch of behind(root, word))
        collect(found, branch, text, end - word.length, steps, n + 1)
    })
    return found.length > 0 ? asWritten(line, widest(found)) : NONE
  }
}

/** The form in which a private value is looked for. */
export const comparable = (value: string): string => folded(longestLine(value))

function folded(text: string): string {
  if (isPlain(text)) return text.toLowerCase()
  return foldedSign(inOneForm(text))
}

const isPlain = (text: string): boolean => /^[\0-\x7f]*$/.test(text)

/** Without accents, which people leave out, and which no folder's name has. */
const foldedSign = (text: string): string =>
  inOneForm(
    text
      .toUpperCase()
      .toLowerCase()
      .normalize('NFD')
      .replace(/[\u0300-\u036f]/g, ''),
  ).replaceAll('ς', 'σ')

/** Who is called Müller is Mueller in some files, and the other way round; each with its value. */
function spellings(written: string): [text: string, value: string][] {
  const value = comparable(written)
  const long = comparable(inOneForm(written).replace(/[äöü]/gi, '$&e'))
  const short = value.replace(/(?<![aeiouq])([aou])e(?=[b-df-hj-np-tv-z])/g, '$1')
  return [value, long, short].flatMap((text) => (text ? [[text, value]] : []))
}

/** Values that begin with the same `length` characters, from their first word on. */
function branchOf(values: Sought[], length: number, few = FEW): Branch {
  const branch: Branch = { here: [], next: new Map() }
  if (values.length <= few) return { ...branch, here: values }
  const groups = new Map<string, Sought[]>()
  for (const value of values) {
    STEP.lastIndex = value.at + length
    const step = STEP.exec(value.text)?.[0]
    if (step === undefined) branch.here.push(value)
    else if (!groups.get(step)?.push(value)) groups.set(step, [value])
  }
  for (const [step, group] of groups) branch.next.set(step, branchOf(group, length + step.length))
  return branch
}

function collect(
  found: Match[],
  branch: Branch,
  text: string,
  at: number,
  steps: string[],
  depth: number,
): void {
  for (const { text: written, value, at: offset } of branch.here) {
    const start = at - offset
    if (standsAt(text, written, start)) found.push({ value, start, end: start + written.length })
  }
  for (const next of behind(branch, steps[depth] ?? ''))
    collect(found, next, text, at, steps, depth + 1)
}

/** German writes `Annas Konto`. */
const behind = ({ next }: Branch, step: string): Branch[] =>
  [next.get(step), step.endsWith('s') && next.get(step.slice(0, -1))].filter((each) => !!each)

const standsAt = (text: string, value: string, at: number): boolean =>
  at >= 0 &&
  text.startsWith(value, at) &&
  !ENDS_IN_WORD.test(text.slice(Math.max(0, at - 2), at)) &&
  !GOES_ON.test(text.slice(at + value.length, at + value.length + 3))

function placeOf(text: string, value: string): number {
  for (let at = text.indexOf(value); at >= 0; at = text.indexOf(value, at + 1))
    if (standsAt(text, value, at)) return at
  return -1
}

/** Rose Miller is one person, not a Rose and a Miller besides. */
function widest(found: Match[]): readonly Match[] {
  let reached = -1
  return found
    .sort((a, b) => a.start - b.start || b.end - a.end)
    .filter(({ end }) => {
      if (end <= reached) return false
      reached = end
      return true
    })
}

/** A sign may become two when its letter case is taken away. */
function asWritten(line: string, found: readonly Match[]): readonly Match[] {
  if (isPlain(line)) return found
  const written = inOneForm(line)
  const places: number[] = []
  let at = 0
  for (const sign of written) {
    for (let n = foldedSign(sign).length; n > 0; n--) places.push(at)
    at += sign.length
  }
  places.push(at)
  const place = (n: number) => places[n] ?? written.length
  return found.map(({ value, start, end }) => ({ value, start: place(start), end: place(end) }))
}
