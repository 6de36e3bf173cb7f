import type { TranscriptSegment } from '../../../sessions/model/transcript'
import { NAME } from '../lines/named-line'
import { speakersAmongLines } from './speakers-among-lines'

const IS_PLAIN = new RegExp(`^${NAME}$`, 'u')

/** Around a number it stands for what was there. Nobody writes that. */
const MARK = 'Ꙩ'
const MARKED = new RegExp(`${MARK}(\\d+)${MARK}`, 'gu')

const COLON = /:(?=\s|$)|：/g

export interface PlainLines {
  lines: string[]
  /** Who takes turns, by their names there. */
  speakers: ReadonlySet<string>
  /** Gives everybody their own name back, and the words theirs. */
  asWritten(text: string): string
}

/**
 * People are called `Interviewer:in`, `Doe, John`, `Participant #3` or `P3 – Maria`. Before all else, each
 * gets a plain name, so that every form of a line with speakers and times knows them all. Words before a
 * colon that are nobody's name lose that colon until the end.
 */
export function withPlainNames(
  written: readonly string[],
  known?: ReadonlySet<string>,
): PlainLines {
  const pieces = new Map<string, string>()
  const marked = (piece: string): string => {
    const mark = pieces.get(piece) ?? `${MARK}${pieces.size}${MARK}`
    pieces.set(piece, mark)
    return mark
  }
  const lines = [...written]
  const { turns, speakers, others } = speakersAmongLines(written, known)
  for (const turn of turns) {
    const { index, name, at, signAt } = turn
    const replace = (start: number, piece: string) => {
      const line = lines[index]!
      lines[index] = line.slice(0, start) + marked(piece) + line.slice(start + piece.length)
    }
    if (others.has(turn)) {
      // From the last one on, as the line grows. "Excel: she said: no" has two.
      const colons = [...lines[index]!.matchAll(COLON)].map((found) => found.index).reverse()
      const signs = new Set([...colons.filter((colon) => colon > signAt), signAt])
      for (const sign of signAt >= 0 ? signs : []) replace(sign, lines[index]![sign]!)
    } else if (speakers.has(name) && !IS_PLAIN.test(name)) replace(at, name)
  }
  const own = [...pieces.keys()]
  const asWritten = (text: string) =>
    text.replace(MARKED, (mark, number) => own[Number(number)] ?? mark)
  return {
    lines,
    speakers: new Set([...speakers].map((name) => pieces.get(name) ?? name)),
    asWritten,
  }
}

export const withOwnNames = (
  segments: readonly TranscriptSegment[],
  { asWritten }: Pick<PlainLines, 'asWritten'>,
): TranscriptSegment[] =>
  segments.map((segment) => ({
    ...segment,
    speaker: segment.speaker && asWritten(segment.speaker),
    text: asWritten(segment.text),
  }))
