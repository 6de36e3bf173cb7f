/** Tells each line of a text that comes in pieces; `end` tells a last one without a line break. */
export function lineReader(tell: (line: string) => void) {
  // A program may print megabytes without a line break: joined only once they have ended.
  let begun: string[] = []
  return {
    add(piece: string): void {
      const [first = '', ...lines] = piece.split('\n')
      begun.push(first)
      if (lines.length === 0) return
      tell(begun.join(''))
      begun = [lines.pop()!]
      for (const line of lines) tell(line)
    },
    end(): void {
      const rest = begun.join('')
      if (rest) tell(rest)
      begun = []
    },
  }
}
