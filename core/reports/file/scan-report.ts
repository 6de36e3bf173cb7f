import { TOKEN } from '../../records/model/bracket-tokens'
import {
  blockCitation,
  blockImage,
  citedIds,
  isFence,
  type LineImage,
  lineCitations,
  lineImages,
} from './line-forms'
import { bodyLines, type Line } from './parse-report'
import { SECTION_LINK } from './section-anchors'

/** Stands for a citation whose brackets don't close. */
export const UNCLOSED = '[['

export interface ReportCitation {
  id: string
  /** In the file, from 1. */
  line: number
  /** It stands on a line of its own. */
  block: boolean
}

export interface ReportImageRef extends LineImage {
  line: number
  block: boolean
}

/** Lines outside fenced code, each with its neighbours in the file. */
function* openLines(text: string): Generator<{ at: Line; before: string; after: string }> {
  const lines = bodyLines(text)
  let fenced = false
  for (const [index, at] of lines.entries()) {
    if (isFence(at.text)) fenced = !fenced
    if (!fenced)
      yield { at, before: lines[index - 1]?.text ?? '', after: lines[index + 1]?.text ?? '' }
  }
}

const withoutCitations = (line: string): string => line.replace(TOKEN, '')

/** Everything cited in the body, in order. */
export function reportCitations(text: string): ReportCitation[] {
  const citations: ReportCitation[] = []
  for (const { at, before, after } of openLines(text)) {
    const { line } = at
    const add = (ids: string[], block = false) => {
      for (const id of ids) citations.push({ id, line, block })
    }
    for (const raw of lineCitations(at.text)) add(citedIds(raw), blockCitation(at.text) !== null)
    const rest = withoutCitations(at.text)
    const opening = rest.lastIndexOf('[[')
    if (opening >= 0 && !rest.includes(']]', opening)) {
      // An editor may have broken the line inside a citation.
      const [end = '', ...more] = after.split(']]')
      const goesOn = more.length > 0 && !end.includes('[[')
      add(goesOn ? citedIds(`${rest.slice(opening + 2)} ${end}`) : [UNCLOSED])
    }
    const head = opening < 0 ? rest : rest.slice(0, opening)
    if (head.includes(']]') && !withoutCitations(before).includes('[[')) add([UNCLOSED])
  }
  return citations
}

/** Every image written in the body. */
export const reportImages = (text: string): ReportImageRef[] =>
  [...openLines(text)].flatMap(({ at }) => {
    const block = blockImage(at.text) !== null
    return lineImages(at.text).map((image) => ({ ...image, line: at.line, block }))
  })

/** Every link to a section, by what it names. */
export const reportLinks = (text: string): { target: string; line: number }[] =>
  [...openLines(text)].flatMap(({ at }) =>
    [...at.text.matchAll(SECTION_LINK)].map(([, , target]) => ({ target: target!, line: at.line })),
  )

/** Puts a citation that was broken over a line end on one line. */
export const unwrap = (markdown: string): string =>
  markdown.replace(
    /\[\[([^[\]\n]*\n[^[\]\n]*)\]\]/g,
    (_, raw: string) => `[[${raw.replace(/\s+/g, ' ')}]]`,
  )
