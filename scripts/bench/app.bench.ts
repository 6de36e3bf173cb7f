/*
 * Measures switching between two large Workspaces in a started app, up to the point where the file
 * tree is there.
 */
import { openAsWorkspace } from '../../app/open-workspace'
import { scriptedPlatform } from '../../app/platform/scripted'
import { startApp } from '../../app/start'
import type { Bench } from './measure'

export default async ({ measure, reference, folder }: Bench) => {
  const app = await startApp(scriptedPlatform(await folder('home')), await folder('data'), {})
  const roots = [await reference(5000), await reference(5000)]
  const switchTo = async (root = '') => {
    await openAsWorkspace(app, root)
    await app.workspace?.tree()
  }
  await measure('to a Workspace of 5,000 files, the first time', 1000, () => switchTo(roots[0]), {
    times: 1,
  })
  // This visit isn't measured. It leaves the second one open, so turn 0 goes back to the first and
  // each later turn is a real switch.
  await switchTo(roots[1])
  let turn = 0
  await measure('to a Workspace of 5,000 files, later', 1000, () => switchTo(roots[turn++ % 2]))
  await app.workspace?.close()
}
