/*
 * Turns the bytes of a PDF into Markdown: drawn items become lines, the lines become Markdown, and
 * hints on what a reader can't see go below it. The size is checked before the library unpacks the
 * text, and outside the try, so that its RangeError isn't told as damage. What can't be opened or
 * read ends in a SourceFormatError. Lines count pages from 0, hints from 1.
 */
import { messageOf } from '../../../base/errors'
import { SourceFormatError } from '../markdown-text'
import { withMarks, withNoteMarks } from './apart-marks'
import { pdfText } from './drawn/pdf-extractor'
import { linesMarkdown } from './lines-markdown'
import { lettersHint, picturesHint } from './pdf-hints'
import { checkPdfSize } from './pdf-size'
import { isReadable, type PrintedLine, pageLines } from './printed-lines'
import { withRestsApart } from './told/rests-apart'
import { withTypedHyphens } from './words/words-of-text'

export async function pdfMarkdown(bytes: Uint8Array): Promise<string> {
  checkPdfSize(bytes)
  let text: Awaited<ReturnType<typeof pdfText>>
  try {
    text = await pdfText(bytes)
  } catch (problem) {
    const message = messageOf(problem)
    throw new SourceFormatError(
      /password/i.test(message)
        ? 'It is password-protected: save a copy without a password first.'
        : `It is damaged or not a PDF (${message}).`,
      { cause: problem },
    )
  }
  const lines = withRestsApart(withTypedHyphens(text.pages, text.program)).flatMap((items, page) =>
    withNoteMarks(withMarks(pageLines(items, page))),
  )
  if (!isReadable(lines))
    throw new SourceFormatError(
      "Its fonts don't say which letters they draw. Ask your agent to transcribe it into a Markdown file, then add that.",
    )
  const markdown = linesMarkdown(lines, text.program)
  const written = writtenPages(lines)
  const empty = text.pages.flatMap((_, at) => (written.has(at) ? [] : at + 1))
  // Without any text there is nothing to put a hint below, and the file isn't opened again to look
  // for pictures.
  if (!markdown) return markdown
  const pictures = empty.length > 0 ? await picturesHint(bytes, empty) : ''
  return [markdown, lettersHint(lines, text.seen), pictures].filter(Boolean).join('\n\n')
}

/** Scanners put their name, or a number, on each page: so little is no text of its own. */
const LONGEST_STAMP = 80

/** The pages that say more than a few words which stand on others, too. */
function writtenPages(lines: readonly PrintedLine[]): ReadonlySet<number> {
  const texts = new Map<number, string>()
  for (const { page, text } of lines) texts.set(page, (texts.get(page) ?? '') + text)
  const stamps = new Map<string, number>()
  const formOf = (text: string) => text.replace(/\d+/g, '0')
  // Figures count alike: "Scan 1" and "Scan 2" both have the form "Scan 0", which is then found
  // twice, so neither page counts as written. A short text whose form is found once does.
  for (const text of texts.values())
    if (text.length < LONGEST_STAMP) stamps.set(formOf(text), (stamps.get(formOf(text)) ?? 0) + 1)
  const written = [...texts].filter(([, text]) => (stamps.get(formOf(text)) ?? 0) < 2)
  return new Set(written.map(([page]) => page))
}
