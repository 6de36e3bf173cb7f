/** Deeper than any heading. */
const TEXT_DEPTH = 7

const depthOf = (line: string): number => {
  const heading = /^#+(?= )/.exec(line)
  return heading ? heading[0].length : TEXT_DEPTH + line.search(/\S/)
}

/**
 * Each line with the headings and items that it stands below: "Type: single" says something else
 * below every question.
 */
export function inOutline(lines: readonly string[]): string[] {
  const above: { depth: number; path: string }[] = []
  return lines.map((line) => {
    if (!line.trim()) return line
    const depth = depthOf(line)
    while (above.length > 0 && above.at(-1)!.depth >= depth) above.pop()
    const path = `${above.at(-1)?.path ?? ''}\0${line}`
    above.push({ depth, path })
    return path
  })
}
