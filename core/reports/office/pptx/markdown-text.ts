import type { InlineRun } from '../../../records/model/inline-runs'
import { blockRuns, parseMarkdown } from '../../../records/model/markdown-blocks'
import { sectionOfHref } from '../../model/headings'
import { slidePointer } from '../../model/part-texts'
import { MONO } from '../office-look'
import { officeLine, webAddress } from '../office-text'
import type { TextRun, TextStyle } from './slide-canvas'
import type { SlideLook } from './slide-look'

export const textOfRuns = (runs: readonly InlineRun[]): string =>
  officeLine(runs.map(({ text }) => text).join(''))

/** How much of it is bold, from 0 to 1. */
export function boldShare(runs: readonly InlineRun[]): number {
  const bold = runs.filter(({ strong }) => strong)
  return textOfRuns(bold).length / (textOfRuns(runs).length || 1)
}

/** A box's Markdown as lines, one a block; list items keep their mark. */
export const markdownLines = (markdown: string): InlineRun[][] =>
  parseMarkdown(markdown).flatMap((block) => {
    const runs = blockRuns(block)
    if (runs.length === 0) return []
    return [block.kind === 'item' ? [{ text: '• ', start: block.start }, ...runs] : runs]
  })

/** The lines as one text, for estimating their height. */
export const plainLines = (lines: readonly (readonly InlineRun[])[]): string =>
  lines.map(textOfRuns).join('\n')

/** `scale` is how far the slide is shrunk; `style` is scaled already. */
export const styledRuns = (
  runs: readonly InlineRun[],
  style: TextStyle,
  look: SlideLook,
  scale: number,
): TextRun[] =>
  runs.map(({ text, strong, em, code, href }, place) => {
    const run: TextRun = {
      ...style,
      text: officeLine(sectionOf(runs[place + 1]) === null ? text : `${text.trimEnd()}${APART}`),
      ...(strong && { bold: true }),
      ...(em && { italic: true }),
      ...(code && { font: MONO }),
    }
    const section = sectionOf(runs[place])
    // A quiet pointer to the page, which takes nothing from the words before it and never leaves them.
    if (section !== null)
      return {
        ...run,
        text: slidePointer(section).replaceAll(' ', '\u00a0'),
        color: look.muted,
        bold: false,
        pt: 0.72 * look.size * scale,
        link: { slide: section + 1 },
      }
    const url = href && webAddress(href)
    return url ? { ...run, color: look.accentInk, link: { url } } : run
  })

/** Between words and the slide's number after them, which doesn't begin a line alone. */
const APART = '\u00a0\u00a0'

const sectionOf = (run: InlineRun | undefined): number | null =>
  run?.href ? sectionOfHref(run.href) : null
