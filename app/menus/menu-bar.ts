import type { App } from '../app'
import { COMMANDS, type CommandId, SECTIONS } from '../bridge/channels/commands'
import { installCli } from '../cli-launcher'
import { openAsWorkspace } from '../open-workspace'
import type { MenuItem, MenuSpec } from '../platform/platform'
import { checkForUpdatesFromMenu } from '../updates/update-dialogs'
import { createDialog, openDialog } from '../workspace-dialogs'
import { legalItems, openNotices } from './legal'
import { tellFailure } from './tell-failure'

const LINE: MenuItem = { separator: true }

/** Builds the menu bar with the Workspaces opened lately. */
export async function showMenuBar(app: App): Promise<void> {
  app.platform.setMenuBar(menuBar(app, await app.state.recentRoots()))
}

export function menuBar(app: App, recent: readonly string[]): MenuSpec[] {
  /** The page carries out what isn't done here, and knows whether it can. */
  const command = (
    id: CommandId,
    click: () => void | Promise<void> = () => app.push('menu:command', id),
  ): MenuItem => ({ ...COMMANDS[id], click })
  const notices: MenuItem = { label: 'Acknowledgements', click: () => openNotices(app) }

  return [
    {
      label: 'Quillmoor',
      items: [
        { standard: 'about' },
        command('updates.open', () => checkForUpdatesFromMenu(app)),
        notices,
        LINE,
        command('settings.open'),
        LINE,
        { label: 'Install “quillmoor” Command in PATH…', click: () => installCli(app) },
        LINE,
        { standard: 'quit' },
      ],
    },
    {
      label: 'File',
      items: [
        command('workspace.new', () =>
          tellFailure(app, 'Couldn’t create the Workspace', () => createDialog(app)),
        ),
        command('folder.open', () =>
          tellFailure(app, 'Couldn’t open the folder', () => openDialog(app)),
        ),
        command('study.new'),
        command('session.import'),
        command('session.copyAllIn'),
        command('workspace.share'),
        command('source.add'),
        { label: 'Open Recent', submenu: recentItems(app, recent) },
        LINE,
        command('file.save'),
        command('tab.close'),
      ],
    },
    {
      label: 'Edit',
      items: [
        command('edit.undo'),
        { standard: 'redo' },
        LINE,
        { standard: 'cut' },
        { standard: 'copy' },
        { standard: 'paste' },
        { standard: 'pasteAndMatchStyle' },
        { standard: 'delete' },
        { standard: 'selectAll' },
        LINE,
        command('history.open'),
      ],
    },
    {
      label: 'View',
      items: [
        command('palette.open'),
        LINE,
        ...SECTIONS.map(({ id }) => command(`section.${id}`)),
        command('explorer.toggle'),
        command('terminal.toggle'),
        LINE,
        { standard: 'reload' },
        { standard: 'developerTools' },
        LINE,
        { standard: 'fullScreen' },
      ],
    },
    {
      label: 'Go',
      items: [command('nav.back'), command('nav.forward')],
    },
    {
      label: 'Window',
      items: [{ standard: 'minimise' }, { standard: 'zoom' }, LINE, { standard: 'close' }],
    },
    {
      label: 'Help',
      items: [command('help.howItWorks'), command('help.team'), notices, LINE, ...legalItems(app)],
    },
  ]
}

const recentItems = (app: App, recent: readonly string[]): MenuItem[] =>
  recent.length
    ? recent.map((root) => ({
        label: root,
        // A folder that is gone leaves everything as it is.
        click: () => void openAsWorkspace(app, root).catch(() => undefined),
      }))
    : [{ label: 'No recent Workspaces', disabled: true }]
