import {
  ANY_BOX,
  asks,
  hasBoxes,
  hasLabel,
  isLettered,
  scalePoint,
} from '../../reading/questionnaire-lines'

/** Questionnaires on paper have several answers in one line. */

export const BOXES = new RegExp(ANY_BOX, 'g')
export const AT_EDGE = new RegExp(`^\\s*(?:[-*+]\\s+)?(?:${ANY_BOX})|(?:${ANY_BOX})\\s*$`)
/** "Which do you use? Select all that apply." */
const ASKED_BEFORE_END = /[?？؟]["”»)]?\s*[^?？؟]{1,80}$/
export const asksSomewhere = (text: string): boolean => asks(text) || ASKED_BEFORE_END.test(text)

/** Of a row, in letters; what is longer is a text. */
export const LONGEST_ROW = 400
const FULL_ROW = 70
const LONGEST_LABEL = 60
const HIGHEST_POINT = 100

const POINTS = /^(\D*)((?:\d+[\s/·–—-]+){2,}\d+)(\D*)$/
/** Before the next of several points with their names. */
const BETWEEN_POINTS = /[\s,;.…、，،؛–—-]+(?=\d+\s*(?:[=:]|\())/
const AROUND_LABEL = /^[\s:=,;،؛()|/·–—-]+|[\s:=,;،؛()|/·–—-]+$/g

/** Signs as wide as a letter, which Japanese and Chinese have beside numbers. */
const narrow = (text: string): string =>
  text
    .replace(/[（）０-９：＝]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replace(/[①-⑨]/g, (sign) => ` ${sign.charCodeAt(0) - 0x245f} `)

export const isCounting = (numbers: readonly number[]): boolean =>
  numbers.length > 2 &&
  numbers.every((each, at) => at === 0 || Math.abs(each - numbers[at - 1]!) === 1)

/** The points of a scale as if each had a line of its own. */
export function scaleLines(from: number, to: number, first: string, last: string): string[] | null {
  const [min, max] = [Math.min(from, to), Math.max(from, to)]
  if (max - min < 2 || max > HIGHEST_POINT) return null
  const names = new Map([
    [from, first.replace(AROUND_LABEL, '')],
    [to, last.replace(AROUND_LABEL, '')],
  ])
  if ([...names.values()].some((name) => name.length > LONGEST_LABEL)) return null
  return Array.from({ length: max - min + 1 }, (_, at) => {
    const name = names.get(min + at)
    return name ? `${min + at} = ${name}` : String(min + at)
  })
}

/** The answers in a line such as `☐ Yes ☐ No`, `hard 1 2 3 4 5 easy` or `1 = hard, 5 = easy`; null for any other. */
export function answersInRow(line: string): string[] | null {
  if (line.length > LONGEST_ROW || isPipeRow(line)) return null
  return (
    answersBesideBoxes(line) ??
    answersWithLetters(line) ??
    answersWithNumbers(line) ??
    pointsInRow(narrow(line)) ??
    // `hard ☐ 1 ☐ 2 ☐ 3 easy`
    (hasBoxes(line) ? pointsInRow(line.replace(BOXES, ' ').trim()) : null)
  )
}

/** `A、男 B、女` or `① 남성 ② 여성`: the letters count on. */
function answersWithLetters(line: string): string[] | null {
  const [first, ...parts] = line.trim().split(/(?:^|\s+)([A-H](?=[.)、．])|[①-⑨])[.)、．]?\s*/)
  const letters = parts.filter((_, at) => at % 2 === 0).join('')
  const answers = parts.filter((_, at) => at % 2 === 1)
  const isCounted = ['ABCDEFGH', '①②③④⑤⑥⑦⑧⑨'].some((all) => all.startsWith(letters))
  return !first && letters.length > 1 && isCounted && answers.every((each) => each) ? answers : null
}

/** `1. はい　2. いいえ`: wide blanks part them, as sentences may have numbers, too. */
function answersWithNumbers(line: string): string[] | null {
  const parts = narrow(line)
    .trim()
    .split(/(?:\u3000|\t|[ \u00a0]{2})\s*(?=\d+[.)])/)
  const answers = parts.map((part) => /^(\d+)[.)]\s*(\S.*)$/.exec(part))
  const areCounted = answers.every((answer, at) => Number(answer?.[1]) === at + 1)
  return parts.length > 1 && areCounted ? answers.map((answer) => answer![2]!) : null
}

function answersBesideBoxes(line: string): string[] | null {
  const boxes = line.match(BOXES)?.length ?? 0
  if (boxes < 2) return null
  const texts = line
    .replace(/^\s*[-*+]\s+/, '')
    .split(BOXES)
    .map((text) => text.trim())
  const inner = texts.slice(1, -1)
  if (boxes > 2 && inner.every((text) => !text))
    return scaleLines(1, boxes, texts[0]!, texts.at(-1)!)
  const answers = texts.filter((text) => text)
  return AT_EDGE.test(line) && answers.length === boxes ? answers : null
}

/** `1 (hard)  2  3  4  5 (easy)` */
const ENDS_NAMED = /^\s*(\d+) ?\(([^()]+)\)((?:\s+\d+)+) ?\(([^()]+)\)\s*$/

function pointsInRow(line: string): string[] | null {
  const [, lowest, low = '', between = '', high = ''] = ENDS_NAMED.exec(line) ?? []
  const numbers = [lowest, ...between.trim().split(/\s+/)].map(Number)
  if (lowest && isCounting(numbers)) return scaleLines(numbers[0]!, numbers.at(-1)!, low, high)
  const [, before, row, after] = POINTS.exec(line) ?? []
  if (row) {
    const numbers = row.match(/\d+/g)!.map(Number)
    // No point of a scale is "5 or more".
    if (after!.startsWith('+') && isCounting(numbers)) return line.trim().split(/\s+/)
    return isCounting(numbers) ? scaleLines(numbers[0]!, numbers.at(-1)!, before!, after!) : null
  }
  const named = line
    .trim()
    .replace(/^\((.*)\)$/, '$1')
    .split(BETWEEN_POINTS)
  const points = named.flatMap((point) => scalePoint(point) ?? [])
  const [first, last] = [points[0], points.at(-1)]
  if (points.length < 2 || points.length < named.length || !first || !last) return null
  if (points.some(({ label, isLoose }) => !label || isLoose)) return null
  if (isCounting(points.map(({ number }) => number))) return named
  return points.length === 2 ? scaleLines(first.number, last.number, first.label, last.label) : null
}

export const isPipeRow = (line: string): boolean => line.startsWith('|')

/** In letters: Chinese and Japanese ones are twice as wide. */
const widthOf = (line: string): number =>
  line.length + (line.match(/[\u3040-\u9fff]/g)?.length ?? 0)

/** Whether answers beside their boxes go on below, in letters of a line that is full. */
export const goesOnWithBoxes = (line: string): boolean =>
  hasBoxes(line) &&
  (widthOf(line) > FULL_ROW || new RegExp(`(?:${ANY_BOX})\\s*$`).test(line)) &&
  line.length < LONGEST_ROW

/** `Yes / No` */
export const CHOICE = /^\s*\p{L}[^/.?]{0,24}(?: \/ [^/.?]{1,25}){1,4}$/u

/** `Yes     No` behind a question */
const APART = /^\p{L}[^?]{0,24}?(?:(?: {3,}|\t+)\p{L}[^?]{0,24}?){1,4}$/u

/** To write on. */
const BLANK = /(?:\\?_){3,}|\.{5,}|…{2,}/
/** `It was easy.   1  2  3  4  5` */
const RATED = /^(.*\p{L}{2}[.。])\s{2,}(\d+(?:\s+\d+){2,})$/u
/** `年龄：A. 男  B. 女` */
const LETTERED_FIRST = /^(.*[:：?？])\s*(A[.)、．].*)$/
const ASKED_FIRST = /^(.*[?？؟]) *(\S.*)$/

/** `Member? ☐ Yes ☐ No` or `1. Age: ____` as a question and its answers; any other line as it is. */
export function withAnswersBelow(line: string): string[] {
  if (line.length > LONGEST_ROW || isPipeRow(line)) return [line]
  const parted = (at: number) => [line.slice(0, Math.max(0, at)).trim(), line.slice(at).trim()]
  const [question, answers] = parted(line.search(ANY_BOX)) as [string, string]
  const isAsked = asks(question) || /[:：.。]$/.test(question) || isLettered(question)
  if (isAsked && answersInRow(answers)) return [question, '', answers]
  const [, statement, row] = RATED.exec(line) ?? []
  if (statement) return [statement, '', row!]
  const [, lettered, letters] = LETTERED_FIRST.exec(line) ?? []
  if (lettered && answersWithLetters(letters!)) return [lettered, '', letters!]
  const [, asked, choice] = ASKED_FIRST.exec(line) ?? []
  const isChoice = (text: string) =>
    CHOICE.test(text) || (/^\d[\d\s/]+$/.test(text) && pointsInRow(text))
  if (asked && (answersBesideBoxes(choice!) || isChoice(choice!))) return [asked, '', choice!]
  if (asked && APART.test(choice!))
    return [asked, '', ...choice!.split(/ {3,}|\t+/).map((answer) => `- ${answer}`)]
  const [text, blank] = parted(line.search(BLANK)) as [string, string]
  const isField = asks(text) || (hasLabel(text) && /[:：]$/.test(text))
  return isField ? [text, '', blank] : [line]
}
