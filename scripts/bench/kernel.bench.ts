/*
 * Measures the core on 10,000 files: opening a Workspace, writing into it, and hearing of changes
 * from outside. Reading the files plainly comes first, as a figure to compare with. The later
 * parts use the Workspace opened last.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Workspace } from '../../core/kernel/model/workspace'
import { type Bench, readEveryFile } from './measure'

const FILES = 10_000

export default async function kernel({ measure, reference, open, folder }: Bench): Promise<void> {
  const root = await reference(FILES)
  await measure('reading 10,000 files once', null, () => readEveryFile(root))

  let workspace: Workspace | undefined
  const reopen = async (dataRoot?: string) => {
    await workspace?.close()
    workspace = await open(root, dataRoot ? { dataRoot } : {})
  }
  await measure('opening 10,000 files, the first time', 5000, async () =>
    reopen(await folder('data')),
  )
  await measure('opening 10,000 files, later', 1000, () => reopen(), { warmUps: 1 })

  // TypeScript doesn't see that `reopen` sets the variable and takes it for undefined, hence the
  // cast.
  const open10k = workspace as unknown as Workspace
  for (let n = 0; n < 200; n++) await open10k.writeFile('notes.md', `Entry ${n}`)
  let n = 0
  await measure(
    'first write of an action, with 200 entries',
    50,
    () => open10k.writeFile('notes.md', `Later ${n++}`),
    { times: 21 },
  )

  const changed = () =>
    new Promise<void>((resolve) => {
      const stop = open10k.onChange((batch) => {
        if (!batch.some(({ path }) => path === 'outside.md')) return
        stop()
        resolve()
      })
    })
  // Work left on the index would count into the time below.
  await open10k.indexIdle()
  await measure('an outside change reaches the listeners', 200, async () => {
    // Listening starts before the write, or the change could pass unheard and the wait never end.
    const told = changed()
    await writeFile(join(root, 'outside.md'), `Changed ${n++}`)
    await told
  })
}
