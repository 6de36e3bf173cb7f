import { takingTurns } from '../lines/named-line'
import { countParagraphs } from '../lines/paragraphs'
import { withOthersSaid } from '../lines/said-colons'
import {
  AHEAD,
  ANYBODY,
  BEGINS_WITH_TIME,
  IN_BRACKETS,
  mayBeName,
  SPAN,
  STAMP,
  usualTurns,
} from '../lines/turn'
import { kindOf } from '../names/name-shapes'
import { speakingNames } from '../speakers/speaking-names'
import { asTurn, type FoundTurn, speaksAlone } from './found-turns'

const form = (shape: string) => new RegExp(`^${shape}$`, 'su')
/** Ways to write a turn that nobody would take for one alone: a time, a name and words, or nothing. */
const SHAPES = [
  // `0:05 Ana`, `[0:05] - Ana`, `[0:05] Ana:`
  form(`(?<time>${AHEAD})(?<name>${ANYBODY})[:：]?`),
  // `[Ana] words`, `[0:05] [Ana] words`, `[Ana]`, `<Ana> words`
  form(
    `(?<time>${AHEAD}?)(?:[[【]|<(?!v[ .]|(?:[biu]|em|strong)>))(?<name>${ANYBODY})[\\]】>]\\s*[:：]?\\s*(?<words>.*)`,
  ),
  form(`(?<time>${AHEAD}?)\\((?<name>(?:[^()]|\\([^()]*\\)){1,80})\\)\\s*[:：]?\\s*(?<words>.*)`),
  // `Ana - 0:05`, `Ana | 0:05`, `Ana · 0:05`, `Ana / 0:05`
  form(`(?<name>${ANYBODY})(?:,|\\s*[-–—|·•/])\\s+(?<time>${STAMP})`),
  // `[Ana - 0:05]`, `[Ana, 0:05] words`
  form(
    `\\[(?<name>${ANYBODY})(?:,|\\s*[-–—|·•])?\\s+(?<time>${STAMP})\\]\\s*(?::\\s)?(?<words>.*)`,
  ),
  // `Ana 0:05 words`, `Ana 0:05: words`, `Ana – 0:05 – words`
  form(
    `(?<name>${ANYBODY})(?:\\s*[-–—])?\\s+(?<time>${SPAN})(?!\\s*[-–—~→]+>?\\s*\\d+:\\d)(?:\\s*(?::\\s|：)|\\s+[-–—]\\s|\\s)\\s*(?<words>.+)`,
  ),
  // `Ana: [0:05] words`
  form(`(?<name>${ANYBODY})[:：]\\s*(?<time>${IN_BRACKETS})\\s*(?<words>.+)`),
  // `- Ana: words`, `>> Ana: words`
  form(`(?:[-–—⁃•‣◦▪●*]|>{1,2})\\s+(?<name>${ANYBODY})(?::\\s|：)\\s*(?<words>.*)`),
]
/** What all of these shapes have. Most lines of most files have neither, and are left at once. */
const SIGN_OR_TIME = /^[[【(<>#*⁃•‣◦▪●–—-]|\d:\d\d/
/** Of all paragraphs: so many begin with a name, and never with a sound. */
const NEARLY_ALL = 0.85
/** Of the lines of a shape: where so many begin a turn for certain, the others do, too. */
const MOST = 0.75
/** Also behind a time. */
const BRACKET = new RegExp(`^${AHEAD}?[[(【]\\P{N}`, 'u')
/** `[laughs]`, `(lacht)`: names have a capital letter, or a number, as in `[dr. Novak]`. Georgian has none. */
const SOUND = /^[[(](?!\p{Script=Georgian}|\p{L}+\. \p{Lu})\p{Ll}[^\p{N}\])]*[\])]/u

/**
 * Lines as they are mostly written, `[0:05] Ana: words`, where a program puts the name behind the time or
 * in brackets. Few names begin most of the turns there: `[laughs] Yes` and `0:05 Okay` have none.
 */
export function withNamesFirst(
  written: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const lines = [...written]
  const filled = written.flatMap((line, index) => (line ? [index] : []))
  const timed = new Set(filled.filter((index) => BEGINS_WITH_TIME.test(written[index]!)))
  const next = new Map(filled.map((index, place) => [index, filled[place + 1]]))
  // In captions, whoever goes on has no such sign.
  const signed = filled.filter((index) => written[index]!.startsWith('>>')).length
  const paragraphs = signed || countParagraphs(written)
  let usual: Set<number> | null = null
  const marked = filled.filter((index) => SIGN_OR_TIME.test(written[index]!))
  for (const shape of SHAPES) {
    const all = marked.flatMap((index) => turnIn(written[index]!, index, shape) ?? [])
    // Nobody laughs in each paragraph.
    const areNames = all.length >= NEARLY_ALL * paragraphs
    // Where words stand beside the names, "[phone rings]" alone on its line is a sound, however often it does.
    const areBeside = all.filter(({ words }) => words).length >= MOST * all.length
    const beside = new Set(all.flatMap(({ name, words }) => (words ? [name] : [])))
    const isSound = ({ index, name, words }: FoundTurn) =>
      SOUND.test(written[index]!)
        ? !areNames || (areBeside && !words)
        : areBeside && !words && BRACKET.test(written[index]!) && !beside.has(name)
    // "[The end]" comes once, and nothing stands below.
    const isEnd = ({ index, name, words }: FoundTurn) =>
      !words && index === filled.at(-1) && all.filter((other) => other.name === name).length === 1
    const found = all.filter((turn) => !isSound(turn) && !isEnd(turn))
    if (found.length < 2) continue
    // Below a name stand words, and only there.
    const isSure = ({ index, time, words }: FoundTurn) =>
      words ? !BEGINS_WITH_TIME.test(words) : !time || !timed.has(next.get(index) ?? index)
    usual ??= usualTurns(written)
    const own = new Set(found.map(({ index }) => index))
    const others = [...usual].filter((index) => !own.has(index)).length
    // Below `[Ana - 0:05]` may stand several paragraphs. "[pause 0:05]" comes now and then.
    const times = timed.size || paragraphs / 3
    const most = Math.max(2 * others, found.some(({ time }) => time) ? times : paragraphs)
    const sure = found.filter(isSure)
    // An answer may begin with a time.
    const telling = sure.length >= MOST * found.length ? found : sure
    for (const { index, time, name, words } of speaking(found, telling, most, written)) {
      speakers.add(name)
      const at = time.replace(/^[^\d]+|[^\d]+$/g, '')
      lines[index] = words ? `${at && `[${at}] `}${name}: ${words}` : `${name}${at && ` (${at})`}:`
    }
  }
  const changed = new Set(filled.filter((index) => lines[index] !== written[index]))
  return changed.size === 0 ? written : withOthersSaid(lines, changed, speakers)
}

function turnIn(line: string, index: number, shape: RegExp): FoundTurn | null {
  const { time = '', name, words = '' } = shape.exec(line)?.groups ?? {}
  return name && mayBeName(name) ? { index, time, name, words } : null
}

/**
 * Those of the lines that begin somebody's turn. Who speaks is told by the `telling` ones; `most` is how many turns
 * there may be.
 */
function speaking(
  found: readonly FoundTurn[],
  telling: readonly FoundTurn[],
  most: number,
  lines: readonly string[],
): FoundTurn[] {
  const names = telling.map(({ name }) => name)
  const distinct = new Set(names)
  // `Speaker 1` and `Speaker 2` may speak once each.
  const areNumbered =
    distinct.size > 1 &&
    names.every((name) => /\p{N}/u.test(name)) &&
    new Set(names.map(kindOf)).size === 1
  const again = areNumbered ? distinct : takingTurns(names)
  const named = names.filter((name) => again.has(name)).length
  const areFew =
    speaksAlone(names, most) || areNumbered || (again.size > 1 && named * 2 >= names.length)
  // Answers may have several paragraphs.
  const areNames = areFew && named * 3 >= most
  if (!areNames) return []
  const turns = telling.map((turn) => {
    const signAt = lines[turn.index]!.indexOf(turn.name) + turn.name.length
    return { ...asTurn(turn), signAt }
  })
  const speakers = new Set([...again, ...speakingNames(turns, lines)])
  return found.filter(({ name }) => speakers.has(name))
}
