import { breaks, HELD_TOGETHER, isPlain, splitFront } from './breaks'
import { byLine } from './by-line'
import { type Ask, joinTable, joinYaml, type TextLines } from './join-entries'
import { joinLines, type Settle } from './join-lines'
import { type Choose, type Clash, type Joined, joinProse } from './join-prose'
import type { Sides } from './join-sentences'
import { areVersions } from './sentences'

const PROSE = /\.(?:md|markdown|qmd|txt)$/i

const YAML = /\.ya?ml$/i
const TABLE = /\.csv$/i

/** Half a changed line of code or of a table is worth nothing: those are joined by whole lines. */
export const isProse = (file: string): boolean => PROSE.test(file)

/**
 * A text file from what two people made of it. Where both changed the same, it holds what `choose`
 * gives, else ours.
 */
export function joinText(
  file: string,
  old: string,
  ours: string,
  theirs: string,
  choose: Choose = () => undefined,
): Joined<string> {
  const joined = joinInOwnWay(file, old, ours, theirs, choose)
  if (!breaks(file, joined.value, ours, theirs)) return joined
  const clash = { ours, theirs }
  const chosen = choose(clash, old)
  const isWhole = chosen !== undefined && !breaks(file, chosen, ours, theirs)
  return { value: isWhole ? chosen : ours, clashes: [clash] }
}

function joinInOwnWay(
  file: string,
  old: string,
  ours: string,
  theirs: string,
  choose: Choose,
): Joined<string> {
  const join = isProse(file) ? joinMarkdown(file) : joinWholeLines(file)
  if (!isWindows(ours) || !isWindows(theirs)) return join(old, ours, theirs, choose)
  const sides = [old, ours, theirs].map((text) => text.replaceAll('\r\n', '\n'))
  const { value, clashes } = join(...(sides as Sides), choose)
  return { value: value.replaceAll('\n', '\r\n'), clashes }
}

/** Whether each of its lines ends as on Windows. */
const isWindows = (text: string): boolean => !/(?<!\r)\n/.test(text)

/** As prose, unless its front matter may not be read then: that is joined key by key. */
const joinMarkdown =
  (file: string) =>
  (old: string, ours: string, theirs: string, choose: Choose): Joined<string> => {
    const joined = joinProse(old, ours, theirs, choose)
    if (joined.value === ours || joined.value === theirs || isPlain(file, joined.value))
      return joined
    const [was = { front: '', body: old }, our, their] = [old, ours, theirs].map(splitFront)
    if (!our || !their) return joined
    const fronts = [was, our, their].map(({ front }) => front.replaceAll(HELD_TOGETHER, ' '))
    const front = joinWholeLines('.yaml')(...(fronts as Sides), (clash, stood) => {
      const chosen = choose(clash, stood)
      // No key can hold both: theirs stands beside it, as a comment.
      const isBoth = chosen === `${clash.ours}\n\n${clash.theirs}`
      return isBoth ? `${clash.ours}\n${clash.theirs.replace(/^/gm, '# ')}` : chosen
    })
    const body = joinProse(was.body, our.body, their.body, choose)
    const mark = ours.startsWith('\ufeff') ? '\ufeff' : ''
    return {
      value: `${mark}---\n${front.value}\n---\n${body.value}`,
      clashes: [...front.clashes, ...body.clashes],
    }
  }

/** Only what both did to one line is a clash, whatever others changed beside it. */
const joinWholeLines =
  (file: string) =>
  (old: string, ours: string, theirs: string, choose: Choose = () => undefined): Joined<string> => {
    if (ours === theirs || theirs === old) return { value: ours, clashes: [] }
    if (ours === old) return { value: theirs, clashes: [] }
    const clashes: Clash[] = []
    const ask = (...sides: Sides<TextLines>): TextLines => {
      const [stood, our, their] = sides.map((lines) => lines.join('\n')) as Sides
      const clash = { ours: our, theirs: their }
      clashes.push(clash)
      const chosen = choose(clash, stood)
      return chosen === undefined ? sides[1] : chosen ? chosen.split('\n') : []
    }
    const join = YAML.test(file) ? joinYaml : TABLE.test(file) ? joinTable : joinCode
    // The last line break ends a line: as an empty one behind it, others would come to stand below that.
    const isEnded = ours.endsWith('\n') && theirs.endsWith('\n')
    const linesOf = (text: string) => (isEnded ? text.replace(/\n$/, '') : text).split('\n')
    const lines = join([old, ours, theirs].map(linesOf) as Sides<string[]>, ask)
    return { value: lines.join('\n') + (isEnded && lines.length > 0 ? '\n' : ''), clashes }
  }

function joinCode(sides: Sides<string[]>, ask: Ask): TextLines {
  const settle: Settle = (stood, ours, theirs) =>
    areVersions(ours.join('\n'), theirs.join('\n'))
      ? ask(stood, ours, theirs)
      : [...ours, ...theirs]
  // Of lines that each added at one place, some may have come by two ways.
  const each = byLine((stood, ours, theirs) =>
    stood.length > 0 ? ask(stood, ours, theirs) : joinLines(null, [...ours], [...theirs], settle),
  )
  return joinLines(...sides, each)
}
