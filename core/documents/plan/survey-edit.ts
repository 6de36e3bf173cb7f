import { StudyError } from '../../records/model/errors'
import { followItems } from '../model/follow-items'
import { keepingLineEnds, setLineId, splitLines } from '../model/markdown-lines'
import type { QuestionType, Scale } from '../model/survey'
import {
  parseType,
  type SurveyOption,
  type SurveySection,
  surveySections,
  typeInWords,
  typePrefix,
} from './survey-format'

/** What is absent stays as it is. */
export interface SurveyEdit {
  options?: readonly string[]
  type?: QuestionType
  /** Without one, a scale question keeps the scale it has. */
  scale?: Scale | null
  /** Null clears it. */
  question?: string | null
}

/** The text with one section changed and every other character kept; `line` is its heading's, from 0. */
export const editSurvey = (markdown: string, line: number, edit: SurveyEdit): string =>
  keepingLineEnds(markdown, (text) => {
    let changed = text
    const { options, type, scale, question } = edit
    sectionAt(changed, line)
    if (options) changed = withOptions(changed, sectionAt(changed, line), options)
    if (type) changed = withType(changed, sectionAt(changed, line), type, scale)
    if (question === undefined) return changed
    return replaceLines(changed, line, 1, [setLineId(splitLines(changed)[line]!, question)])
  })

function sectionAt(markdown: string, line: number): SurveySection {
  const section = surveySections(markdown).find((each) => each.line === line)
  if (!section) throw new StudyError(`No question at line ${line + 1}.`)
  return section
}

const replaceLines = (markdown: string, at: number, count: number, by: string[]): string =>
  splitLines(markdown)
    .toSpliced(at, count, ...by)
    .join('\n')

const isBlank = (line: string | undefined): boolean => !line?.trim()

/** New lines below another, kept apart from what stands around them. */
function insertBelow(markdown: string, line: number, added: string[]): string {
  const isApart = isBlank(splitLines(markdown)[line + 1])
  return replaceLines(markdown, line + 1, 0, ['', ...added, ...(isApart ? [] : [''])])
}

const onOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** For each text the option that says the same, or that it is a correction of. */
function formerOptions(old: readonly SurveyOption[], texts: readonly string[]) {
  const before = old.map(({ text }) => onOneLine(text))
  const left = new Set(old.keys())
  const take = (at: number) => (left.delete(at) ? old[at] : undefined)
  // Two options may say the same: each keeps what stands below it.
  const same = texts.map((text) => take([...left].find((at) => before[at] === text) ?? -1))
  const places = followItems(before, texts)
  return same.map((option, index) => option ?? take(places.indexOf(index)))
}

/** An option's first line with other words; its marker and comments stay. */
function withWords(line: string, text: string): string {
  const [, mark, rest = ''] = /^( ?(?:[-*+]|\d+[.)])[ \t]+)(.*)$/s.exec(line) ?? []
  const comments = rest.match(/\s*<!--.*?(?:-->|$)/gs) ?? []
  return `${mark ?? '- '}${text}${comments.join('')}`
}

function withOptions(markdown: string, section: SurveySection, wanted: readonly string[]): string {
  const { options: old, isLoose, line, typeLine } = section
  const lines = splitLines(markdown)
  const first = old[0]
  const marker = first?.marker ?? '-'
  const isNumbered = /\d/.test(marker)
  const texts = wanted.map(onOneLine).filter(Boolean)
  const former = formerOptions(old, texts)
  const written = texts.flatMap((text, index) => {
    const mark = isNumbered ? `${index + 1}${marker.slice(-1)}` : marker
    const kept = former[index]
    const own = kept ? lines.slice(kept.start, kept.end) : [`${mark} ${text}`]
    if (kept && onOneLine(kept.text) !== text) own[0] = withWords(own[0]!, text)
    if (kept && isNumbered) own[0] = own[0]!.replace(/^( ?)\d+[.)]/, `$1${mark}`)
    return isLoose && index > 0 ? ['', ...own] : own
  })
  if (!first) return texts.length > 0 ? insertBelow(markdown, typeLine ?? line, written) : markdown
  const end = old.at(-1)!.end
  // An empty list leaves one empty line behind, not two.
  const isGap = texts.length === 0 && isBlank(lines[first.start - 1]) && isBlank(lines[end])
  return replaceLines(markdown, first.start, end - first.start + (isGap ? 1 : 0), written)
}

function withType(
  markdown: string,
  section: SurveySection,
  type: QuestionType,
  scale: Scale | null | undefined,
): string {
  const { line, typeLine } = section
  const text = typeInWords(type, scale ?? parseType(section.typeText ?? '').scale)
  if (typeLine === null) return insertBelow(markdown, line, [`Type: ${text}`])
  const old = splitLines(markdown)[typeLine]!
  const comment = /\s*<!--(?:(?!-->).)*-->\s*$/.exec(old)?.[0] ?? ''
  const prefix = typePrefix(old) ?? 'Type: '
  return replaceLines(markdown, typeLine, 1, [`${prefix}${text}${comment}`])
}
