import { turnsOn } from '../lines/turn'

const COUNTED = /^(\p{L}[\p{L}\p{M}]*)(\d{1,4})$/u
const FEWEST = 3

/**
 * Lines in which `T1: …`, `C1: …`, `T2: …`, `C2: …` are the turns of `T` and `C`, as verbatim records count them.
 * `P1` and `P2` come again.
 */
export function withoutTurnCounts(lines: readonly string[]): readonly string[] {
  const turns = turnsOn(lines).filter((turn) => turn !== null)
  const numbers = new Map<string, number[]>()
  for (const { name } of turns) {
    const [, word = '', number] = COUNTED.exec(name) ?? []
    if (number) numbers.set(word, [...(numbers.get(word) ?? []), Number(number)])
  }
  const counted = [...numbers].filter(
    ([, own]) => own.length >= FEWEST && own.every((number, at) => number === own[0]! + at),
  )
  if (counted.length < 2) return lines
  const words = new Set(counted.map(([word]) => word))
  const changed = [...lines]
  for (const { index, name, at } of turns) {
    const [, word = ''] = COUNTED.exec(name) ?? []
    const line = lines[index]!
    if (words.has(word))
      changed[index] = `${line.slice(0, at)}${word}${line.slice(at + name.length)}`
  }
  return changed
}
