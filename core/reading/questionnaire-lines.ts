import { headingOf } from '../documents/model/markdown-lines'
import { ENDS_UNMARKED } from './unmarked-questions'

/** How questionnaires that were written for people look, line by line. */

/** The last are letters of fonts that have signs only. */
const BOX = '[☐☒☑□○◯❏▢◻❑❐⬜⚪\ue000-\uf8ff]'
/** Converted documents have backslashes before brackets and underscores. */
const DRAWN_BOX = String.raw`\\?\[[xX ]?\\?\]|\( ?\)`
/** `a)`, and the same in alphabets that have no capitals or other letters. */
const LETTER = String.raw`(?:[a-z][.)]|[α-ωа-я]\)|[א-ט][.)]|(?:الف|[أاآبپتثجچده])[.)-])`
export const ANY_BOX = `${BOX}|${DRAWN_BOX}`
const BOXES = new RegExp(ANY_BOX, 'g')
const BOXED = new RegExp(`^\\s*(?:[-*+]\\s+)?(?:${DRAWN_BOX})`)
const LETTERED = new RegExp(`^\\s*${LETTER}\\s`, 'iu')
const LIST_LINE = new RegExp(
  `^\\s*(?:(?:[-*+•◦▪●○■□☐◯❏]|\\d+[.)]|${LETTER}|${DRAWN_BOX})\\s+|[①-⑳・]\\s*|(?:[\\d０-９]+|[a-z])(?:．|、(?!\\d))\\s*)(?:(?:${DRAWN_BOX}|${BOX})\\s+)?(\\S.*)$`,
  'iu',
)
const BOX_LINE = new RegExp(`^\\s*${BOX}\\s*(\\S.*)$`)
/** As in `Q1 Why?`; where only a sign behind the number makes it a label; and in other languages. */
const QUESTION = 'q|question|frage'
const QUESTION_ABROAD =
  'câu(?: hỏi)?|pertanyaan|pitanje|vprašanje|въпрос|pregunta|pergunta|questão|domanda|vraag|fråga|spørgsmål|spørsmål|kysymys|pytanie|otázka|kérdés|întrebarea|soru|вопрос|питання|ερώτηση|(?:ال)?سؤال|سوال|שאלה|प्रश्न|প্রশ্ন|ข้อ(?:ที่)?|คำถาม(?:ที่)?|swali|հարց|質問|設問|問|问题|問題|질문|문항?'
const WORDED = String.raw`(?:(?:${QUESTION})\s*\d+[a-z]?\s*[.:)]?\s+(?:[-–—]\s+)?|(?:問|质问|質問|設問|问|문항?|질문)\s*\d+\s+|(?:${QUESTION}|${QUESTION_ABROAD})\s*\d+[a-z]?\s*(?:[.:)]\s+|[：．、]\s*))`
/** `F1:` and `A2.`, too. */
const LABEL = new RegExp(
  `^(?:${WORDED}|\\p{L}\\d+[a-z]?[.:)]\\s+|\\p{Nd}+[a-z]?(?:[.)/]\\s+|[．、]\\s*|-\\s+(?=\\D)))`,
  'iu',
)
/** Above its question, "Question 3 (optional)" asks nothing. */
const WORDED_LABEL = new RegExp(`^${WORDED}(?!\\([^)]*\\)$)\\S`, 'iu')
/** A question mark of any language (the Greek one is a semicolon), and behind it at most a remark in brackets. */
const QUESTION_END =
  /(?:[?？؟]|(?<=\p{Script=Greek}["”»)]?)[;\u037e])\s*(?:(?:\([^)]*\)|（[^）]*）|\\?\[[^\]]*\])\s*)?$/u
/** Japanese and Korean forms ask so more often than with a question mark. */
const REQUEST =
  /(?:(?:教えて|(?:お)?聞かせ|お答え)(?:ください|下さい|いただけますか)|(?:적어|써|알려|말씀해|들려|기재해|작성해) ?(?:주세요|주십시오|주시기 바랍니다))[。.]?$/u
/** Behind a question: `（複数回答可）` */
const REMARK = /\s*[(（][^()（）]*[)）]\s*$/
/** How far from the end it is looked for. */
const LONGEST_END = 1000
const ANSWER_LINE = /^\s*(?:(?:\\?_){3,}|[.…]{5,}|…{2,}\.?|[（(][ \u3000]{4,}[)）])\s*$/

/** "Question 3" on a line of its own, above what it asks. */
const LABEL_ABOVE = new RegExp(
  `^(?:#+ +|\\*\\*)?((?:${QUESTION}|${QUESTION_ABROAD}) *\\d+)[.:)]?(?:\\*\\*)?[ \\t]*\\n+(?=[\\p{L}¿¡"„«])`,
  'gimu',
)

/** `４．`, as wide as a letter */
const WIDE_NUMBER = /^([ \t]*)([０-９]{1,2})．[ \t\u3000]*(?=\D)/gm

/** `1.- ¿Por qué?` */
const SPANISH_NUMBER = /^([ \t]*\d+)\.[-–][ \t]*(?=\S)/gm

/** What stands in a form on the web where people type their answer, once its page is copied. */
const TO_TYPE_IN =
  /^[ \t]*(?:(?:enter )?your answer|(?:ihre|meine|deine) antwort(?: eingeben)?|(?:entrez |saisissez )?votre réponse|(?:escriba |escribe )?(?:su|tu) respuesta|(?:inserisci )?la (?:tua|sua) risposta|(?:insira )?(?:a )?sua resposta|(?:voer )?(?:je|jouw|uw) antwoord(?: in)?|(?:ange )?ditt svar|dit svar|(?:wprowadź )?(?:twoja )?odpowiedź|мой ответ|回答を入力(?:してください)?|内容を入力|내 답변)[ \t]*$/gim

/** `R: ____`, `Answer: ____` */
const NAMED_LINE =
  /^[ \t]*(?:[AR]|answer|antwort|réponse|resp(?:\.|osta|uesta)|risposta|antwoord|svar|odpowiedź|odpověď|ответ) ?[:.][ \t]*(?=(?:\\?_){3}|\.{5})/gim

/** Of the questionnaire that a survey platform writes */
const BLOCK = /^(?:\*\*)?(?:Start of Block: (.*?)|End of Block: .*|Page Break)(?:\*\*)?[ \t]*$/gm

/** Circles to tick that were typed as letters: `O yes   O no`. */
const ROW_OF_LETTERS = /^[ \t]*[Oo] \S.*(?:[ \t]{2}|\t)[Oo] \S.*$/gm

/** The same below the names of their columns: `Price   o   o   o`. */
const CIRCLES_IN_ROW = /(?<![ \t])(?:[ \t]+[Oo](?!\S)){3,}[ \t]*$/gm

/** In a table's cells: `| Price | O | O |` */
const CIRCLES_IN_CELLS = /^\|.*\|(?:[ \t]*O[ \t]*\|){2,}[ \t]*$/gm

/** The round bullet of a Word file, as it stands in a text that was copied out of it. */
const ROUND_BULLETS = /(?:^[ \t]*o[ \t]+\S.*(?:\n+|$)){2,}/gm

/** `O yes` below each other. `O` is a word in Portuguese, Polish and Turkish, and then stands above other lines, too. */
const LARGE_CIRCLES = /(?:^[ \t]*O[ \t]+\S.*(?<!\?[ \t]{0,9})(?:\n+|$)){2,30}(?!(?:O|Os|As?) )/gm
const withLargeCircles = (text: string): string => {
  const isWord = /^[ \t]*O /m.test(text.replace(LARGE_CIRCLES, ''))
  return isWord || (text.match(LARGE_CIRCLES)?.length ?? 0) < 2
    ? text
    : text.replace(LARGE_CIRCLES, (answers) => answers.replace(/^([ \t]*)O/gm, '$1○'))
}

/** Drawn with lines: `|_| yes |_| no`, and `|__|__|` for two digits; but not in a table's row, `|Name|____|`. */
const DRAWN_WITH_LINES = /\|(?=\\?_)(?<!^\|[^_\n].*)(?:(?:\\?_)+\|)+/gm

/** Points of a table that was copied into a plain text: `Price ① ② ③`. */
const CIRCLED_IN_ROW = /(?:\t[①-⑨]){3,}[ \t]*$/gm

/** "(Select all that / apply)" */
const PARTED_REMARK = /(\([^()\n]{3,200})\n[ \t]*([^()\n]{3,200}\))/g

/** A scale copied from a form on the web: its ends and each number on a line of its own. */
const UPRIGHT_SCALE =
  /^([^\n\d?？؟|#][^\n?？؟|]{0,60})\n+((?:\d{1,2}\n+){3,11})([^\n\d?？؟|#][^\n?？؟|]{0,60})$/gm

/** Of a Word file that numbers its headings, some programs make lists: `1.  ## Method`. */
const LISTED_HEADING = /^[ \t]*\d+\.[ \t]+(?=#{1,6}[ \t]+\S)/gm
export const withPlainHeadings = (text: string): string => text.replace(LISTED_HEADING, '')

/**
 * A text with one line end and one kind of mark before its answers. Programs also write quotes for what is
 * indented, and backslashes behind numbers that make no list.
 */
export const withUsualMarks = (text: string): string =>
  withLargeCircles(withPlainHeadings(text).replace(/\r?\n(?:> ?)*/g, '\n'))
    .replace(DRAWN_WITH_LINES, (drawn) => (drawn.split('|').length > 3 ? '____' : '☐'))
    .replace(CIRCLED_IN_ROW, (row) => row.replace(/[①-⑨]/g, '○'))
    // As wide as a letter, in Japanese and Chinese.
    .replace(/＿{2,}/g, '____')
    // Between two lists.
    .replace(/^<!-- -->\n+/gm, '')
    .replace(PARTED_REMARK, '$1 $2')
    .replace(UPRIGHT_SCALE, (_, first, points, last) =>
      [first, ...points.trim().split(/\n+/), last].join(' '),
    )
    .replace(/^([ \t]*(?:\d+|\p{L}))\\(?=[.)])|\\(?=[~'"$@^])/gmu, '$1')
    .replace(LABEL_ABOVE, '$1: ')
    .replace(SPANISH_NUMBER, '$1. ')
    .replace(WIDE_NUMBER, (_, before, number) => `${before}${number.normalize('NFKC')}. `)
    .replace(TO_TYPE_IN, '____')
    .replace(NAMED_LINE, '')
    .replace(BLOCK, (_, title = '') => (title && !/^default/i.test(title) ? `\n## ${title}\n` : ''))
    .replace(ROW_OF_LETTERS, (row) => row.replace(/(^|[ \t]{2}|\t)[Oo](?= \S)/g, '$1○'))
    .replace(CIRCLES_IN_ROW, (row) => row.replace(/[Oo]/g, '○'))
    .replace(CIRCLES_IN_CELLS, (row) => row.replace(/(?<=\|[ \t]*)O(?=[ \t]*\|)/g, '○'))
    .replace(ROUND_BULLETS, (list) => list.replace(/^([ \t]*)o(?=[ \t])/gm, '$1-'))

export const listText = (line: string): string | null =>
  LIST_LINE.exec(line)?.[1]?.trimEnd() ?? null

/** Whether a line begins with a letter that counts it, as answers do. */
export const isLettered = (line: string): boolean => LETTERED.test(line)

export const boxText = (line: string): string | null => BOX_LINE.exec(line)?.[1]?.trimEnd() ?? null

/** Whether a line begins with a box that is drawn with brackets. */
export const isBoxed = (line: string): boolean => BOXED.test(line)

/** Of a table that was copied into a plain text. */
export const isTabbedRow = (line: string): boolean => /\S\t+\S[^\t]*\t+\S/.test(line)

/** `☐ Yes ☐ No` */
export const hasBoxes = (line: string): boolean => (line.match(BOXES)?.length ?? 0) > 1

export const isAnswerLine = (line: string): boolean => ANSWER_LINE.test(line)

/** Without the marks of emphasis, also around a remark: `**Why?** _(open)_`. */
export const withoutEmphasis = (text: string): string =>
  text
    .replace(/\*\*|(?<!_)__(?!_)|(?<!_)_{3,}(?=\s*$)/g, '')
    .replace(/(?<=\s)([*_])(\([^()]*\))\1/g, '$2')
    .trim()
    .replace(/^\\?[*_]|\\?[*_]$/g, '')
    .trim()

export const hasLabel = (text: string): boolean => LABEL.test(withoutEmphasis(text))

export const withoutLabel = (text: string): string =>
  withoutEmphasis(text)
    .replace(LABEL, '')
    .replace(/^\d{1,2} - (?=[\p{L}¿])/u, '')

/** Some forms have it behind the answer. */
export const withoutBox = (text: string): string =>
  text.replace(new RegExp(`^${BOX}\\s*|\\s+${BOX}$`), '')

/** Whether a question ends here. */
export function endsAsking(text: string): boolean {
  const end = withoutEmphasis(text).slice(-LONGEST_END)
  const words = end.replace(REMARK, '')
  return QUESTION_END.test(end) || REQUEST.test(words) || ENDS_UNMARKED.test(words)
}

/** Whether a text asks something, as far as its form tells. */
export const asks = (text: string): boolean =>
  endsAsking(text) || WORDED_LABEL.test(withoutEmphasis(text))

/** What a line says once its heading or list marks are gone. */
export const textOfLine = (line: string): string =>
  headingOf(line)?.text ?? listText(line) ?? line.trim()

/** `Friends: 51 %`: how many chose an answer. */
const COUNTED = /\p{L}.*(?:[:：]\s*\d+(?:[.,]\d+)?|\d\s*%)[\s%)]*$/u

const LONGEST_COUNT = 60

export const isCounted = (answer: string): boolean => COUNTED.test(answer.slice(-LONGEST_COUNT))

const isTicked = (line = ''): boolean => boxText(line) !== null || isBoxed(line)

/** At least three questions, and four answers to choose from. */
export function looksLikeQuestionnaire(text: string): boolean {
  let questions = 0
  let options = 0
  const lines = withUsualMarks(text)
    .split('\n')
    .filter((line) => line.trim())
  for (const [at, line] of lines.entries()) {
    // "You have lunch here:" above its boxes, or before them.
    const next = lines[at + 1] ?? ''
    const areBelow = isTicked(next) && (hasBoxes(next) || isTicked(lines[at + 2]))
    const isAnswered = !isTicked(line) && (areBelow || hasBoxes(line))
    const isNumbered = hasLabel(line) && (/[?？؟]/.test(line) || isAnswerLine(next))
    if (asks(textOfLine(line)) || isAnswered || isNumbered) {
      questions++
      if (hasBoxes(line)) options += line.match(BOXES)!.length
    } else if ((listText(line) !== null || boxText(line) !== null) && !isCounted(line))
      options += Math.max(1, line.match(BOXES)?.length ?? 0)
  }
  return questions >= 3 && options >= 4
}

export interface ScalePoint {
  number: number
  label: string
  /** The label follows the number after blanks alone, as in `1 Admin`. */
  isLoose: boolean
}

const POINT = /^(-?\d+)(?:\s*[=:–—-]\s*([^\s\d].*)|\s*\(([^\d)][^)]*)\)|\s+([^\s\d=:–—-].*))?$/s

/** `1`, `1 = Hard`, `1 (Hard)` or `1 Hard`. */
export function scalePoint(text: string): ScalePoint | null {
  const [whole, number, marked, bracketed, loose] = POINT.exec(withoutEmphasis(text)) ?? []
  if (whole === undefined) return null
  const label = (marked ?? bracketed ?? loose ?? '').trim()
  return { number: Number(number), label, isLoose: loose !== undefined }
}
