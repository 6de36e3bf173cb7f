/*
 * Gathers the facts about one dropped file and turns them into the item that is shown for it. Both
 * exported functions end in `itemOf`; they differ only in whether `contentOf` first adds columns,
 * a row count, text or a parsed transcript to the name. Failed reads become empty facts instead of
 * errors, so the name still decides. Only a failing `stat` rejects.
 */
import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { DropItem } from '../../documents/model/drop'
import { readDocument } from '../convert/read-document'
import { withPipeTables } from '../convert/web/tables-in-markdown'
import { bareExtension, isTable, SOURCE_EXTENSIONS } from '../model/formats'
import { readTable } from '../tables/table-file'
import { hasStartTimes, transcriptColumns } from '../transcripts/columns/table'
import { parseTranscriptFile } from '../transcripts/parse-transcript-file'
import { documentKind, type FileFacts } from './document-kind'
import { classify, kindOptions } from './drop-kind'
import { dateInName, STAKEHOLDER, wordsOf } from './name-rules'

/** Larger files are sorted by their names alone. */
const MOST_READ = 30_000_000

/** Sorts one dropped file by its name and its content. */
export async function sortFile(path: string): Promise<DropItem> {
  const { size } = await stat(path)
  // Exactly 30,000,000 bytes are still read; one more and the content stays `{}`.
  return itemOf(path, size, size <= MOST_READ ? await contentOf(path) : {})
}

/** For a file whose content takes too long, or more than there is. */
export const sortByName = async (path: string): Promise<DropItem> =>
  itemOf(path, (await stat(path)).size, {})

function itemOf(path: string, size: number, content: Omit<FileFacts, 'name'>): DropItem {
  const name = basename(path)
  const facts = { name, ...content }
  const document = documentKind(facts)
  return {
    path,
    name,
    size,
    ...classify(facts),
    ask: isTable(name),
    document: document.kind,
    documentReason: document.reason,
    stakeholder: STAKEHOLDER.test(wordsOf(name)),
    date: dateInName(name),
    options: kindOptions(name),
  }
}

/** "Customer survey 2024", "Export: 4 March" */
function belowTitles(table: string[][]): string[][] {
  // A title fills one cell, so the first row with two filled cells counts as the header. If there
  // is none, `findIndex` gives -1, and `Math.max` keeps the whole table where `slice(-1)` would
  // keep just its last row.
  const header = table.findIndex((row) => row.filter((cell) => cell.trim()).length > 1)
  return table.slice(Math.max(0, header))
}

/** Empty for a file that can't be read: it is sorted all the same. */
async function contentOf(path: string): Promise<Omit<FileFacts, 'name'>> {
  if (isTable(path)) {
    const table = await readTable(path).catch(() => [])
    // A first row that already names transcript columns is taken as it is. `rows` leaves out the
    // header.
    const [columns = [], ...rows] = transcriptColumns(table[0] ?? []) ? table : belowTitles(table)
    return { columns, rows: rows.length, hasTimes: hasStartTimes(table) }
  }
  if (!SOURCE_EXTENSIONS.includes(bareExtension(path))) return {}
  const document = await readDocument(path).catch(() => null)
  if (!document) return {}
  const text = withPipeTables(document.markdown)
  // Only a Word file with a line that starts with a pipe is parsed a second time, as a transcript;
  // if that fails, its text still counts.
  const hasTables = bareExtension(path) === 'docx' && /^\|/m.test(text)
  const transcript = hasTables ? await parseTranscriptFile(path).catch(() => null) : null
  return transcript ? { text, transcript } : { text }
}
