import { pathInside } from '../../kernel/inside'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import type { BytesParser } from '../../kernel/parsed-files'
import { subfolders } from '../../records/files/subfolders'
import { studyFolders } from '../../records/studies/list-studies'
import { nullIfMissing } from '../../system/null-if-missing'
import { readSettledBytes } from '../../system/settled-text'
import { DATA_FILE, DATASET_AREA } from '../model/dataset-records'

const LF = 10
const QUOTE = 34
const COMMA = 44
const R = 82
const isDigit = (byte = 0): boolean => byte >= 48 && byte <= 57

/**
 * Where each respondent's id begins in a `data.csv`, the first line left out. No
 * cell is read: Datasets are large, and most callers only count. An open answer
 * may hold line breaks, so a new line isn't always a new row.
 */
function* idStarts(data: Uint8Array): Generator<number> {
  let quote = data.indexOf(QUOTE)
  for (let end = data.indexOf(LF); end >= 0; end = data.indexOf(LF, end + 1)) {
    while (quote >= 0 && quote < end) {
      const before = data[quote - 1] ?? LF
      const after = before === COMMA || before === LF ? afterQuotes(data, quote) : quote + 1
      if (after > end) end = data.indexOf(LF, after)
      if (end < 0) return
      quote = data.indexOf(QUOTE, after)
    }
    const id = data[end + 1] === QUOTE ? end + 2 : end + 1
    if (data[id] === R && isDigit(data[id + 1])) yield id
  }
}

/** The first byte after a cell in quotes; a doubled quote stands for one in the cell. */
function afterQuotes(data: Uint8Array, opening: number): number {
  let at = opening
  do {
    const quote = data.indexOf(QUOTE, at + 1)
    if (quote < 0) return data.length
    at = quote + 1
  } while (data[at] === QUOTE)
  return at
}

export const respondentCount: BytesParser<number> = {
  name: 'respondent-count',
  parseBytes(data) {
    let count = 0
    for (const _ of idStarts(data)) count++
    return count
  },
}

/** No id is longer; the shortest look that shows whether anything else follows in its cell. */
const ID_BYTES = 20
const ID = /^(R\d+)"?(?:[,\r\n]|$)/

/** The ids of every Dataset's respondents. */
export async function usedRespondentIds(workspace: ReadOnlyWorkspace): Promise<Set<string>> {
  const used = new Set<string>()
  for (const study of await studyFolders(workspace))
    for (const folder of await subfolders(workspace, `${study}/${DATASET_AREA}`)) {
      const file = await pathInside(workspace.root, `${folder}/${DATA_FILE}`)
      for (const id of await respondentsIn(file)) used.add(id)
    }
  return used
}

/** The ids in a `data.csv`, row by row. */
export async function respondentsIn(file: string): Promise<string[]> {
  const data = (await readSettledBytes(file).catch(nullIfMissing)) ?? Buffer.alloc(0)
  return [...idStarts(data)].flatMap(
    (start) => ID.exec(data.toString('latin1', start, start + ID_BYTES))?.[1] ?? [],
  )
}

/** New ids, counted on from the highest in use. */
export function respondentIds(used: ReadonlySet<string>, count: number): string[] {
  let highest = 0
  for (const id of used) highest = Math.max(highest, Number(id.slice(1)))
  return Array.from({ length: count }, (_, n) => `R${String(highest + n + 1).padStart(4, '0')}`)
}
