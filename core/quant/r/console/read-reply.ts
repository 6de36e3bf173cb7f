/*
 * Turns the raw text of one R answer into the items the console shows. readReply cuts the text at
 * the marker lines and walks the pieces in order, carrying the current `kind` from one to the
 * next. A marker that names a picture or table has its file read at once, so the item lands
 * between the right texts. Reading such a file also removes it.
 */
import { rm, stat } from 'node:fs/promises'
import { dirname, extname } from 'node:path'
import { parseCsv } from '../../../reading/tables/csv'
import { readFile } from '../../../system/read-file'
import { MAX_SVG_BYTES } from '../../analyses/read-output'
import { numberText } from '../../model/number-text'
import type {
  ConsoleItem,
  ConsolePlot,
  ConsoleTable,
  ConsoleText,
  ConsoleTextKind,
  RSessionReply,
} from '../../model/r-console'

const TABLE = /^(.+?\.csv) (\d+) \d+ (.*)$/

const isText = (item: ConsoleItem | undefined): item is ConsoleText =>
  item !== undefined && 'text' in item

/** More than this in one piece would bring the window down. */
const MOST_TEXT = 100_000

/** A long text's begin and end, cut between lines. */
function shortened(text: string): string {
  if (text.length <= MOST_TEXT) return text
  // The fragment of a line at each cut is dropped. A single line without breaks is cut where it
  // stands: of 250,000 characters, 50,000 stay at each end and 150,000 are left out.
  const begin = text.slice(0, MOST_TEXT / 2).replace(/\n.*$/, '')
  const end = text.slice(-MOST_TEXT / 2).replace(/^.*\n/, '')
  const left = numberText(text.length - begin.length - end.length, 0)
  return `${begin}\n… ${left} characters left out …\n${end}`
}

/** R's answer as what the console shows, in order. `plots` is the session's folder for pictures and tables. */
export async function readReply(
  reply: string,
  marker: string,
  plots: string,
): Promise<Pick<RSessionReply, 'items' | 'range'>> {
  const items: ConsoleItem[] = []
  let range: RSessionReply['range'] = null
  let kind: ConsoleTextKind = 'out'
  // Texts stand between the markers' arguments.
  for (const [at, piece] of reply.split(new RegExp(`\\n${marker} ([^\\n]*)\\n`)).entries()) {
    // The pattern has one group, so split puts texts at even positions and marker arguments at odd
    // ones.
    if (at % 2 === 0) {
      const last = items.at(-1)
      if (isText(last) && last.kind === kind) last.text += piece
      else if (piece) items.push({ kind, text: piece })
      continue
    }
    const [word, rest = ''] = [piece.split(' ', 1)[0], piece.slice(piece.indexOf(' ') + 1)]
    if (word === 'kind') kind = rest as ConsoleTextKind
    if (word === 'range') {
      const [first, last] = rest.split(' ').map(Number)
      range = { first: first!, last: last! }
    }
    // A path counts only directly in `plots`, because taking a file also deletes it.
    if (word === 'plot' && dirname(rest) === plots) items.push(await takePlot(rest))
    const [, file, total, label] = (word === 'table' && TABLE.exec(rest)) || []
    if (file && dirname(file) === plots) items.push(await takeTable(file, Number(total), label!))
  }
  // Trimmed only now that neighbours of one kind are joined, since line breaks between pieces must
  // survive. Blank texts go, except input.
  const shown = items.flatMap((item): ConsoleItem[] => {
    if (!isText(item)) return [item]
    const text = item.text.replace(/\n+$/, '')
    return text.trim() || item.kind === 'input' ? [{ ...item, text: shortened(text) }] : []
  })
  return { items: shown, range }
}

/** Reads a file that R made for the console, and removes it. */
async function take<T>(file: string, read: () => Promise<T>): Promise<T | null> {
  try {
    // Without this await the removal would not wait for the read, and a failed read would bypass
    // the catch.
    return await read()
  } catch {
    return null
  } finally {
    await rm(file, { force: true })
  }
}

const takePlot = async (file: string): Promise<ConsolePlot> => ({
  kind: 'plot',
  ...(await take(file, async () => {
    // Even without content the plot stays an item, with neither svg nor png.
    if ((await stat(file)).size > MAX_SVG_BYTES) return {}
    return extname(file) === '.svg'
      ? { svg: await readFile(file, 'utf8') }
      : { png: await readFile(file, 'base64') }
  })),
})

async function takeTable(file: string, total: number, label: string): Promise<ConsoleTable> {
  const text = await take(file, () => readFile(file, 'utf8'))
  const [columns = [], ...rows] = parseCsv(text ?? '', ',')
  // A total of 500 with 200 rows in the file gives 300 more.
  const more = Math.max(0, total - rows.length)
  return { kind: 'table', label, columns, rows, total, more }
}
