import { takingTurns } from './speaker-name'
import { AHEAD, ANYBODY, mayBeName, STAMP, turnOn } from './turn'

/** `0:05 Ana`, `[0:05] - Ana`. */
const BEHIND_TIME = new RegExp(`^(${AHEAD})(${ANYBODY})()$`, 'su')
/** `[Ana] words`, `[0:05] [Ana] words`, `[Ana]`. */
const IN_BRACKETS = new RegExp(`^(${AHEAD}?)[[【](${ANYBODY})[\\]】]\\s*:?\\s*(.*)$`, 'su')
const BEGINS_WITH_TIME = new RegExp(`^${STAMP}`, 'u')

interface Found {
  index: number
  time: string
  name: string
  words: string
  /** No other form would read the line so. */
  isSure: boolean
}

/**
 * Lines with `Ana: ` before the words where a program puts the name behind the time, or in brackets. Few
 * names begin most of the turns there: `[laughs] Yes` and `0:05 Okay` have none.
 */
export function withNamesBefore(written: readonly string[]): string[] {
  const filled = written.flatMap((line, index) => (line ? [index] : []))
  const timed = new Set(filled.filter((index) => BEGINS_WITH_TIME.test(written[index]!)))
  const next = new Map(filled.map((index, place) => [index, filled[place + 1]]))
  const find = (shape: RegExp, isSure: (found: Found) => boolean): Found[] =>
    filled.flatMap((index) => {
      const [, time = '', name, words = ''] = shape.exec(written[index]!) ?? []
      if (!name || !mayBeName(name)) return []
      const found = { index, time, name, words, isSure: true }
      return [{ ...found, isSure: isSure(found) }]
    })
  const above = find(BEHIND_TIME, ({ index }) => next.has(index) && !timed.has(next.get(index)!))
  const bracketed = find(IN_BRACKETS, ({ words }) => !BEGINS_WITH_TIME.test(words))
  if (above.length + bracketed.length === 0) return [...written]

  const others = written.map((line, index) => (line && turnOn(line, index)?.name) || null)
  const usual = takingTurns(others)
  const turns = 2 * others.filter((name) => name && usual.has(name)).length
  const begun = filled.filter((index) => !written[index - 1])
  const paragraphs = begun.length * 4 > filled.length ? begun.length : filled.length
  const lines = [...written]
  for (const found of speaking(above, Math.max(turns, timed.size)))
    lines[found.index] = `${found.name} (${found.time.replace(/[^\d:.,]+$|^[^\d]+/g, '')}):`
  const isTimed = bracketed.some(({ time }) => time)
  for (const found of speaking(bracketed, Math.max(turns, isTimed ? timed.size : paragraphs)))
    lines[found.index] = `${found.time}${found.name}: ${found.words}`.trim()
  return lines
}

/** Those of the lines that begin somebody's turn; `most` is how many turns there may be. */
function speaking(found: readonly Found[], most: number): Found[] {
  const names = found.flatMap(({ name, isSure }) => (isSure ? [name] : []))
  const again = takingTurns(names)
  const turns = names.filter((name) => again.has(name)).length
  const areNames = again.size > 1 && turns * 2 >= most && new Set(names).size * 2 <= names.length
  return areNames ? found.filter(({ name, isSure }) => isSure || again.has(name)) : []
}
