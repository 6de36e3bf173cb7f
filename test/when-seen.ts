import type { Workspace } from '../core/kernel/model/workspace'

/** Makes a change and waits until a watched Workspace has taken it in. */
export async function whenSeen(
  workspace: Workspace,
  path: string,
  change: () => Promise<unknown>,
): Promise<void> {
  const told = new Promise<void>((resolve) => {
    const stop = workspace.onChange((batch) => {
      if (!batch.some((event) => event.path === path)) return
      stop()
      resolve()
    })
  })
  await change()
  await told
  await workspace.indexIdle()
}
