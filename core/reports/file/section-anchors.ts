import { headingText } from '../model/headings'
import { isFence } from './line-forms'
import type { ParsedPart, ParsedReport } from './parse-report'

type Questions = ReadonlyMap<string, { text: string }>

/** What a section is about: the question that it opens with, or its first heading. */
function sectionTitle(parts: readonly ParsedPart[], questions: Questions): string | null {
  for (const part of parts) {
    if (part.kind === 'cite') {
      const question = questions.get(part.id)
      if (question) return question.text
    } else if (part.kind === 'text') {
      let fenced = false
      for (const line of part.markdown.split('\n')) {
        if (isFence(line)) fenced = !fenced
        const heading = fenced ? null : headingText(line)
        if (heading !== null) return heading
      }
    }
  }
  return null
}

/** A title as links write it: `paying-took-18-s-less`. */
export const sectionAnchor = (title: string): string =>
  title
    .replace(/[*_`[\]]/g, '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '-')
    .replace(/^-+|-+$/g, '')

/** A Markdown link to a section: its text, then the title it names. An image is none. */
export const SECTION_LINK = /(?<!!)\[([^[\]]*)\]\(\s*#([^\s()]+)\s*\)/g

/** What such a link names, as an anchor; one copied from a page may be encoded. */
export function linkAnchor(target: string): string {
  try {
    return sectionAnchor(decodeURIComponent(target))
  } catch {
    return sectionAnchor(target)
  }
}

/** The sections' titles, and where links lead: to the first section of that title, from 0. */
export function sectionAnchors(
  { sections }: Pick<ParsedReport, 'sections'>,
  questions: Questions,
): { titles: (string | null)[]; anchors: Map<string, number> } {
  const titles = sections.map(({ parts }) => sectionTitle(parts, questions))
  const anchors = new Map<string, number>()
  for (const [index, title] of titles.entries()) {
    const anchor = sectionAnchor(title ?? '')
    if (anchor && !anchors.has(anchor)) anchors.set(anchor, index)
  }
  return { titles, anchors }
}
