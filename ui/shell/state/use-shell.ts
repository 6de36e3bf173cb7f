/*
 * Joins the window's separate pieces of state into one Shell, through which commands act, and one
 * ShellState, from which the window is drawn. The Shell is built anew on each render and closes
 * over that render's values, so listeners that are registered once reach the newest one through
 * `latest`. When a Workspace opens, the tabs and the agent desk are reset before its facts are
 * stored; a target that waited for it is opened after that. The effects at the end keep the
 * keyboard focus and the Home section in step with docks and tabs.
 */
import { useEffect, useRef, useState } from 'react'
import type { TreeNode } from '../../../core/kernel/model/files'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { onPaletteKey } from '../../desktop/palette-key'
import { inFront } from '../../kit/given-up'
import { useLatest } from '../../kit/use-latest'
import type { EditorHandle, PromptRequest } from '../../kit/view'
import { whenShown } from '../../kit/when-shown'
import { useAgentDesk } from '../agents/use-agent-desk'
import { useAgentWaits } from '../agents/use-agent-waits'
import { runMenuCommand } from '../commands/menu-commands'
import { runViewCommand } from '../commands/run-view-command'
import type { Shell } from '../commands/shell'
import { showSection } from '../commands/show-section'
import { takeStep } from '../commands/take-step'
import { HISTORY, MACHINE_ROOM, SETTINGS } from '../fixed-views'
import { useUndo } from '../history/use-undo'
import { useImports } from '../incoming/use-imports'
import { enterView } from '../navigation/enter-view'
import type { Tabs } from '../navigation/tabs'
import { type FileIndex, indexFiles } from '../palette/find-entries'
import type { Slots } from '../slots'
import { useLayout } from './use-layout'
import { useNavigation } from './use-navigation'
import { useNotices, type WindowNotice } from './use-notices'
import { type OpenWorkspace, useOpenWorkspace } from './use-open-workspace'
import { useRoom } from './use-room'
import { useTabs } from './use-tabs'

/** Dialogs and pages over the window, by name. */
export type Overlay =
  'share' | 'team-guide' | 'welcome' | 'privacy' | 'conflicts' | 'merge' | 'names'

export interface ShellState {
  open: OpenWorkspace
  tabs: Tabs
  notice: WindowNotice | null
  prompt: PromptRequest | null
  /** Only this one: it may end when another is open already. */
  endPrompt(ended: PromptRequest): void
  /** The files that the palette searches; null while it is closed. */
  palette: FileIndex | null
  closePalette(): void
  reveal: { path: string } | null
  overlay: Overlay | null
  setOverlay(overlay: Overlay | null): void
  /**
   * By tab key, as `save` looks them up. The one Map lives as long as the window and is changed in
   * place, so adding an editor draws nothing again.
   */
  editors: Map<string, EditorHandle>
}

/** Paths of all files, in the tree's order. */
const filePaths = (node: TreeNode): string[] =>
  node.kind === 'file' ? [node.path] : (node.children ?? []).flatMap(filePaths)

/** The window's state, and everything that can be done with it. One component owns it. */
export function useShell(slots: Slots): [Shell, ShellState] {
  const [notice, notices] = useNotices()
  // A ref because of a circle: the answer comes from the desk, and the desk needs the layout. It
  // is filled further down on each render, and useRoom reads it only when a media query changes.
  const agentWaits = useRef(false)
  // `chosen` is the layout as it was picked; `layout` also folds docks for want of room. Commands
  // go through `layout`, whose setters first bring back a dock that stands back.
  const chosen = useLayout()
  const layout = useRoom(chosen, agentWaits)
  const [tabs, tabActions] = useTabs()
  // Runs from an event after rendering, which is why it can use `desk` although that is declared
  // further down.
  const open = useOpenWorkspace(() => {
    tabActions.reset()
    desk.reset()
  })
  const { workspace } = open
  // An open folder may not be set up yet. Until it is, newStudy, showHistory and share do nothing,
  // while Settings need only the folder.
  const ready = workspace?.scaffolded ?? false
  const [prompt, setPrompt] = useState<PromptRequest | null>(null)
  const [palette, setPalette] = useState<FileIndex | null>(null)
  const [reveal, setReveal] = useState<{ path: string } | null>(null)
  const [overlay, setOverlay] = useState<Overlay | null>(null)
  const editors = useRef(new Map<string, EditorHandle>())

  const front = tabs.open.find(({ key }) => key === tabs.front)
  // Hands over a way to open the front view again, with nothing but its id, ref and title. A
  // file's tab has no view, so what was handed over before isn't replaced.
  useEffect(() => {
    if (!front?.view) return
    const { id, ref, title } = front.view
    inFront(() => tabActions.openView({ id, ref, title }))
  }, [front, tabActions])
  const undo = useUndo({
    ready,
    notices,
    onGone: tabActions.closeRecord,
    onFileGone: tabActions.closeFiles,
  })
  const desk = useAgentDesk({
    workspace,
    opening: !open.known,
    skills: open.skills ?? [],
    notices,
    paneShown: !layout.terminalFolded,
    // A press unfolds the pane even in a narrow window. Otherwise only the choice changes: with
    // `noTerminal` true in useRoom, `false || true` keeps the pane folded until there is room.
    onShowPane: (pressed = true) => (pressed ? layout : chosen).foldTerminal(false),
  })
  agentWaits.current = useAgentWaits(desk.agents.status)
  const imports = useImports({
    workspace,
    frontStudy: front?.view?.id === 'research.study' ? front.view.ref : undefined,
    slots,
    notices,
    onOpen: tabActions.openShow,
    onShowAgain: tabActions.showAgain,
    onPrompt: setPrompt,
  })

  // Starts the work without waiting for it; a rejection ends as an error notice.
  const tryTo = (work: () => Promise<unknown>) => {
    work().catch(notices.failed)
  }

  const shell: Shell = {
    workspace,
    ready,
    front,
    slots,
    tabs: tabActions,
    layout,
    notices,
    imports,
    undo,
    desk,
    prompt: setPrompt,

    newWorkspace: () => tryTo(() => quillmoor.workspace.createDialog()),
    openFolder: () => tryTo(() => quillmoor.workspace.openDialog()),
    openSample: () => tryTo(() => quillmoor.workspace.openSample()),
    openRecent: (root) => {
      quillmoor.workspace.openPath(root).catch(() => notices.failed(`Can't open ${root}`))
    },
    setUpFolder: () => tryTo(() => quillmoor.workspace.scaffold()),
    newStudy: () => {
      if (!ready) return
      setPrompt({
        title: 'New Study',
        label: 'Name',
        confirm: 'Create Study',
        // A failed creation isn't caught here: the promise rejects for whoever called onSubmit,
        // and no tab opens.
        onSubmit: async (name) => {
          const study = await quillmoor.run('research', 'createStudy', name)
          tabActions.openView({ id: 'research.study', ref: studyRef(study), title: study.name })
        },
      })
    },
    openPalette: () => {
      open.reloadSkills()
      // The commands show at once, the files as soon as they are read.
      setPalette((last) => last ?? indexFiles([]))
      if (!workspace) return
      // Closing the palette sets null and `last &&` leaves null as it is, so a late answer can't
      // open it again. If the tree can't be read, the commands stay without files.
      quillmoor.workspace
        .tree()
        .then((tree) => setPalette((last) => last && indexFiles(filePaths(tree))))
        .catch(() => {})
    },
    showSection: (section) => showSection(shell, section),
    // On Home this leads back to the last section and shows it, rather than hiding a sidebar.
    toggleSidebar: () => {
      if (layout.section === 'home') {
        layout.goTo(layout.sidebar)
        layout.hideSidebar(false)
      } else layout.hideSidebar(!layout.sidebarHidden)
    },
    toggleTerminal: () => layout.foldTerminal(!layout.terminalFolded),
    showHistory: () => {
      if (ready) tabActions.openView(HISTORY)
    },
    showSettings: () => {
      if (workspace) tabActions.openView(SETTINGS)
    },
    showUpdates: () => {
      if (!workspace) return
      tabActions.openView(SETTINGS)
      // openView only asks for the tab, so the section may not be drawn yet and scrolling has to
      // wait for it.
      whenShown('#settings-updates', (section) => section.scrollIntoView({ block: 'start' }))
    },
    openMachineRoom: () => {
      layout.goTo('library')
      layout.hideSidebar(false)
      if (ready) tabActions.openView(MACHINE_ROOM)
    },
    share: () => {
      if (ready) setOverlay('share')
    },
    showTeamGuide: () => setOverlay('team-guide'),
    showOnboarding: setOverlay,
    save: () => {
      const editor = front && editors.current.get(front.key)
      if (editor) tryTo(() => editor.save())
    },
    reveal: (path) => {
      layout.goTo('files')
      layout.hideSidebar(false)
      // A new object each time, so that revealing the same path twice still counts as a change.
      setReveal({ path })
    },
    takeStep: (step) => takeStep(shell, step),
    runCommand: (id, arg) => {
      runViewCommand(shell, open.skills?.map(({ name }) => name) ?? [], id, arg)
    },
  }

  const latest = useLatest(shell)
  useEffect(() => {
    const stops = [
      quillmoor.onMenuCommand((command) => runMenuCommand(latest.current, command)),
      onPaletteKey(() => latest.current.openPalette()),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [latest])
  useNavigation(workspace !== null, tabActions)

  // A dock that folds takes the keyboard with it: the view in front gets it.
  const { terminalFolded, sidebarHidden } = layout
  useEffect(() => {
    const { activeElement } = document
    // Focus falls to the body when its element is removed; one that is merely hidden may keep it,
    // which checkVisibility finds out.
    const lost = activeElement === document.body || !activeElement?.checkVisibility()
    if ((terminalFolded || sidebarHidden) && lost) enterView()
  }, [terminalFolded, sidebarHidden])

  // Whatever comes to the front ends Home.
  const { goTo, section, sidebar } = layout
  // The section is watched too, so Home lasts only while no tab is in front: going there without
  // clearing `tabs.front` is undone at once.
  useEffect(() => {
    if (tabs.front !== null && section === 'home') goTo(sidebar)
  }, [tabs.front, section, sidebar, goTo])

  return [
    shell,
    {
      open,
      tabs,
      notice,
      prompt,
      endPrompt: (ended) => setPrompt((now) => (now === ended ? null : now)),
      palette,
      closePalette: () => setPalette(null),
      reveal,
      overlay,
      setOverlay,
      editors: editors.current,
    },
  ]
}
