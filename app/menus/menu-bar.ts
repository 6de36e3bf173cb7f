import type { App } from '../app'
import { installCli } from '../cli-launcher'
import { open } from '../open-workspace'
import type { Menu, MenuItem } from '../platform/platform'
import { checkForUpdatesFromMenu } from '../updates/updates'
import { createDialog, openDialog } from '../workspace-dialogs'
import { legalItems, openNotices } from './legal'
import { tellFailure } from './tell-failure'

const LINE: MenuItem = { separator: true }

const SECTIONS = [
  ['home', 'Home'],
  ['studies', 'Studies'],
  ['insights', 'Insights'],
  ['skills', 'Skills'],
  ['files', 'Files'],
  ['library', 'Machine Room'],
]

/** Builds the menu bar with the Workspaces opened lately. */
export async function showMenuBar(app: App): Promise<void> {
  app.platform.setMenuBar(menuBar(app, await app.state.recentRoots()))
}

export function menuBar(app: App, recent: readonly string[]): Menu[] {
  /** The page carries it out, and knows whether it can. */
  const command = (label: string, id: string, key?: string): MenuItem => ({
    label,
    key,
    click: () => app.push('menu:command', id),
  })
  const notices: MenuItem = { label: 'Acknowledgements', click: () => openNotices(app) }

  return [
    {
      label: 'Quillmoor',
      items: [
        { standard: 'about' },
        { label: 'Check for Updates…', click: () => checkForUpdatesFromMenu(app) },
        notices,
        LINE,
        command('Settings…', 'settings.open', 'Cmd+,'),
        LINE,
        { label: 'Install “quillmoor” Command in PATH…', click: () => installCli(app) },
        LINE,
        { standard: 'services' },
        LINE,
        { standard: 'hide' },
        { standard: 'hideOthers' },
        { standard: 'showAll' },
        LINE,
        { standard: 'quit' },
      ],
    },
    {
      label: 'File',
      items: [
        {
          label: 'New Workspace…',
          key: 'Cmd+Shift+N',
          click: () => tellFailure(app, 'Couldn’t create the Workspace', () => createDialog(app)),
        },
        {
          label: 'Open Folder…',
          key: 'Cmd+O',
          click: () => tellFailure(app, 'Couldn’t open the folder', () => openDialog(app)),
        },
        command('New Study…', 'study.new'),
        command('Import Recording…', 'session.import', 'Cmd+I'),
        command('Copy Linked Recordings into the Workspace', 'session.copyAllIn'),
        command('Share this Workspace…', 'workspace.share'),
        command('Add document…', 'source.add'),
        { label: 'Open Recent', submenu: recentItems(app, recent) },
        LINE,
        command('Save', 'file.save', 'Cmd+S'),
        command('Close Tab', 'tab.close', 'Cmd+W'),
      ],
    },
    {
      label: 'Edit',
      items: [
        command('Undo', 'edit.undo', 'Cmd+Z'),
        { standard: 'redo' },
        LINE,
        { standard: 'cut' },
        { standard: 'copy' },
        { standard: 'paste' },
        { standard: 'pasteAndMatchStyle' },
        { standard: 'delete' },
        { standard: 'selectAll' },
        LINE,
        command('History', 'history.open', 'Cmd+Y'),
      ],
    },
    {
      label: 'View',
      items: [
        command('Command Palette…', 'palette.open', 'Cmd+K'),
        LINE,
        ...SECTIONS.map(([id, label = ''], place) =>
          command(label, `section.${id}`, `Cmd+${place + 1}`),
        ),
        command('Toggle Sidebar', 'explorer.toggle', 'Cmd+B'),
        command('Toggle Terminal', 'terminal.toggle', 'Ctrl+`'),
        LINE,
        { standard: 'reload' },
        { standard: 'developerTools' },
        LINE,
        { standard: 'fullScreen' },
      ],
    },
    {
      label: 'Go',
      items: [command('Back', 'nav.back', 'Cmd+['), command('Forward', 'nav.forward', 'Cmd+]')],
    },
    {
      label: 'Window',
      items: [{ standard: 'minimise' }, { standard: 'zoom' }, LINE, { standard: 'close' }],
    },
    {
      label: 'Help',
      items: [
        command('How Quillmoor works', 'help.howItWorks'),
        command('Working in a Team', 'help.team'),
        notices,
        LINE,
        ...legalItems(app),
      ],
    },
  ]
}

const recentItems = (app: App, recent: readonly string[]): MenuItem[] =>
  recent.length
    ? recent.map((root) => ({
        label: root,
        // A folder that is gone leaves everything as it is.
        click: () => void open(app, root).catch(() => undefined),
      }))
    : [{ label: 'No recent Workspaces', disabled: true }]
