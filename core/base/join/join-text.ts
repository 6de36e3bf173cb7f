import { joinLines } from './join-lines'
import { type Choose, type Clash, type Joined, joinProse } from './join-prose'
import type { Sides } from './join-sentences'
import { isAlike } from './sentences'

const PROSE = /\.(?:md|markdown|qmd|txt)$/i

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
  choose?: Choose,
): Joined<string> {
  const join = isProse(file) ? joinProse : joinWholeLines
  if (!isWindows(ours) || !isWindows(theirs)) return join(old, ours, theirs, choose)
  const sides = [old, ours, theirs].map((text) => text.replaceAll('\r\n', '\n'))
  const { value, clashes } = join(...(sides as Sides), choose)
  return { value: value.replaceAll('\n', '\r\n'), clashes }
}

/** Whether each of its lines ends as on Windows. */
const isWindows = (text: string): boolean => !/(?<!\r)\n/.test(text)

function joinWholeLines(
  old: string,
  ours: string,
  theirs: string,
  choose: Choose = () => undefined,
): Joined<string> {
  const clashes: Clash[] = []
  const lines = [old, ours, theirs].map((text) => text.split('\n')) as Sides<string[]>
  const joined = joinLines(...lines, (stood, our, their) => {
    const clash = { ours: our.join('\n'), theirs: their.join('\n') }
    if (stood.length === 0 && !isAlike(clash.ours, clash.theirs)) return [...our, ...their]
    clashes.push(clash)
    return choose(clash, stood.join('\n'))?.split('\n') ?? our
  })
  return { value: joined.join('\n'), clashes }
}
