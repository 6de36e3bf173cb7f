/*
 * Adds a deck of 30 slides to the reference Workspace, then times reading it, reading it again
 * after a change, and exporting it. The report must be on disk before the first read, which runs
 * once without a warm-up so that it shows the cost of a fresh start.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { exportReport } from '../../core/reports/export-report'
import type { Bench } from './measure'
import { findingId, noteId, REFERENCE, sessionFolder, studyFolder } from './reference-workspace'

/** The report view reads its report again after every change in the Workspace. */
export default async function reports({ measure, reference, open }: Bench): Promise<void> {
  const root = await reference()
  const report = `${studyFolder(0)}/reports/readout`
  const slides = Array.from({ length: 30 }, (_, n) => {
    const quotes = Array.from({ length: n < 10 ? 2 : 1 }, (_, quote) => {
      // A multiple of 12 is a Session of Study 0, where the report lies: slide 1 quotes Sessions
      // 24 and 36. Ten slides with two quotes and twenty with one make 40.
      const session = ((n * 2 + quote) * REFERENCE.studies) % REFERENCE.sessions
      return `[[${noteId(session, n)}]]`
    })
    return [`## What we found, ${n}`, `[[${findingId(n * REFERENCE.studies)}]]`, ...quotes].join(
      '\n\n',
    )
  })
  await mkdir(join(root, report), { recursive: true })
  await writeFile(
    join(root, report, 'report.md'),
    `---\nform: deck\n---\n\n${slides.join('\n\n---\n\n')}\n`,
  )

  const workspace = await open(root, { watch: false })
  const read = () => workspace.run('research', 'readReport', report)
  await measure('a report of 30 slides and 40 quotes, the first time', 1500, read, { times: 1 })
  const notes = join(root, sessionFolder(0), 'notes.yaml')
  await measure('the same after one changed file', 200, async () => {
    // A YAML comment changes the file but not its Notes, so the report stays the same while its
    // source has to be looked at again.
    await writeFile(notes, `${await readFile(notes, 'utf8')}# more\n`)
    await read()
  })
  const clips = { dir: join(root, 'clips') }
  await measure('the same as a PowerPoint file', 2000, () =>
    exportReport(workspace, report, 'pptx', { clips }),
  )
}
