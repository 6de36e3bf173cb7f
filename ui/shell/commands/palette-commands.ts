import type { RecentWorkspace } from '../../../app/bridge/channels'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import { canGoBack, canGoForward, type PlaceHistory } from '../navigation/place-history'
import { SECTIONS } from '../sections'
import { shortPath } from '../short-path'
import { enterSection } from './enter-section'
import type { Shell } from './shell'

export interface PaletteCommand {
  id: string
  label: string
  /** The key that does the same. */
  hint?: string
  detail?: string
  run(): void
}

/** Views whose text is edited in place, so that Save means something there. */
const EDITOR_VIEWS = ['research.plan', 'research.guide', 'research.survey']

interface Known {
  recent: readonly RecentWorkspace[]
  skills: readonly SkillInfo[]
  history: PlaceHistory
  onRunSkill(path: string): void
}

/** Everything the palette offers now, in the order it lists it. */
export function paletteCommands(shell: Shell, known: Known): PaletteCommand[] {
  const { workspace, ready, front, tabs, layout, imports, desk } = shell
  const { history, recent, skills, onRunSkill } = known
  const open = workspace !== null
  const sidebarShows = !layout.sidebarHidden && layout.section !== 'home'
  const editing = front && (!front.view || EDITOR_VIEWS.includes(front.view.id))
  /** Listed only while it can be done. */
  const when = (possible: unknown, ...commands: PaletteCommand[]) => (possible ? commands : [])

  return [
    { id: 'workspace.new', label: 'New Workspace…', hint: '⇧⌘N', run: shell.newWorkspace },
    { id: 'folder.open', label: 'Open folder…', hint: '⌘O', run: shell.openFolder },
    {
      id: 'workspace.sample',
      label: 'Open the sample Study',
      detail: 'A made-up Study in Documents/Quillmoor Sample',
      run: shell.openSample,
    },
    ...when(open && !ready, {
      id: 'workspace.scaffold',
      label: 'Set up this folder as a Workspace',
      run: shell.setUpFolder,
    }),
    ...recent
      .filter(({ root, missing }) => !missing && root !== workspace?.root)
      .map(({ root, name }) => ({
        id: `recent:${root}`,
        label: `Open recent: ${name}`,
        detail: shortPath(root),
        run: () => shell.openRecent(root),
      })),
    ...when(
      ready,
      { id: 'research.newStudy', label: 'New Study…', run: shell.newStudy },
      {
        id: 'research.importRecording',
        label: 'Import recording…',
        hint: '⌘I',
        run: () => imports.importRecording(),
      },
      { id: 'research.addSource', label: 'Add document…', run: () => imports.addSource() },
    ),
    ...when(front && !front.view, {
      id: 'agent.askFile',
      label: 'Ask agent about this file',
      run: () => front && desk.askAgent(front.key),
    }),
    ...skills.map(({ path, title }) => ({
      id: `skill:${path}`,
      label: `Run skill: ${title}`,
      run: () => onRunSkill(path),
    })),
    ...when(editing, { id: 'file.save', label: 'Save file', hint: '⌘S', run: shell.save }),
    ...when(front, {
      id: 'tab.close',
      label: 'Close tab',
      hint: '⌘W',
      run: () => front && tabs.close(front.key),
    }),
    ...when(canGoBack(history), {
      id: 'nav.back',
      label: 'Go back',
      hint: '⌘[',
      run: tabs.goBack,
    }),
    ...when(canGoForward(history), {
      id: 'nav.forward',
      label: 'Go forward',
      hint: '⌘]',
      run: tabs.goForward,
    }),
    ...when(
      open,
      ...SECTIONS.map(({ id, label }, index) => ({
        id: `section.${id}`,
        label: `Go to ${label}`,
        hint: `⌘${index + 1}`,
        run: () => enterSection(shell, id),
      })),
    ),
    ...when(ready, {
      id: 'history.open',
      label: 'Show History',
      hint: '⌘Y',
      run: shell.showHistory,
    }),
    ...when(open, { id: 'settings.open', label: 'Settings', hint: '⌘,', run: shell.showSettings }),
    ...when(ready, {
      id: 'history.undo',
      label: 'Undo my last change',
      hint: '⌘Z',
      run: shell.undo.undoLatest,
    }),
    ...when(open, { id: 'terminal.new', label: 'New terminal', run: desk.newShell }),
    ...when(
      open,
      ...desk.agents.installed.map(({ id, name }) => ({
        id: `agent.launch.${id}`,
        label: `Launch ${name} here`,
        run: () => void desk.launchAgent(id),
      })),
    ),
    { id: 'agent.setup', label: 'Connect an agent…', run: desk.openSetup },
    {
      id: 'app.privacy',
      label: 'Privacy: what stays on this Mac',
      run: () => shell.showOnboarding('privacy'),
    },
    {
      id: 'app.welcome',
      label: 'Show the welcome again',
      run: () => shell.showOnboarding('welcome'),
    },
    { id: 'help.howItWorks', label: 'How Quillmoor works', run: desk.howItWorks },
    { id: 'help.team', label: 'Working in a Team', run: shell.showTeamGuide },
    {
      id: 'explorer.toggle',
      label: sidebarShows ? 'Hide sidebar' : 'Show sidebar',
      hint: '⌘B',
      run: shell.toggleSidebar,
    },
    {
      id: 'terminal.toggle',
      label: layout.terminalFolded ? 'Expand terminal' : 'Collapse terminal',
      hint: '⌃`',
      run: shell.toggleTerminal,
    },
    {
      id: 'terminal.dock',
      label:
        layout.terminalAt === 'right'
          ? 'Dock terminal at the bottom'
          : 'Dock terminal on the right',
      run: layout.toggleDock,
    },
  ]
}
