import { takingTurns } from '../lines/named-line'
import { countParagraphs } from '../lines/paragraphs'
import { withOthersSaid } from '../lines/said-colons'
import {
  AHEAD,
  ANYBODY,
  BEGINS_WITH_TIME,
  mayBeName,
  turnOn,
  turnsOn,
  usualTurns,
} from '../lines/turn'
import { type FoundTurn, speaksAlone, turnsOfSpeakers } from './found-turns'

const DASH = String.raw`(?:\s*\.[-–—]|(?<=\p{Lu}{2})\.\s+[-–—]|\s+[-–—]|[-–—](?=\s)|—)\s*`
/** In Hebrew and Arabic, too, questions and answers have a letter each. */
const LETTERS = String.raw`(?:\p{Lu}{1,3}|[א-תسج])\d{0,2}`
const form = (shape: string) =>
  new RegExp(`^(?<time>${AHEAD}?)(?<name>${shape}(?<words>\\S.*)$`, 'su')
/** Ways to write a turn that many sentences look like. */
const SHAPES: {
  shape: RegExp
  /** What all lines of that shape have. Where few do, it needn't be looked for. */
  sign: RegExp
  /** Of all paragraphs, that begin so. */
  share: number
}[] = [
  // `P1 – Ana – words`
  {
    shape: form(`(?:\\p{L}*\\d+\\s*[-–—]\\s*)?${ANYBODY})${DASH}`),
    sign: /[-–—]/,
    share: 1 / 3,
  },
  // `Ana – words`, `Ana- words`, `Ana—words`, `Ana.- words`
  { shape: form(`${ANYBODY})${DASH}`), sign: /[-–—]/, share: 1 / 3 },
  // `Ana:words`, and not `Interviewer:in 2: words`, `Interviewer:in:words` or `Ana (Moderator:in):words`
  {
    shape: form(
      `${ANYBODY})(?<!\\([^()]*):(?!//|\\d\\d|[^\\s:]+(?: \\d+)?(?::| \\|)\\s|\\p{Ll}+(?: \\d+)?:\\S)`,
    ),
    sign: /:\S/,
    share: 1 / 3,
  },
  // `Ana> words`
  { shape: form(`${ANYBODY})>\\s+`), sign: />/, share: 1 / 3 },
  // `Ana | words`
  { shape: form(`${ANYBODY})\\s*\\|\\s+`), sign: /\|\s/, share: 1 / 3 },
  // The colons of Amharic
  { shape: form(`${ANYBODY})[፦፡]\\s*`), sign: /[፦፡]/, share: 1 / 3 },
  // `佐藤「words」`, in magazines
  {
    shape: new RegExp(`^(?<time>)(?<name>${ANYBODY})「(?<words>.+)」$`, 'su'),
    sign: /「/,
    share: 1 / 3,
  },
  // `Q. words`, `Q) words`, and not `K. Holm:words`
  { shape: form(`${LETTERS})[.)]\\s+(?!\\p{Lu}[^\\s:]+:\\S)`), sign: /[.)]\s/, share: 1 / 3 },
  // `Q words`: "I think so", too
  { shape: form(`${LETTERS})\\s+(?=\\p{L})`), sign: /\s/, share: 9 / 10 },
]

const MOST = 1 / 2
/** Some say the other's name first. */
const FEW = 1 / 4
/**
 * Lines as they are mostly written, `Ana: words`, where another sign stands behind the names, or none. There,
 * few names begin most paragraphs, and take turns.
 */
export function withColonsForSigns(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const filled = lines.flatMap((line, index) => (line ? [index] : []))
  const paragraphs = countParagraphs(lines)
  const usual = usualTurns(lines).size
  if (usual * 2 > filled.length) return lines
  const turns = SHAPES.map(({ shape, sign, share }) => {
    const mayBegin = withoutTitles(
      filled
        .filter((index) => sign.test(lines[index]!))
        .flatMap((index) => turnIn(lines[index]!, index, shape) ?? []),
    )
    if (mayBegin.filter((turn) => hasLongerName(turn, lines)).length * 2 > mayBegin.length)
      return []
    const names = mayBegin.map(({ name }) => name)
    // "I think … I know …" begins so, too.
    const isAlone = share < MOST && speaksAlone(names, paragraphs)
    const found = isAlone
      ? mayBegin
      : mayBegin.length > usual
        ? turnsOfSpeakers(mayBegin, lines)
        : []
    // "P1 – Maria" may stand alone above her words, and "Interviewer:in".
    const own = new Set(found.map(({ index }) => index))
    const beside = filled.filter((index, at) => own.has(index) && own.has(filled[at + 1] ?? -1))
    const areAbove = beside.length <= FEW * found.length
    const isName =
      areAbove && new Set(found.map(({ index }) => lines[index])).size * 2 <= found.length
    return found.length >= share * paragraphs && !isName ? found : []
  }).reduce((most, found) => (found.length > most.length ? found : most))
  if (turns.length <= usual) return lines
  for (const { name } of turns) speakers.add(name)
  const changed = withOthersSaid(lines, new Set(turns.map(({ index }) => index)), speakers)
  for (const { index, time, name, words } of turns) changed[index] = `${time}${name}: ${words}`
  return changed
}

/** "Interview 4 – Bikes" stands once, above them all, and so does "Interview – 12/03/2025". */
function withoutTitles(found: readonly FoundTurn[]): readonly FoundTurn[] {
  const again = takingTurns(found.map(({ name }) => name))
  const [first, second] = found
  const isTitle = first && second && !again.has(first.name) && again.has(second.name)
  const isDated = !/\p{L}/u.test(first?.words ?? '')
  return isTitle && (again.size === 1 || isDated) ? found.slice(1) : found
}

/** `H. Novak 0:05` above her words, `H. Novak: words`: nobody is called `H`. */
const hasLongerName = ({ index, words }: FoundTurn, lines: readonly string[]): boolean =>
  turnsOn(lines)[index] !== null && !BEGINS_WITH_TIME.test(words)

function turnIn(line: string, index: number, shape: RegExp): FoundTurn | null {
  const { time = '', name, words = '' } = shape.exec(line)?.groups ?? {}
  const usual = turnOn(line, index)
  // `J. Hoffmann (0:05):` stands above what he says, and nobody is called `J`.
  const isAbove = usual?.isTimed && !usual.hasWords && usual.signAt >= 0
  const isTurn = name && mayBeName(name) && usual?.name !== name && !isAbove
  return isTurn ? { index, time, name, words } : null
}
