/*
 * Builds the window from what useShell returns: the shell, through which things are done, and the
 * state behind it. Hooks come first, then the objects that the views receive, then the layout,
 * where title bar, sidebar, tabs, terminal and overlays get their handlers from the same two
 * sources. Work that needs a Workspace in full goes by readyRoot, which is null until then. The
 * agent bridge and the tab services are memoised, so a render of the window alone doesn't hand the
 * views new objects.
 */
import { type ReactNode, useMemo } from 'react'
import { LeftWords } from '../kit/draft/LeftWords'
import './app.css'
import { useStable } from '../kit/use-stable'
import { ViewPage } from '../kit/ViewPage'
import type { AgentBridge, Views } from '../kit/view'
import { Explorer } from './explorer/Explorer'
import { ResizableDock } from './frame/ResizableDock'
import { SectionRail } from './frame/SectionRail'
import { StatusBar } from './frame/StatusBar'
import { TitleBar } from './frame/TitleBar'
import { useDrops } from './incoming/use-drops'
import { useResearchJourney } from './journey/use-research-journey'
import { useScrollKeys } from './navigation/enter-view'
import { SessionNumbers } from './navigation/SessionNumbers'
import { StartScreen } from './navigation/StartScreen'
import { TeamBars } from './navigation/TeamBars'
import { useStrandedNotes } from './navigation/use-stranded-notes'
import { type TabServices, ViewsArea } from './navigation/ViewsArea'
import { WorkspaceHome } from './navigation/WorkspaceHome'
import { Overlays } from './Overlays'
import { usePresence } from './presence/use-presence'
import { UpdateNotice } from './settings/UpdateNotice'
import type { Slots } from './slots'
import { useShell } from './state/use-shell'
import { useStartChoice } from './state/use-start-choice'
import { useFocusReport, useMouseButtons, useMovedFiles, useStudyNames } from './state/use-tabs'

interface AppProps {
  /** Handed in by the entry point: views import the shell, not the other way round. */
  views: Views
  /**
   * Components such as SharingChip that the window draws without importing them; it knows their
   * type alone.
   */
  slots: Slots
  /** The app's menus, for the title bar. */
  menuBar?: ReactNode
}

/** The window. */
export function MainWindow({ views, slots, menuBar }: AppProps) {
  // Two things here are called tabs: `tabs` from the shell opens, moves and closes them, while
  // `state.tabs` tells which one is in front. Take care which of the two a child expects.
  const [shell, state] = useShell(slots)
  const { workspace, ready, front, tabs, layout, notices, desk, imports } = shell
  const { open } = state
  const root = workspace?.root
  // The root, but not before the Workspace is ready. Presence, stranded notes, Session numbers and
  // the team bars all take this one, so none of them starts on a folder that is still opening.
  const readyRoot = ready && root !== undefined ? root : null
  // Where nobody else can come, nobody is looked for.
  const presence = usePresence(workspace?.shared ? readyRoot : null)
  // An empty list of skills counts as known here, null doesn't. The function that comes back is
  // called by Overlays when the set-up is done.
  const askStart = useStartChoice(shell, open.skills !== null)
  useMouseButtons(tabs)
  useScrollKeys()
  useMovedFiles(state.tabs, tabs, state.editors)
  useStudyNames(open.studies, state.tabs, tabs)
  useFocusReport(root, front)
  useStrandedNotes(readyRoot, state.tabs.open)
  // `ready` has three values: null without a Workspace, false while one isn't ready, true after
  // that. The handlers sit on the outermost element, so files can be dropped on any part of the
  // window.
  const drops = useDrops({
    ready: workspace ? ready : null,
    importing: imports.busy,
    onFiles: imports.drop,
    onTerminalFiles: desk.typePaths,
    onSkill: desk.runSkill,
  })

  // Called once for the whole window, so that the home page and the views' agent bridge show the
  // same next step, and the sidebar and the palette run skills the same way.
  const journey = useResearchJourney(shell, open)
  const { status } = desk.agents
  // It takes both a terminal and an agent in it; with one of them null, the views are told that no
  // agent is ready.
  const agentRuns = status.terminalId !== null && status.agentId !== null
  // Memoised because the fallback `[]` and the result of `map` are new arrays each time, which
  // would make a new agent bridge on each render.
  const skillNames = useMemo(() => (open.skills ?? []).map(({ name }) => name), [open.skills])
  const ask = useStable((text: string) => void desk.typeForAgent(() => text))
  const connect = useStable(desk.openSetup)
  // Goes by a skill's name and straight to the desk, unlike journey.runSkill, which Overlays calls
  // with a path.
  const runSkill = useStable((name: string, context?: string) => void desk.runSkill(name, context))
  const agent = useMemo<AgentBridge>(
    () => ({
      ready: agentRuns,
      ask,
      connect,
      skills: skillNames,
      runSkill,
      next: journey.next,
    }),
    [agentRuns, ask, connect, skillNames, runSkill, journey.next],
  )

  const runCommand = useStable(shell.runCommand)
  const { editors } = state
  const services = useMemo<TabServices>(
    () => ({
      tabs,
      onPrompt: shell.prompt,
      onError: notices.failed,
      onCommand: runCommand,
      // An editor registers under its tab's key, and a call without one takes the entry out again.
      // useMovedFiles above works with the same collection, so an entry left behind would stand
      // for an editor that is gone.
      onEditor: (key, editor) => {
        if (editor) editors.set(key, editor)
        else editors.delete(key)
      },
    }),
    [tabs, shell.prompt, notices, runCommand, editors],
  )

  // A folded terminal is laid out as if it were at the bottom, even when its place is on the
  // right: 'right' and folded gives false, hence the stacked class, the y axis and the bottom size
  // preference. The dock's key follows this value too, so React mounts it anew instead of carrying
  // a width over as a height.
  const docked = layout.terminalAt === 'right' && !layout.terminalFolded
  // Without a Workspace this is the start screen, and nothing at all until `open.known`. A ready
  // Workspace gets its home page, keyed by root so that no state of the last one stays. Before it
  // is ready, a plain page with its name stands in.
  const home = !workspace ? (
    open.known && <StartScreen shell={shell} recent={open.recent} />
  ) : ready ? (
    <WorkspaceHome
      key={workspace.root}
      name={workspace.name}
      next={journey.next}
      onNewStudy={shell.newStudy}
      onOpen={tabs.openShow}
      onShowHistory={shell.showHistory}
    />
  ) : (
    <ViewPage
      visible
      title={workspace.name}
      facts="Pick a file under Files, or launch an agent in the terminal."
    />
  )

  return (
    <div className="qm-window" {...drops.handlers}>
      <TitleBar
        menuBar={menuBar}
        shell={shell}
        tabs={state.tabs}
        sharing={
          ready &&
          workspace && (
            <slots.SharingChip
              workspace={workspace}
              onShare={shell.share}
              onTerminal={desk.prepareInstall}
              onNames={() => state.setOverlay('names')}
              changes={presence.changes}
              now={presence.now}
            />
          )
        }
      />
      <UpdateNotice />
      <div className="qm-body">
        <SectionRail shell={shell} />
        <ResizableDock
          axis="x"
          edge="end"
          prefKey="layout.explorer"
          label="Sidebar"
          className="qm-dock-explorer"
          hidden={layout.sidebarHidden || layout.section === 'home'}
        >
          <Explorer
            workspace={workspace}
            opening={!open.known}
            section={layout.sidebar}
            front={state.tabs.front}
            reveal={state.reveal}
            presence={presence}
            skills={journey.skillsPane}
            onNewStudy={shell.newStudy}
            onOpenFile={tabs.openFile}
            onOpenView={tabs.openView}
            onOpenFolder={shell.openFolder}
            onNewWorkspace={shell.newWorkspace}
            onAskAgent={desk.askAgent}
            onRunSkill={journey.runSkill}
            onRenamed={tabs.moveFiles}
            onTrashed={(path, at, records) => {
              // The undo is noted first, then the tabs on the path close, then those of each
              // record that came with it.
              shell.undo.trashed(path, at)
              tabs.closeFiles(path)
              for (const record of records) tabs.closeRecord(record)
              // It may still offer to show what was just imported.
              notices.end()
            }}
            onStudyTab={() => {
              // The sidebar is hidden at home, so the section has to change for it to appear. In
              // another section the researcher's choice stays.
              if (layout.section === 'home') layout.goTo('studies')
            }}
            onCommand={shell.runCommand}
            onError={notices.failed}
            onHide={() => layout.hideSidebar(true)}
          />
        </ResizableDock>
        <div className={docked ? 'qm-work' : 'qm-work qm-work-stacked'}>
          <ViewsArea
            tabs={state.tabs}
            views={views}
            services={services}
            agent={agent}
            skills={open.skills ?? []}
            home={home}
            bars={
              <>
                <LeftWords onInfo={notices.showInfo} />
                {readyRoot && <SessionNumbers key={readyRoot} onOpenFile={tabs.openFile} />}
                <TeamBars shell={shell} state={state} presence={presence} root={readyRoot} />
              </>
            }
          />
          <ResizableDock
            key={docked ? 'right' : 'bottom'}
            axis={docked ? 'x' : 'y'}
            disabled={layout.terminalFolded}
            label="Terminals and agent"
            prefKey={docked ? 'layout.terminal.right' : 'layout.terminal.bottom'}
            className={`qm-dock-terminal qm-dock-terminal-${docked ? 'right' : 'bottom'}${layout.terminalFolded ? ' qm-folded' : ''}`}
          >
            {desk.pane({
              dock: layout.terminalAt,
              folded: layout.terminalFolded,
              onToggleDock: layout.toggleDock,
              onFold: layout.foldTerminal,
            })}
          </ResizableDock>
        </div>
      </div>
      <StatusBar shell={shell} notice={state.notice} arrival={open.arrivals[0]} />
      {drops.dropping && (
        <div className="qm-drop-hint">
          Drop files to import them: recordings, transcripts, plans, notes or any document
        </div>
      )}
      <Overlays shell={shell} state={state} onRunSkill={journey.runSkill} onOnboarded={askStart} />
    </div>
  )
}
