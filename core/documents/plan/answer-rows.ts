import {
  ANY_BOX,
  asks,
  hasBoxes,
  hasLabel,
  isLettered,
  scalePoint,
} from '../../reading/questionnaire-lines'

/** Questionnaires on paper have several answers in one line, or in a table. */

const BOXES = new RegExp(ANY_BOX, 'g')
const AT_EDGE = new RegExp(`^\\s*(?:[-*+]\\s+)?(?:${ANY_BOX})|(?:${ANY_BOX})\\s*$`)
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
function scaleLines(from: number, to: number, first: string, last: string): string[] | null {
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

function pointsInRow(line: string): string[] | null {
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
export const isRule = (row: string): boolean => /^[|\s:-]+$/.test(row) && row.includes('-')
export const pipeCells = (line: string): string[] =>
  line
    .split(/(?<!\\)\|/)
    .slice(1, -1)
    .map((cell) => cell.trim())

/** Many have "Part 1" in a row of its own, above the names of their columns. */
export function titledTable(rows: readonly string[]): { title: string; table: readonly string[] } {
  const [first = '', rule = '', names = '', ...others] = rows
  const [titles, columns] = [first, names].map((row) => pipeCells(row).filter((cell) => cell))
  const isTitled =
    isRule(rule) && titles!.length === 1 && columns!.length > 1 && !asksSomewhere(titles![0]!)
  return isTitled && others.length > 1
    ? { title: titles![0]!, table: [names, rule, ...others] }
    : { title: '', table: rows }
}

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
  if (asked && (answersBesideBoxes(choice!) || CHOICE.test(choice!))) return [asked, '', choice!]
  const [text, blank] = parted(line.search(BLANK)) as [string, string]
  const isField = asks(text) || (hasLabel(text) && /[:：]$/.test(text))
  return isField ? [text, '', blank] : [line]
}

const NUMBER = /^[^\p{L}\p{N}]*\p{L}?\d+\p{L}?[^\p{L}\p{N}]*$/u

/**
 * The lines of a table that has a question in each row, with its number before it and its answers behind it;
 * null for any other.
 */
export function questionsInTable(rows: readonly string[]): string[] | null {
  const cells = rows.filter((row) => !isRule(row)).map(pipeCells)
  const column = cells.map((row) => row.findIndex(asksSomewhere)).find((at) => at >= 0) ?? -1
  const asking = cells.filter((row) => asksSomewhere(row[column] ?? ''))
  const hasAnswers = asking.some((row) => answersInRow(row.at(-1)!))
  if (asking.length < (hasAnswers ? 1 : 2) || asking.length < (cells.length - 1) / 2) return null
  return cells.flatMap((row, at) => {
    const question = row[column]
    if (!question || (at === 0 && !asksSomewhere(question)))
      return [row.filter((cell) => cell).join(' '), '']
    const before = row.slice(0, column).filter((cell) => cell && !NUMBER.test(cell))
    const answers = row.slice(column + 1).filter((cell) => cell)
    // What stands in its column asks, too: "Tell us about your job."
    const label = hasLabel(question) ? '' : `Q${at + 1}. `
    return [...before, `${label}${question}`, '', ...answers, '']
  })
}

/**
 * The lines of a table of statements to rate, each with the answers that stand above them all; null for any other.
 */
export function statementsInTable(rows: readonly string[]): string[] | null {
  const [[corner = '', ...points] = [], ...statements] = rows
    .filter((row) => !isRule(row))
    .map(pipeCells)
  const marks = statements.map(([, ...cells]) => cells.join(' ').replace(BOXES, '').trim())
  const isGrid =
    points.length > 1 &&
    !/^\d/.test(corner) &&
    statements.length > 1 &&
    statements.every(([statement]) => /\p{L}/u.test(statement ?? '')) &&
    marks.every((each) => each === marks[0] && /^(?:[\do ]*)$/.test(each))
  const answers = points.every((point) => point)
    ? points
    : points.filter((point) => point).length === 2 && points[0] && points.at(-1)
      ? scaleLines(1, points.length, points[0], points.at(-1)!)
      : null
  if (!isGrid || !answers) return null
  return statements.flatMap(([statement], at) => [
    `Q${at + 1}. ${statement!.replace(/^\d+[.)]?\s+/, '')}`,
    '',
    ...answers.map((answer) => `- ${answer}`),
    '',
  ])
}

/** The answers in a small table among a question's notes, and the notes without it. */
export function answersInTable(
  notes: readonly string[],
): { answers: string[]; notes: string[] } | null {
  const start = notes.findIndex(isPipeRow)
  if (start < 0) return null
  const length = notes.slice(start).findIndex((line) => !isPipeRow(line))
  const end = length < 0 ? notes.length : start + length
  const rows = notes
    .slice(start, end)
    .filter((line) => !isRule(line))
    .map(pipeCells)
    .filter((cells) => cells.some((cell) => cell))
  const points = pointsOfStatements(rows)
  if (points) return { answers: points, notes: [...notes] }
  const answers = answersInCells(rows)
  return answers && { answers, notes: [...notes.slice(0, start), ...notes.slice(end)] }
}

/** Statements to rate have their answers above them, and stay below the question. */
function pointsOfStatements(rows: readonly string[][]): string[] | null {
  const [[corner = '', ...points] = [], ...statements] = rows
  const isRated = ([statement, ...marks]: readonly string[]) =>
    Boolean(statement?.replace(BOXES, '').trim()) &&
    marks.every(
      (mark) =>
        !mark
          .replace(BOXES, '')
          .replace(/^(?:\d+|o)$/, '')
          .trim(),
    )
  const isGrid =
    points.length > 1 &&
    points.every((point) => point) &&
    !/^\d/.test(corner) &&
    statements.length > 1 &&
    statements.every(isRated) &&
    // Else they are figures.
    statements.every(([, ...marks]) => marks.join(' ') === statements[0]!.slice(1).join(' '))
  return isGrid ? points : null
}

function answersInCells(rows: readonly string[][]): string[] | null {
  const lines = rows.map((cells) => cells.filter((cell) => cell).join(' '))
  if (lines.length === 1) return answersInRow(lines[0]!)
  if (
    lines.length > 1 &&
    lines.every((line) => AT_EDGE.test(line) && line.match(BOXES)?.length === 1)
  )
    return lines.map((line) => line.replace(BOXES, '').trim()).filter((line) => line)
  const codes = rows.map(([code = '', name = '', more]) =>
    name && !more ? Number(code || 'x') : NaN,
  )
  if (rows.length > 1 && codes.every((code, at) => code === codes[0]! + at))
    return rows.map((cells) => cells[1]!)
  if (rows.length !== 2) return null
  const [names, marks] = /^[\d\s]+$/.test(lines[0]!) ? [rows[1]!, rows[0]!] : [rows[0]!, rows[1]!]
  const labels = names.filter((name) => name)
  const isBoxes = marks.every((mark) => !mark.replace(BOXES, '').trim())
  if (isBoxes) return labels.length > 1 && labels.length >= marks.length - 1 ? labels : null
  const numbers = marks.filter((mark) => mark).map(Number)
  if (!isCounting(numbers)) return null
  if (labels.length === numbers.length)
    return numbers.map((number, at) => `${number} = ${labels[at]}`)
  return scaleLines(
    numbers[0]!,
    numbers.at(-1)!,
    labels[0] ?? '',
    labels.length > 1 ? labels.at(-1)! : '',
  )
}
