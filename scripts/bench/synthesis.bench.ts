import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Bench } from './measure'
import { findingId, sessionFolder, studyFolder } from './reference-workspace'

/** What the window asks for after every change, and the pages that read all Studies. */
export default async function synthesis({ measure, reference, open }: Bench): Promise<void> {
  const root = await reference()
  const workspace = await open(root, { watch: false })
  const run = (command: string, ...args: unknown[]) => workspace.run('research', command, ...args)

  await measure('the Explorer, the first time', 2000, () => workspace.explorer(), { times: 1 })
  const notes = join(root, sessionFolder(7), 'notes.yaml')
  let n = 0
  await measure('the Explorer after one changed file', 150, async () => {
    await writeFile(notes, `${await readFile(notes, 'utf8')}# ${n++}\n`)
    await workspace.explorer()
  })

  const study = studyFolder(0)
  const warm = { warmUps: 1 }
  await measure('a synthesis of 21 Findings', 150, () => run('readSynthesis', study), warm)
  await measure(
    'its matrix of Findings and Sessions',
    300,
    () => run('synthesisMatrix', study),
    warm,
  )
  await measure('moving a Finding', 300, () => run('moveFinding', findingId(0), n++ % 20), warm)
  await measure('the board of 150 Insights', 500, () => run('insightBoard'), warm)
  await measure('the home page', 500, () => run('workspaceHome'), warm)
  await measure('where a Study stands', 500, () => run('journey', { study }), warm)
}
