/*
 * Gathers what belongs to a Study's synthesis: its summary file, Findings, counted Sessions,
 * research questions and dimensions. The summary file holds both the Key takeaway, as its body,
 * and the order of the Findings, as ids in its front matter, while the Findings are read
 * separately and sorted by that list. The same file is opened for changes here too, as a record to
 * edit in place.
 */
import { compareTitles } from '../../base/text'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import type { Workspace } from '../../kernel/model/workspace'
import { parsedFile, readPass } from '../../kernel/parsed-files'
import { type OpenRecord, openRecord } from '../../records/files/open-record'
import { frontFile } from '../../records/files/parsed-text'
import { textOrEmpty } from '../../records/files/read-text'
import { textOf, textsOf } from '../../records/files/record-fields'
import { FindingError } from '../../records/model/errors'
import { SYNTHESIS_FILE } from '../../records/model/paths'
import type { SynthesisRecord } from '../../records/model/synthesis-records'
import { findStudy } from '../../records/studies/list-studies'
import { readDimensions } from '../codebook/codebook-file'
import { countedSessions } from './counted-sessions'
import { readFindings } from './finding-file'

/** A Study's Findings with its Key takeaway, in the researcher's order. */
export const readSynthesis = (workspace: Workspace, ref: string): Promise<SynthesisRecord> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const file = `${study.path}/${SYNTHESIS_FILE}`
    // The Study has to be found first, as its path leads to the files; these reads don't need each
    // other's results and run together.
    const [summary, sessions, findings, questions, dimensions] = await Promise.all([
      parsedFile(workspace, file, frontFile),
      countedSessions(workspace, study.path),
      readFindings(workspace, study.path),
      readResearchQuestions(workspace, study.path),
      readDimensions(workspace, 'findings'),
    ])
    // Without a summary the map is empty: the takeaway becomes an empty string and the Findings
    // fall back to order by id.
    const { source, author, skill, written, findings: order } = summary?.map ?? {}
    return {
      study,
      file,
      keyTakeaway: summary?.body.trim() ?? '',
      takeawayProvenance: {
        source: textOf(source),
        author: textOf(author),
        skill: textOf(skill),
        written: textOf(written),
      },
      findings: inSavedOrder(findings, textsOf(order)),
      sessions: sessions.map(({ id }) => id),
      attributes: Object.fromEntries(sessions.map(({ id, attributes }) => [id, attributes])),
      questions,
      dimensions,
    }
  })

/** Findings that nobody has put in order come last, by id. */
export function inSavedOrder<Finding extends { id: string }>(
  findings: readonly Finding[],
  order: readonly string[],
): Finding[] {
  // With the order [b], the Findings a, b and c get the places 1, 0 and 1 and come out as b, a, c.
  // An id in the order that has no Finding changes nothing.
  const place = ({ id }: Finding) => {
    const found = order.indexOf(id)
    return found < 0 ? order.length : found
  }
  return findings.toSorted((a, b) => place(a) - place(b) || compareTitles(a.id, b.id))
}

/** The file to change in place; fails when its front matter doesn't parse. */
export async function synthesisDoc(workspace: Workspace, study: string): Promise<OpenRecord> {
  const file = `${study}/${SYNTHESIS_FILE}`
  return openRecord(workspace, file, await textOrEmpty(workspace, file), FindingError)
}
