import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import type { Parser } from '../../kernel/parsed-files'
import { DATASET_AREA } from '../../records/files/quant-lookups'
import { textOrEmpty } from '../../records/files/read-text'
import { subfolders } from '../../records/files/subfolders'
import { studyFolders } from '../../records/studies/study-file'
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
    for (;;) {
      const end = text.indexOf('\n', at)
      if (end < 0) return
      if (quoted >= 0 && quoted < at) quoted = text.indexOf(',"', at)
      if (quoted < 0 || quoted > end) {
        at = end + 1
        break
      }
      at = afterQuotes(text, quoted + 1)
    }
    if (at < text.length) yield at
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

export const respondentCount: Parser<number> = { name: 'respondent-count', parse: countRespondents }

/** The ids of every Dataset's respondents. */
export async function usedRespondentIds(workspace: ReadOnlyWorkspace): Promise<Set<string>> {
  const used = new Set<string>()
  for (const study of await studyFolders(workspace))
    for (const folder of await subfolders(workspace, `${study}/${DATASET_AREA}`)) {
      const text = await textOrEmpty(workspace, `${folder}/${DATA_FILE}`)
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
