import { ID_COMMENT } from '../../base/line-id'

/**
 * Plan documents, discussion guides and surveys are read line by line and
 * changed line by line, so that every other character stays as people wrote it.
 */

/** Ends at line feeds; a CR before one belongs to the break and stays on its line. */
export const splitLines = (markdown: string): string[] => markdown.split('\n')

const withoutCr = (line: string): string => (line.endsWith('\r') ? line.slice(0, -1) : line)

/** The research question's id that a line carries in a hidden comment. */
export const lineId = (line: string): string | null => ID_COMMENT.exec(line)?.[1] ?? null

const trimBlanksEnd = (text: string) => text.replace(/(?<![ \t])[ \t]+$/, '')
const trimBlanksStart = (text: string) => text.replace(/^[ \t]+/, '')

/** The line without its ID comments, of which two lines that became one have two, and the blanks at its end. */
function withoutId(line: string): string {
  const text = withoutCr(line)
  const found = ID_COMMENT.exec(text)
  if (!found) return trimBlanksEnd(text)
  const after = text.slice(found.index + found[0].length)
  return withoutId(`${trimBlanksEnd(text.slice(0, found.index))} ${trimBlanksStart(after)}`)
}

/** The line with this ID in place of its own; null takes it away. */
export const setLineId = (line: string, id: string | null): string =>
  withoutId(line) + (id === null ? '' : ` <!-- ${id} -->`) + (line.endsWith('\r') ? '\r' : '')

/** Makes a change as if the text had no Windows line ends; a text that has them keeps them. */
export function keepingLineEnds(markdown: string, change: (text: string) => string): string {
  const isWindows = markdown.includes('\r\n') && !/(?<!\r)\n/.test(markdown)
  return isWindows
    ? change(markdown.replaceAll('\r\n', '\n')).replaceAll('\n', '\r\n')
    : change(markdown)
}

export interface VisibleLine {
  /** Without comments. */
  text: string
  id: string | null
  /** Code, or a fence around it: never a heading, question or option. */
  isCode: boolean
}

/** The lines as their readers see them, one for each written line. */
export function visibleLines(markdown: string): VisibleLine[] {
  const written = splitLines(markdown)
  const visible = written
    .map(withoutId)
    .join('\n')
    .replace(/<!--[\s\S]*?(?:-->|$)/g, (comment) => comment.replace(/[^\n]+/g, ''))
  let isOpen = false
  return splitLines(visible).map((text, index) => {
    const isFence = startsFence(text)
    const isCode = isOpen || isFence
    if (isFence) isOpen = !isOpen
    return { text, id: lineId(written[index]!), isCode }
  })
}

export const startsFence = (line: string): boolean => /^\s*(?:```|~~~)/.test(line)

export interface Heading {
  level: number
  text: string
}

/** `## Title ##` has the text "Title". */
export function headingOf(line: string): Heading | null {
  const [, marks, written] = /^(#{1,6})[ \t]+(\S.*)$/.exec(withoutCr(line)) ?? []
  const text = written?.trimEnd().replace(/(?:^|(?<![ \t])[ \t]+)#+$/, '')
  return marks && text ? { level: marks.length, text } : null
}

/** Every heading one level down, so that the text fits below another title. */
export function deeper(markdown: string): string {
  let inFence = false
  return splitLines(markdown)
    .map((line) => {
      const isFence = startsFence(line)
      if (isFence) inFence = !inFence
      const heading = inFence || isFence ? null : headingOf(line)
      return heading && heading.level < 6 ? `#${line}` : line
    })
    .join('\n')
}

/** A heading's text without the marks that people put around it. */
export const plainTitle = (text: string): string => text.replace(/[*_`]/g, '').trim()

export interface ListItem {
  /** The blanks before its marker. */
  indent: string
  marker: string
  text: string
}

export function listItemOf(line: string): ListItem | null {
  const [, indent, marker, text] =
    /^([ \t]*)([-*+]|\d+[.)])[ \t]+(\S.*)$/.exec(withoutCr(line)) ?? []
  return marker && text ? { indent: indent!, marker, text: text.trimEnd() } : null
}
