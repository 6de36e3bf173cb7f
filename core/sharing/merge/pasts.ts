import { setLineId } from '../../documents/model/markdown-lines'

/** A text that a file held on this machine. */
export interface HeldText {
  text: string
  /**
   * Somebody here made it from the one before; or the drive brought it, so that the team has it;
   * or nobody knows, as a program past the app may have written it. `copy` is what a drive kept
   * beside the file, and the next text took in.
   */
  by: 'here' | 'drive' | 'unknown' | 'copy'
  /** Since when, in any unit. */
  at?: number
}

/**
 * Which of the texts that a file held here somebody had before them. Time tells nothing, as a text
 * may never have left its machine. What tells is:
 * - whoever writes here has the text before, and what that one came from;
 * - whoever writes into the file that the drive syncs has what it had brought before;
 * - whoever holds what was first written in a text has had that text.
 */
export class Pasts {
  /** For each telling line, the first text with it. */
  private readonly origin = new Map<string, number>()
  /** The same lines by how they begin. */
  private readonly beginnings = new Map<string, string[]>()
  /** How many telling lines each text was the first with. */
  private readonly added: number[] = []
  private readonly pasts: ReadonlySet<number>[] = []

  /** `aside` is what a drive kept beside the file: whoever wrote the file didn't have that. */
  constructor(
    private readonly held: readonly HeldText[],
    aside: string,
  ) {
    const written = new Set<string>()
    let [last, brought] = [-1, -1]
    for (const [place, { text, by }] of held.entries()) {
      const past = this.shownBy(text, by === 'copy' ? ['here'] : ['here', 'drive', 'unknown'])
      const before = by === 'here' ? last : by === 'copy' ? -1 : brought
      if (before >= 0) addAll(past, this.pasts[before]!)
      past.add(place)
      this.pasts.push(past)
      this.added.push(0)
      for (const line of newLines(text, written, held[place - 1]?.text ?? '')) {
        this.origin.set(line, place)
        const alike = this.beginnings.get(beginningOf(line))
        if (alike) alike.push(line)
        else this.beginnings.set(beginningOf(line), [line])
        this.added[place]!++
      }
      if (by !== 'copy') last = place
      if (by === 'drive' && text !== aside) brought = place
    }
  }

  at = (place: number): ReadonlySet<number> => this.pasts[place]!

  /** The places of the texts that whoever made this one has had, itself among them. */
  of(text: string): ReadonlySet<number> {
    const place = this.held.findLastIndex((each) => each.text === text)
    // Of what others wrote, somebody who was offline may have a part by another way.
    return place < 0 ? this.shownBy(text, ['here']) : this.pasts[place]!
  }

  private shownBy(text: string, whose: readonly HeldText['by'][]): Set<number> {
    const found = new Map<number, number>()
    for (const line of tellingLines(text)) {
      const place = this.origin.get(line) ?? this.continued(line)
      if (place !== undefined) found.set(place, (found.get(place) ?? 0) + 1)
    }
    const past = new Set<number>()
    for (const [place, count] of found) {
      const { by } = this.held[place]!
      // Nobody knows how old the parts are of what was there first.
      if (!whose.includes(by) || (place === 0 && by === 'unknown')) continue
      // What was written in one go was had in one go; of others' work, a part may be older.
      const enough = by === 'here' ? this.added[place]! / 2 : this.added[place]!
      if (count >= enough) addAll(past, this.pasts[place]!)
    }
    return past
  }

  /** Who goes on behind somebody's sentence has had that. */
  private continued(line: string): number | undefined {
    if (!isWording(line)) return undefined
    const alike = this.beginnings.get(beginningOf(line)) ?? []
    const known = alike.filter((each) => goesOn(line, each))
    const longest = known.reduce((a, b) => (b.length > a.length ? b : a), '')
    return this.origin.get(longest)
  }
}

/** Whether a line is another with more words behind it. */
export const goesOn = (line: string, before: string): boolean =>
  line.startsWith(before) && /^\W/.test(line.slice(before.length)) && WORDS.test(before)

/** No telling line is shorter. */
const beginningOf = (line: string): string => line.slice(0, 8)

function addAll<T>(to: Set<T>, from: Iterable<T>): void {
  for (const each of from) to.add(each)
}

/**
 * The telling lines that say what isn't in `written` yet, to which it adds the text. The app may
 * write a list anew that somebody wrote as `[a, b]`, and breaks long texts: a teammate's does so in
 * the same words.
 */
function newLines(text: string, written: Set<string>, before: string): string[] {
  const lines = text.split('\n').flatMap((line) => (written.has(line.trim()) ? [] : line.trim()))
  const there = new Set(text.split('\n'))
  const gone = before.split('\n').filter((line) => !there.has(line))
  const words = gone.map((line) => line.trim()).join(' ')
  const isKnown = (part: string) =>
    written.has(part) || (WORDS.test(part) && words.includes(part.trim()))
  const isNew = (line: string) => !partsOf(line).every(isKnown)
  const found = [...tellingLines(lines.join('\n'))].filter(isNew)
  for (const line of lines) for (const part of [line, ...partsOf(line)]) written.add(part)
  return found
}

/** Every teammate's app gives a new research question the same id, which therefore tells nothing. */
const partsOf = (line: string): string[] =>
  setLineId(line, null)
    .split(/^- |: |[,{}[\]"']/)
    .flatMap((part) => part.trim() || [])

/** Lines that nobody else would write by chance: with an id, or with words. */
export function tellingLines(text: string): Set<string> {
  const lines = text.split('\n').map((line) => line.trim())
  return new Set(lines.filter((line) => ID.test(line) || isWording(line)))
}

const isWording = (line: string): boolean => WORDS.test(line) && !COMMON.test(line)

const ID = /^(?:- )?id: *\S/
const WORDS = /(?:\p{L}{2,}\P{L}+){2}\p{L}{2,}/u
/** Comments and headings are alike in many files, and so are most fields. */
const COMMON = /^#|^(?:- )?(?!text|quote)[a-z]\w*:/
