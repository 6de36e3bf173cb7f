/**
 * What tells a line from others, however often it is drawn: not its numbers, nor the signs that
 * turn and grow while something is under way.
 */
export function gistOf(line: string): string {
  const words = line.match(/\p{L}{2,}/gu)?.join(' ')
  return (
    words ??
    line
      .replace(/\d+/g, '0')
      .replace(/[^\p{L}0]+/gu, ' ')
      .trim()
  )
}

/** Without the lines and shades that programs draw boxes and bars with. */
export const spokenText = (line: string): string =>
  line
    .replace(/[\u2500-\u25ff\u2800-\u28ff]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/**
 * Places of the lines that aren't among the known ones. One that stands there twice, and was known
 * once, is new the second time.
 */
export function newLines(lines: readonly string[], known: readonly string[]): number[] {
  const left = new Map<string, number>()
  for (const line of known) {
    const gist = gistOf(line)
    left.set(gist, (left.get(gist) ?? 0) + 1)
  }
  return lines.flatMap((line, at) => {
    const gist = gistOf(line)
    if (!gist) return []
    const count = left.get(gist) ?? 0
    left.set(gist, count - 1)
    return count > 0 ? [] : at
  })
}

/** The lines that gained a sign, such as the arrow before what is chosen now. */
export const markedLines = (lines: readonly string[], known: readonly string[]): number[] => {
  const signs = new Map(known.map((line) => [gistOf(line), line.trim().length]))
  return lines.flatMap((line, at) => {
    const before = signs.get(gistOf(line))
    return before !== undefined && gistOf(line) && line.trim().length > before ? at : []
  })
}

/** Whether a line ends with what was just typed: who typed it has heard the letters. */
export function isEcho(line: string, typed: string): boolean {
  const end = spokenText(line)
  const words = typed.trim()
  // A long text goes on in the next line of its box.
  return words !== '' && end !== '' && (end.endsWith(words) || words.endsWith(end))
}
