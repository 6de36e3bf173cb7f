/** Tells each line of a text that comes in pieces; `end` tells a last one without a line break. */
export function linesOf(tell: (line: string) => void) {
  let rest = ''
  return {
    add(piece: string): void {
      const lines = (rest + piece).split('\n')
      rest = lines.pop() ?? ''
      for (const line of lines) tell(line)
    },
    end(): void {
      if (rest) tell(rest)
      rest = ''
    },
  }
}
