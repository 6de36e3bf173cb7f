/*
 * Turns a document on disk into tidy Markdown. `readDocument` reads the bytes, `sourceAdapterFor`
 * picks the first entry of `ADAPTERS` that accepts the extension or the first bytes, and `convert`
 * runs that entry. A file that no entry accepts, or that yields only blanks, ends in a
 * `SourceFormatError`, while errors of other kinds pass through unchanged. The first match wins,
 * so the place of a new entry matters.
 */
import { basename } from 'node:path'
import { readFile } from '../../system/read-file'
import { pageOfBytes, textOfBytes } from '../foreign-text'
import { DOCUMENT_LIMITS } from '../limits'
import { bareExtension, type SourceFormat } from '../model/formats'
import { withFontSigns } from '../symbol-font'
import { tableMarkdown } from '../tables/markdown-table'
import { tableOf } from '../tables/table-file'
import { TableFormatError } from '../tables/xlsx-reader'
import { HEAD_BYTES } from './file-head'
import { SourceFormatError, tidy, unixLines } from './markdown-text'
import { pdfMarkdown } from './pdf/pdf'
import { htmlMarkdown } from './web/html'
import { withSavedStyles } from './web/saved-styles'
import { docxMarkdown } from './word/word'

/** One kind of document that becomes Markdown. */
interface SourceAdapter {
  format: SourceFormat
  /** For messages. */
  label: string
  detects(extension: string, head: string): boolean
  toMarkdown(bytes: Uint8Array, file: string): string | Promise<string>
}

/** Boxes and bullets copied out of Word are letters that only its fonts have. */
const text = (bytes: Uint8Array): string => withFontSigns(unixLines(textOfBytes(bytes)))

function table(format: 'csv' | 'xlsx', bytes: Uint8Array): string {
  try {
    // The made-up name carries only the format, so the adapter's choice counts and not the file's
    // own name: a `.tsv` goes on as `table.csv`.
    return tableMarkdown(tableOf(`table.${format}`, bytes, DOCUMENT_LIMITS))
  } catch (problem) {
    // Becomes the one kind of error that `convert` catches, so that the message gets the file's
    // name and the adapter's label.
    if (problem instanceof TableFormatError) throw new SourceFormatError(problem.message)
    throw problem
  }
}

/** In the order in which they are tried. */
const ADAPTERS: SourceAdapter[] = [
  {
    format: 'pdf',
    label: 'a PDF',
    detects: (extension, head) => extension === 'pdf' || isPdf(head),
    toMarkdown: pdfMarkdown,
  },
  {
    format: 'xlsx',
    label: 'an Excel workbook',
    detects: (extension) => extension === 'xlsx',
    toMarkdown: (bytes) => table('xlsx', bytes),
  },
  {
    format: 'csv',
    label: 'a CSV table',
    detects: (extension) => ['csv', 'tsv'].includes(extension),
    toMarkdown: (bytes) => table('csv', bytes),
  },
  {
    format: 'docx',
    label: 'a Word document',
    // Every ordinary zip archive starts with `PK`, so these bytes count only where the extension
    // is empty. Otherwise an unrelated `.zip` would be taken for Word.
    detects: (extension, head) =>
      extension === 'docx' || (extension === '' && head.startsWith('PK')),
    toMarkdown: docxMarkdown,
  },
  {
    format: 'html',
    label: 'a web page',
    // Stands before Markdown and text, so a `notes.txt` that starts with `<!DOCTYPE html>` is read
    // as a web page. Blanks before the tag don't matter, nor does its case.
    detects: (extension, head) =>
      ['html', 'htm', 'xhtml'].includes(extension) || /^\s*<(?:!doctype html|html)/i.test(head),
    toMarkdown: async (bytes, file) =>
      htmlMarkdown(unixLines(await withSavedStyles(pageOfBytes(bytes), file))),
  },
  {
    format: 'md',
    label: 'Markdown',
    detects: (extension) => ['md', 'markdown'].includes(extension),
    toMarkdown: text,
  },
  {
    format: 'txt',
    label: 'a text file',
    detects: (extension) => ['txt', 'text'].includes(extension),
    toMarkdown: text,
  },
]

/**
 * May stand below the list that uses it, because `detects` runs only when a file is looked up,
 * after the module has loaded.
 */
const isPdf = (head: string) => head.startsWith('%PDF-')

/** The reader for a file with these first bytes, or null. */
export function sourceAdapterFor(file: string, bytes: Uint8Array): SourceAdapter | null {
  const head = textOfBytes(bytes.subarray(0, HEAD_BYTES))
  const extension = bareExtension(file)
  return ADAPTERS.find((adapter) => adapter.detects(extension, head)) ?? null
}

export const notReadable = (name: string): string =>
  `${name} is not a format Documents read (Markdown, text, Word, HTML, PDF, CSV or Excel). Ask your agent to convert it into a Markdown file, then add that.`

export interface ReadDocument {
  format: SourceFormat
  markdown: string
}

/** A document as tidy Markdown. On the calling thread; `readSourceFile` keeps long files off it. */
export async function readDocument(file: string): Promise<ReadDocument> {
  const name = basename(file)
  const bytes = await readFile(file)
  const adapter = sourceAdapterFor(name, bytes)
  if (!adapter) throw new SourceFormatError(notReadable(name))
  const markdown = tidy(await convert(adapter, file, bytes))
  if (markdown.trim()) return { format: adapter.format, markdown }
  const hint =
    adapter.format === 'pdf'
      ? ' (it may be a scan: text recognition is not supported; ask your agent to transcribe it into a Markdown file)'
      : ''
  throw new SourceFormatError(`${name} has no text in it${hint}.`)
}

async function convert(adapter: SourceAdapter, file: string, bytes: Uint8Array): Promise<string> {
  try {
    // Without `await`, a rejected promise would leave the `try` unseen by the `catch`, and its
    // message would lack the file's name.
    return await adapter.toMarkdown(bytes, file)
  } catch (problem) {
    if (!(problem instanceof SourceFormatError)) throw problem
    throw new SourceFormatError(
      `Can't read ${basename(file)} as ${adapter.label}. ${problem.message}`,
      {
        cause: problem,
      },
    )
  }
}
