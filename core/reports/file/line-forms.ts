import { TOKEN } from '../../records/model/bracket-tokens'

/** The lines of a `report.md` that are more than Markdown. */

const REPORT_TOKEN = /^(?:(?:note|f|qr)-[a-z0-9]+|rq-[a-z0-9]+(?:-[a-z0-9]+)*)$/

/** Whether a report can cite something of this form. */
export const isCitable = (id: string): boolean => REPORT_TOKEN.test(id)

export const isFence = (line: string): boolean => /^\s{0,3}(?:```|~~~)/.test(line)

/** Three dashes end a section. */
export const isSeparator = (line: string): boolean => /^\s{0,3}-{3,}\s*$/.test(line)

/** Left out: Return begins the next bullet by itself, and nobody should present one without words. */
export const isEmptyBullet = (line: string): boolean => /^[ \t]*[-*+][ \t]*$/.test(line)

/** What stands between a citation's brackets, as ids; a text that is none comes back whole. */
export function citedIds(raw: string): string[] {
  const ids = raw.split(/[\s,;]+/).filter(Boolean)
  return ids.length > 0 && ids.every(isCitable) ? ids : [raw.trim()]
}

export const lineCitations = (line: string): string[] =>
  [...line.matchAll(TOKEN)].map(([, raw]) => raw!)

/** The ids of a line that is one citation and nothing else. */
export function blockCitation(line: string): string[] | null {
  const raw = /^\s{0,3}\[\[([^[\]\n]*)\]\]\s*$/.exec(line)?.[1]
  return raw === undefined ? null : citedIds(raw)
}

/** The same when a report can show all of them; else the line is text. */
export function citableBlock(line: string): string[] | null {
  const ids = blockCitation(line)
  return ids?.every(isCitable) ? ids : null
}

/** The words of a `>` line. */
export const quotedLine = (line: string): string | null =>
  /^\s{0,3}> ?(.*)$/.exec(line)?.[1]?.trim() ?? null

/** What a "What to do:" line goes on with. */
export function actionStart(line: string): string | null {
  const [, marks, closing, rest] = /^\s{0,3}(\*\*|__)?what to do:(\1)?\s*(.*)$/i.exec(line) ?? []
  if (rest === undefined) return null
  // Bold that goes on past the label belongs to the text.
  return marks && !closing ? marks + rest : rest
}

const IMAGE = /!\[([^\]\n]*)\]\(((?:[^()\n]|\([^()\n]*\))*)\)/

export interface LineImage {
  caption: string
  /** As written, without angle brackets. */
  src: string
}

/** A title in double quotes may follow the path; a path with blanks may stand in angle brackets. */
const imageOf = ([, caption = '', target = '']: RegExpMatchArray): LineImage => ({
  caption: caption.trim(),
  src: target
    .trim()
    .replace(/(?<=\s)"[^"]*"$/, '')
    .trim()
    .replace(/^<(.*)>$/, '$1'),
})

export const lineImages = (line: string): LineImage[] =>
  line.includes('![') ? [...line.matchAll(new RegExp(IMAGE, 'g'))].map(imageOf) : []

/** The image of a line that holds nothing else; only such an image shows. */
export function blockImage(line: string): LineImage | null {
  const found = IMAGE.exec(line)
  const isAlone =
    found &&
    /^\s{0,3}$/.test(line.slice(0, found.index)) &&
    !line.slice(found.index + found[0].length).trim()
  return isAlone ? imageOf(found) : null
}
