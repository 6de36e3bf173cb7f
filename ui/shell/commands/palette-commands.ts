/*
 * Builds the palette's entries from the state of the window at the moment of the call. An entry
 * the menu has too takes its id, key and default label from the shared command table and runs
 * through the menu's action, so both do the same. The others call the shell or the desk directly.
 * Conditions are judged while the list is built, not when an entry is run, so a change of tab,
 * section or folder needs a new list.
 */
import type { RecentWorkspace } from '../../../app/bridge/channels'
import { COMMANDS, type CommandId, SECTIONS } from '../../../app/bridge/channels/commands'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import { canGoForward } from '../navigation/place-history'
import { canGoBack, type Tabs } from '../navigation/tabs'
import type { PaletteEntry } from '../palette/find-entries'
import { shortPath } from '../short-path'
import { runMenuCommand } from './menu-commands'
import type { Shell } from './shell'

/** Views whose text is edited in place, so that Save means something there. */
const EDITOR_VIEWS = ['research.plan', 'research.guide', 'research.survey']

interface Known {
  /**
   * Those marked missing, and the folder that is open now, are left out of the list.
   */
  recent: readonly RecentWorkspace[]
  /**
   * Listed in the order given, whatever is open, so the caller decides which skills are offered by
   * what it passes.
   */
  skills: readonly SkillInfo[]
  /**
   * Needed beside the shell's own `tabs`, which holds the actions: whether Back and Forward are
   * possible is read from this state.
   */
  tabs: Tabs
  /**
   * Gets the skill's `path`, not its name or title.
   */
  onRunSkill(path: string): void
}

/** Everything the palette offers now, in the order it lists it. */
export function paletteCommands(shell: Shell, known: Known): PaletteEntry[] {
  const { workspace, ready, front, layout, desk } = shell
  const { tabs, recent, skills, onRunSkill } = known
  // `open` asks for any folder, `ready` for one set up as a Workspace. A plain folder thus gets
  // terminals, sections and settings, and the offer to set it up, but no Study, import or History
  // entries.
  const open = workspace !== null
  // Home counts as having no sidebar, so there the toggle is labelled Show sidebar even if
  // `sidebarHidden` is false.
  const sidebarShows = !layout.sidebarHidden && layout.section !== 'home'
  // A tab without a view is a plain file, which can be saved; a tab with a view counts only if its
  // id is in the list above. With no tab in front this is undefined, and Save isn't listed.
  const editing = front && (!front.view || EDITOR_VIEWS.includes(front.view.id))
  /** Listed only while it can be done. */
  const when = (possible: unknown, ...commands: PaletteEntry[]) => (possible ? commands : [])
  /** One that the menu bar has too, maybe in other words. */
  const command = (id: CommandId, label = COMMANDS[id].label): PaletteEntry => ({
    ...COMMANDS[id],
    id,
    label,
    // Looked up by id when run, so a changed label such as Open folder… has no effect on what
    // happens.
    run: () => runMenuCommand(shell, id),
  })

  // Order matters, as the palette shows the entries in this sequence. An entry whose condition
  // fails spreads an empty array and leaves no gap.
  return [
    command('workspace.new'),
    command('folder.open', 'Open folder…'),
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
      command('study.new'),
      command('session.import', 'Import recording…'),
      command('source.add'),
    ),
    ...when(front && !front.view, {
      id: 'agent.askFile',
      label: 'Ask agent about this file',
      // The entry is built even when `when` then drops it, and the check outside doesn't narrow
      // `front` in here, so it is tested again.
      run: () => front && desk.askAgent(front.key),
    }),
    ...skills.map(({ path, title }) => ({
      id: `skill:${path}`,
      label: `Run skill: ${title}`,
      run: () => onRunSkill(path),
    })),
    ...when(editing, command('file.save', 'Save file')),
    ...when(front, command('tab.close', 'Close tab')),
    ...when(canGoBack(tabs), command('nav.back', 'Go back')),
    ...when(canGoForward(tabs.history), command('nav.forward', 'Go forward')),
    ...when(open, ...SECTIONS.map(({ id, label }) => command(`section.${id}`, `Go to ${label}`))),
    ...when(ready, command('history.open', 'Show History')),
    ...when(open, command('settings.open', 'Settings')),
    ...when(ready, {
      // The menu's own Undo takes back typing while the researcher is in a text field.
      id: 'history.undo',
      label: 'Undo my last change',
      key: COMMANDS['edit.undo'].key,
      run: shell.undo.undoLatest,
    }),
    ...when(open, { id: 'terminal.new', label: 'New terminal', run: desk.newShell }),
    ...when(
      open,
      ...desk.agents.installed.map(({ id, name }) => ({
        id: `agent.launch.${id}`,
        label: `Launch ${name} here`,
        // The agent's id is bound per entry, so this launches the one named in the label,
        // whichever is preferred or running.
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
    command('help.howItWorks'),
    command('help.team'),
    command('explorer.toggle', sidebarShows ? 'Hide sidebar' : 'Show sidebar'),
    command('terminal.toggle', layout.terminalFolded ? 'Expand terminal' : 'Collapse terminal'),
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
