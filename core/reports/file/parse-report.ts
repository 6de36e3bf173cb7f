import { frontMap, splitSummary } from '../../records/files/front-matter'
import { parseMarkdown } from '../../records/model/markdown-blocks'
import { metaOf, type ReportMeta } from '../model/report-meta'
import {
  actionStart,
  blockImage,
  citableBlock,
  isEmptyBullet,
  isFence,
  isSeparator,
  quotedLine,
} from './line-forms'

export type ParsedPart =
  | { kind: 'text'; markdown: string }
  | { kind: 'action'; markdown: string }
  | { kind: 'image'; caption: string; src: string; line: number }
  | CitePart
  /** Research questions as a list. */
  | { kind: 'questions'; ids: string[]; line: number }

export interface CitePart {
  kind: 'cite'
  id: string
  line: number
  /** Of a quote, from the `>` lines below it. */
  translation?: string
}

export interface ParsedSection {
  /** Its first line with text, from 1. */
  line: number
  parts: ParsedPart[]
}

export interface ParsedReport {
  meta: ReportMeta
  sections: ParsedSection[]
}

export interface Line {
  text: string
  /** In the file, from 1. */
  line: number
}

export const reportMeta = (text: string): ReportMeta => metaOf(frontMap(splitSummary(text).front))

const CODE_OR_COMMENT = /^\s{0,3}(?:```|~~~)[\s\S]*?^\s{0,3}(?:```|~~~)|`[^`\n]*`|<!--[\s\S]*?-->/gm

/** Comments are for those who write the report; only their line breaks stay. */
const withoutComments = (body: string): string =>
  body.includes('<!--')
    ? body.replace(CODE_OR_COMMENT, (found) =>
        found.startsWith('<!--') ? found.replace(/[^\n]+/g, '') : found,
      )
    : body

/** The lines below the front matter as its readers may see them, without what ends them. */
export function bodyLines(text: string): Line[] {
  const { body, line } = splitSummary(text)
  return withoutComments(body)
    .split('\n')
    .map((each, index) => ({
      text: each.endsWith('\r') ? each.slice(0, -1) : each,
      line: line + index,
    }))
}

/** Never fails: what has no special form is Markdown. */
export function parseReport(text: string): ParsedReport {
  const sections: ParsedSection[] = []
  let open: Line[] = []
  let fenced = false
  const close = () => {
    const first = open.find((line) => line.text.trim())
    if (first) sections.push({ line: first.line, parts: partsOf(open) })
    open = []
  }
  for (const line of bodyLines(text)) {
    if (isFence(line.text)) fenced = !fenced
    if (!fenced && isSeparator(line.text)) close()
    else open.push(line)
  }
  close()
  return { meta: reportMeta(text), sections }
}

export const reportParser = { name: 'report', parse: parseReport }

/** "What to do:" may stand alone above a paragraph or a list, with empty lines between them. */
const saysWhatToDo = (line: string): boolean =>
  actionStart(line) === null &&
  parseMarkdown(line).every(({ kind }) => kind === 'paragraph' || kind === 'item')

export function partsOf(lines: readonly Line[]): ParsedPart[] {
  const parts: ParsedPart[] = []
  let texts: string[] = []
  let action: { written: string; lines: string[] } | null = null
  /** A Note's citation that the next `>` lines translate. */
  let quote: CitePart | null = null
  let fenced = false

  /** Where nothing was said to do, its line is text as any other. */
  const endAction = () => {
    const markdown = action?.lines.join('\n').trim()
    if (markdown) parts.push({ kind: 'action', markdown })
    else if (action) texts.push(action.written, ...action.lines.slice(1))
    action = null
  }

  const flush = () => {
    endAction()
    const markdown = texts.join('\n').trim()
    if (markdown) parts.push({ kind: 'text', markdown })
    texts = []
  }

  /** Gives the citation that a translation may follow. */
  const cite = (ids: readonly string[], line: number): CitePart | null => {
    flush()
    const last = parts.at(-1)
    const opensChapter = ids.length === 1 && !last
    if (opensChapter || !ids.every((id) => id.startsWith('rq-'))) {
      const cited = ids.map((id): CitePart => ({ kind: 'cite', id, line }))
      parts.push(...cited)
      return cited.length === 1 && ids[0]!.startsWith('note-') ? cited[0]! : null
    }
    if (last?.kind === 'questions') last.ids.push(...ids)
    else parts.push({ kind: 'questions', ids: [...ids], line })
    return null
  }

  for (const { text, line } of lines) {
    if (isFence(text)) fenced = !fenced
    const isBlank = !text.trim()
    const translation: string | null = fenced || !quote ? null : quotedLine(text)
    if (quote && translation !== null) {
      if (translation)
        quote.translation = [quote.translation, translation].filter(Boolean).join(' ')
      continue
    }
    if (quote && (!isBlank || quote.translation !== undefined)) quote = null
    const ids = fenced ? null : citableBlock(text)
    const image = fenced ? null : blockImage(text)
    if (action) {
      const isSaid = action.lines.some((said) => said.trim())
      if (!fenced && !ids && !image && (isSaid ? !isBlank : isBlank || saysWhatToDo(text))) {
        if (!isEmptyBullet(text)) action.lines.push(text)
        continue
      }
      endAction()
    }
    const todo = fenced ? null : actionStart(text)
    if (image) {
      flush()
      parts.push({ kind: 'image', ...image, line })
    } else if (todo !== null) {
      flush()
      action = { written: text, lines: [todo] }
    } else if (ids) quote = cite(ids, line)
    else if (fenced || !isEmptyBullet(text)) texts.push(text)
  }
  flush()
  return parts
}
