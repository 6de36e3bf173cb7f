import { entryOf } from '../../core/kernel/workspace-path'
import type { App } from '../app'
import type { ItemAction } from '../bridge/channels'
import { NoWorkspaceError } from '../bridge/handler'
import type { MenuItem } from '../platform/platform'
import { studyRecordingItems } from './study-recordings'
import { tellFailure } from './tell-failure'

const LINE: MenuItem = { separator: true }
const SKILL = /^skills\/[^/]+(\/SKILL\.md)?$/

/**
 * Shows the menu of a row in the sidebar; an empty path is the Workspace itself. Gives the action
 * that the page carries out, or null when the menu has done it or was dismissed.
 */
export async function itemMenu(
  app: App,
  path: string,
  kind: 'dir' | 'file',
): Promise<ItemAction | null> {
  let chosen: ItemAction | null = null
  const answer = (label: string, action: ItemAction): MenuItem => ({
    label,
    click() {
      chosen = action
    },
  })
  const withPath = (label: string, work: (absolute: string) => Promise<void>) => () =>
    tellFailure(app, `${label} didn’t work`, async () => {
      if (!app.workspace) throw new NoWorkspaceError()
      await work((await entryOf(app.workspace.root, path)).absolute)
    })
  const reveal = withPath('Reveal in Finder', (absolute) => app.platform.showInFolder(absolute))
  const copyPath = withPath('Copy Path', (text) => app.platform.copy({ text }))

  const items: MenuItem[] = [
    ...(kind === 'dir'
      ? [answer('New File…', 'new-file'), answer('New Folder…', 'new-folder'), LINE]
      : []),
    ...(await studyRecordingItems(app, path)),
    ...(SKILL.test(path) ? [answer('Run Skill', 'run-skill')] : []),
    answer('Ask Agent About This File', 'ask-agent'),
    LINE,
    // Not awaited: a file manager takes its time to come up.
    { label: 'Reveal in Finder', click: () => void reveal() },
    { label: 'Copy Path', click: copyPath },
    { label: 'Copy Relative Path', click: () => app.platform.copy({ text: path }) },
    ...(path ? [LINE, answer('Rename…', 'rename'), answer('Move to Trash…', 'delete')] : []),
  ]
  await app.platform.showMenu(items)
  return chosen
}
