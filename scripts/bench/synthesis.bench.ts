/*
 * Times the pages that bring Findings, Notes and Insights together, first for one Study and then
 * over all of them. Everything runs in one open Workspace, so the Finding that is moved and cited
 * here is already changed when the later pages are read. One counter is shared by the file change,
 * the moves and the citations.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { transcriptNoteRef } from '../../core/kernel/model/evidence'
import { layOut } from '../../core/records/model/insight-board'
import type { BoardContents } from '../../core/records/model/insight-records'
import type { FindingRecord } from '../../core/records/model/synthesis-records'
import type { Bench } from './measure'
import { findingId, noteId, sessionFolder, studyFolder } from './reference-workspace'

/** What the window asks for after every change, and the pages that read all Studies. */
export default async function synthesis({ measure, reference, open }: Bench): Promise<void> {
  const root = await reference()
  const workspace = await open(root, { watch: false })
  const run = (command: string, ...args: unknown[]) => workspace.run('research', command, ...args)

  await measure('the Explorer, the first time', 2000, () => workspace.explorer(), { times: 1 })
  const notes = join(root, sessionFolder(7), 'notes.yaml')
  let n = 0
  await measure('the Explorer after one changed file', 150, async () => {
    // Adds a YAML comment, so the file differs on each run while its Notes stay the same.
    await writeFile(notes, `${await readFile(notes, 'utf8')}# ${n++}\n`)
    await workspace.explorer()
  })

  const study = studyFolder(0)
  const warm = { warmUps: 1 }
  // 250 Findings dealt out over 12 Studies give Study 0 numbers 0, 12 and so on to 240, which are
  // 21.
  await measure('a synthesis of 21 Findings', 150, () => run('readSynthesis', study), warm)
  await measure(
    'its matrix of Findings and Sessions',
    300,
    () => run('synthesisMatrix', study),
    warm,
  )
  await measure('moving a Finding', 300, () => run('moveFinding', findingId(0), n++ % 20), warm)
  await measure('its uncited Notes, for the drawer', 150, () => run('uncitedEvidence', study), warm)
  // Reads the Finding in each run, since the run before made its list longer: it starts with 8
  // citations. The list as read goes along with the new one.
  await measure('citing a Note', 300, async () => {
    const finding = (await run('readFinding', findingId(0))) as FindingRecord
    const evidence = finding.evidence.map(({ ref, role }) => ({ ref, role }))
    // The counter stands at 11 by now, so this cites Notes 731 to 735. The Finding already cites
    // Note 721 of this Session, and these do not repeat it.
    const ref = transcriptNoteRef(noteId(12, n++))
    const more = [...evidence, { ref, role: 'supports' }]
    await run('updateFinding', findingId(0), { evidence: more }, { evidence })
  })
  await measure('the board of 150 Insights', 500, () => run('insightBoard'), warm)
  const contents = (await run('boardContents')) as BoardContents
  // Replaces only the attributes and keeps the other filters. The contents were fetched before, so
  // the clock covers the layout alone.
  const filters = { ...contents.spec.filters, attributes: { segment: ['SMB'] } }
  await measure('filtering them in the window', 20, () =>
    layOut(contents, { ...contents.spec, filters }),
  )
  await measure('the home page', 500, () => run('workspaceHome'), warm)
  await measure('where a Study stands', 500, () => run('journey', { study }), warm)
}
