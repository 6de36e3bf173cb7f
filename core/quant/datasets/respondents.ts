import { join } from 'node:path'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import type { Parser } from '../../kernel/parsed-files'
import { DATASET_AREA } from '../../records/files/quant-lookups'
import { subfolders } from '../../records/files/subfolders'
import { studyFolders } from '../../records/studies/study-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { readSettledText } from '../../system/settled-text'
import { DATA_FILE } from '../model/dataset-records'

const RESPONDENT = /"?R\d/y
const ID = /"?(R\d+)"?(?=[,\r\n]|$)/y

/**
 * Where each row of a `data.csv` after the first begins, without reading its
 * cells: Datasets are large, and most callers only count. An open answer may
 * hold line breaks, so a new line isn't always a new row.
 */
function* rowStarts(text: string): Generator<number> {
  let at = 0
  let quoted = text.indexOf(',"')
  while (at < text.length) {
    if (text[at] === '"') at = afterQuotes(text, at)
    let end = text.indexOf('\n', at)
    while (end >= 0) {
      if (quoted >= 0 && quoted < at) quoted = text.indexOf(',"', at)
      if (quoted < 0 || quoted > end) break
      at = afterQuotes(text, quoted + 1)
      if (at > end) end = text.indexOf('\n', at)
    }
    if (end < 0 || end + 1 === text.length) return
    at = end + 1
    yield at
  }
}

/** The first sign after a cell in quotes; a doubled quote stands for one in the cell. */
function afterQuotes(text: string, opening: number): number {
  let at = opening
  do {
    const quote = text.indexOf('"', at + 1)
    if (quote < 0) return text.length
    at = quote + 1
  } while (text[at] === '"')
  return at
}

function countRespondents(text: string): number {
  let count = 0
  for (const start of rowStarts(text)) {
    RESPONDENT.lastIndex = start
    if (RESPONDENT.test(text)) count++
  }
  return count
}

export const respondentCount: Parser<number> = {
  name: 'respondent-count',
  parse: countRespondents,
  encoding: 'latin1',
}

/** The ids of every Dataset's respondents. */
export async function usedRespondentIds(workspace: ReadOnlyWorkspace): Promise<Set<string>> {
  const used = new Set<string>()
  for (const study of await studyFolders(workspace))
    for (const folder of await subfolders(workspace, `${study}/${DATASET_AREA}`)) {
      const file = join(workspace.root, folder, DATA_FILE)
      const text = (await readSettledText(file, { encoding: 'latin1' }).catch(nullIfMissing)) ?? ''
      for (const start of rowStarts(text)) {
        ID.lastIndex = start
        const [, id] = ID.exec(text) ?? []
        if (id) used.add(id)
      }
    }
  return used
}

/** New ids, counted on from the highest in use. */
export function respondentIds(used: ReadonlySet<string>, count: number): string[] {
  let highest = 0
  for (const id of used) highest = Math.max(highest, Number(id.slice(1)))
  return Array.from({ length: count }, (_, n) => `R${String(highest + n + 1).padStart(4, '0')}`)
}
