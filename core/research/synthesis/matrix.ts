/*
 * Builds a table of Findings against counted Sessions. One pass reads the synthesis, resolves the
 * citations of the Findings side by side, and then works out a cell per Session from them.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { matrixCell } from '../../records/model/finding-counts'
import type { FindingMatrix } from '../../records/model/synthesis-records'
import { resolveCitations } from './finding-file'
import { readSynthesis } from './synthesis-file'

/** What each Finding's evidence says of each counted Session. */
export const synthesisMatrix = (workspace: Workspace, ref: string): Promise<FindingMatrix> =>
  readPass(workspace, async () => {
    const { study, sessions, findings } = await readSynthesis(workspace, ref)
    const rows = findings.map(async ({ id, headline, count, evidence }) => {
      const cited = await resolveCitations(workspace, evidence)
      // A Session without evidence gets a cell too, so the rows share the same columns.
      const cells = sessions.map((session) => [
        session,
        matrixCell(cited, session, count.notApplicable),
      ])
      return { id, headline, count, cells: Object.fromEntries(cells) }
    })
    // Promise.all keeps the Findings' order, whichever citations resolve first.
    return { study, sessions, rows: await Promise.all(rows) }
  })
