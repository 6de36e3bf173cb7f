import { ReadableError } from '../../base/errors'

/** A document that can't be read; the message is a sentence for the researcher. */
export class SourceFormatError extends ReadableError {}

/** Keeps Markdown from reading signs in ordinary text as its own. */
export const escapeMarkdown = (text: string): string => text.replace(/[\\`*_[\]]/g, '\\$&')

/** Marks around the words; white space at the ends stays outside, or they wouldn't count. */
export function wrap(text: string, ...markers: string[]): string {
  const words = text.trim()
  if (!words) return text
  const start = text.indexOf(words)
  return [
    text.slice(0, start),
    ...markers,
    words,
    ...markers.toReversed(),
    text.slice(start + words.length),
  ].join('')
}

export const unixLines = (text: string): string => text.replace(/\r\n?/g, '\n')

/**
 * No blanks at line ends, no more than one empty line in a row, one line break at the end.
 * Without the look behind it, every blank of a long row of them would be a new beginning.
 */
export const tidy = (markdown: string): string =>
  `${unixLines(markdown)
    .replace(/(?<![ \t])[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()}\n`

/** Signs that stand for a list item where nothing else does; two are of symbol fonts. */
export const BULLET_SIGNS = '\uf0b7\uf0a7•◦▪‣∙●○■–-'
