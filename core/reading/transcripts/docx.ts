import { type ParsedTranscript, TranscriptFormatError } from '../../sessions/model/transcript'
import { wordStyles } from '../word-styles'
import { wordXml } from '../word-xml'
import { asAside, withPlainAsides } from './around/asides'
import { withKnownHeaders, withTimesApart } from './columns/interview-tables'
import {
  hasStartTimes,
  nameIn,
  type TableLine,
  tableLines,
  transcriptColumns,
  transcriptOfLines,
} from './columns/table'
import { withTimesNamed } from './columns/time-columns'
import { withoutMarks } from './lines/marks'
import { takingTurns } from './lines/named-line'
import { isCommonName } from './names/common-names'
import { withNamesOnce } from './segments/names-once'
import { HAS_AGE } from './speakers/who-is-who'
import { parseTranscriptText } from './text'
import { readWord, type WordBlock } from './word-blocks'

/**
 * A Word transcript: tables with columns for it and the paragraphs beside them in which people speak, in
 * the document's order. Without such a table, all its paragraphs as lines.
 */
export function parseDocx(bytes: Uint8Array): ParsedTranscript {
  const xml = wordXml(bytes, (message) => new TranscriptFormatError(message))
  const { text, blocks: all, isNested } = readWord(xml, wordStyles(bytes))
  const written = all
    .map(withTimesApart)
    .map((block) => (typeof block === 'string' ? block : withTimesNamed(block)))
  const isTold = written.some((block) => typeof block !== 'string' && speakerColumn(block) >= 0)
  const isOutside = !isTold && takesTurnsOutside(written)
  const blocks = isTold || isOutside ? written : withKnownHeaders(written)
  const first = interviewTable(blocks)
  if (!first || namesPeopleInText(first))
    return parseTranscriptText(isOutside && !isNested ? withTablesAside(all) : text, 'docx')
  const hasSpeakers = speakerColumn(first) >= 0
  const isPart = (rows: string[][]) =>
    transcriptColumns(rows[0] ?? []) !== null && speakerColumn(rows) >= 0 === hasSpeakers
  const speakers = new Set(
    blocks.flatMap((block) =>
      typeof block !== 'string' && isPart(block)
        ? linesOf(block).flatMap(({ speaker }) => speaker ?? [])
        : [],
    ),
  )
  const begins = blocks.indexOf(first)
  const found = blocks.map((block, index) => {
    if (typeof block === 'string')
      return spokenLines(block, speakers, index > begins || !hasSpeakers)
    if (isPart(block)) return linesOf(block)
    return index > begins && goesOn(first[0]!, block, speakers)
      ? linesOf([first[0]!, ...block])
      : null
  })
  // A program's report counts in wider tables who spoke how much, and repeats what was said.
  const isReport = blocks.some((block, index) => !found[index] && isWide(block))
  const lines = found.flatMap(
    (own, index) => own ?? (isReport || isNested ? [] : factsIn(blocks[index]!)),
  )
  // Who leaves cells empty again and again means something by it. What reaches over the columns is nobody's.
  const own = lines.filter(({ isBetween }) => !isBetween)
  const named = new Map(withNamesOnce(own, 0).map((line, index) => [own[index], line]))
  return transcriptOfLines(
    lines.map((line) => named.get(line) ?? line),
    'docx',
  )
}

/** Where people take turns in paragraphs, nobody says what a table tells: "Guest | Ana Ruiz". */
const withTablesAside = (blocks: readonly WordBlock[]): string =>
  blocks
    .map((block) => {
      if (typeof block === 'string') return block
      const isSaid = takesTurnsIn(block.flat().join('\n'))
      return block.map((row) => `${isSaid ? row.join('\n') : asAside(row.join(' '))}\n`).join('')
    })
    .join('')

const speakerColumn = ([header = []]: string[][]) => transcriptColumns(header)?.speaker ?? -1

/**
 * The first table that says who speaks. One of times and texts may be an agenda: it counts where nobody
 * takes turns outside of it.
 */
function interviewTable(blocks: readonly WordBlock[]): string[][] | undefined {
  const tables = blocks.filter((block) => typeof block !== 'string')
  const found = tables.filter((rows) => rows.length > 1 && transcriptColumns(rows[0]!))
  const withSpeakers = found.find((rows) => speakerColumn(rows) >= 0)
  if (withSpeakers || !found[0]) return withSpeakers
  return takesTurnsOutside(blocks) ? undefined : found[0]
}

const takesTurnsOutside = (blocks: readonly WordBlock[]): boolean =>
  takesTurnsIn(blocks.filter((block) => typeof block === 'string').join('\n'))

/** Below "Time, Text" may stand `Ana: words`. */
const namesPeopleInText = ([header = [], ...rows]: string[][]): boolean => {
  const { text, speaker } = transcriptColumns(header)!
  return speaker < 0 && takesTurnsIn(rows.map((row) => row[text] ?? '').join('\n'))
}

function takesTurnsIn(text: string): boolean {
  const { segments } = parseTranscriptText(text, 'docx')
  return takingTurns(segments.map(({ speaker }) => speaker)).size > 0
}

/**
 * One interview may stand in several tables, such as one for each task. Those below the first may have
 * no header: they go on with it where somebody from above speaks, or a time stands in its column.
 */
function goesOn(header: string[], rows: string[][], speakers: ReadonlySet<string>): boolean {
  const alike = rows.filter((row) => row.length === header.length)
  return (
    alike.some((row) => speakers.has(nameIn(row[speakerColumn([header])] ?? ''))) ||
    hasStartTimes([header, ...alike])
  )
}

/** A cell that reaches over the text's column holds text: "Task 1: find a lamp". */
function linesOf([header = [], ...rows]: string[][]): TableLine[] {
  const columns = transcriptColumns(header)!
  return rows.flatMap((row) => {
    if (row.length > columns.text) return tableLines(columns, [row])
    const cells = row.slice(0, -1)
    cells[columns.text] = row.at(-1) ?? ''
    return tableLines(columns, [cells]).map((line) => ({ ...line, isBetween: line.start === null }))
  })
}

const isWide = (block: WordBlock): boolean =>
  typeof block !== 'string' && block.some(({ length }) => length > 2)

/** "Date: 3 May", "Task 2" and a table of who was there are nobody's words, and stay in their place. */
function factsIn(block: WordBlock): TableLine[] {
  const written = typeof block === 'string' ? block : block.flat().join('\n')
  const text = withPlainAsides(withoutMarks(written)).trim()
  return text ? [{ start: null, end: null, speaker: null, text: [text], isBetween: true }] : []
}

/**
 * People speak in paragraphs where speakers or times are found in them; null elsewhere. Above a table that
 * says who speaks stand facts such as "Date: 3 May" and "Interviewer: Ana Horvat": there it takes somebody
 * who speaks again, or below, and says more than a name.
 */
function spokenLines(
  text: string,
  speakers: ReadonlySet<string>,
  isSure: boolean,
): TableLine[] | null {
  const { timed, segments } = parseTranscriptText(text, 'docx', speakers)
  const names = segments.flatMap(({ speaker }) => speaker ?? [])
  const known = segments.filter(({ speaker }) => speakers.has(speaker ?? ''))
  const areFacts =
    known.length * 2 < names.length ||
    known.every(
      // "I: Interviewer, B: Bo" in one line
      ({ text: words }) => isCommonName(words.split(/[,،、]/, 1)[0]!) || HAS_AGE.test(words),
    )
  // "The interview ended at 15:15" has a time, too.
  const isOne = segments.length === 1 && known.length === 0
  const isSpoken = isSure
    ? !isOne && (timed || names.length > 0)
    : takingTurns(names).size > 0 || !areFacts
  if (!isSpoken) return null
  return segments.map(({ start, end, speaker, text: words }) => ({
    start: timed ? start : null,
    end: timed && end > start ? end : null,
    speaker,
    text: [words],
    isBetween: !timed,
  }))
}
