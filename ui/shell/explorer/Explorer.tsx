/*
 * Draws the sidebar for the current section and keeps what its tree needs: which rows are
 * expanded, which flash, and which Study is drilled into. Rows get all of this in one `tree`
 * object and act through its `actions`, which lead to the file actions or back to the props.
 * Expansion keys start with a scope, such as the one for files, so the same path can be open in
 * one list and closed in another. Moves in the Workspace and requests to reveal a path rewrite
 * those keys.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import type { View } from '../../../core/kernel/model/navigation'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Empty } from '../../kit/states'
import { useLatest } from '../../kit/use-latest'
import type { PlacedView } from '../../kit/view'
import { whenShown } from '../../kit/when-shown'
import { onWorkspaceChange } from '../../kit/workspace-changes'
import { listedRecords, missingIn } from '../navigation/listed-records'
import type { Presence } from '../presence/presence'
import type { SidebarId } from '../sections'
import './explorer.css'
import { ExplorerHeader } from './ExplorerHeader'
import { FilesPane } from './FilesPane'
import { LibraryPane } from './LibraryPane'
import { TreeRows } from './RowView'
import { FILES, movedExpansion, STUDIES_SCOPE } from './rows'
import { StudiesPane } from './StudiesPane'
import type { Tree, TreeActions } from './tree'
import { useDrilling } from './use-drilling'
import { pathAndFolders, useExplorerData, useFlashes } from './use-explorer-data'
import { useFileActions } from './use-file-actions'
import { enterTree, useTreeKeys } from './use-tree-keys'

interface ExplorerProps {
  workspace: WorkspaceInfo | null
  /** The last Workspace is still being opened. */
  opening: boolean
  /**
   * Decides which pane shows and, for files, whether `useExplorerData` is told that the files are
   * in view.
   */
  section: SidebarId
  /** Key of the tab in front. */
  front: string | null
  /** A path to show among the files; a new object each time. */
  reveal: { path: string } | null
  presence: Presence
  /** The Skills section's own pane. */
  skills: ReactNode
  onNewStudy(): void
  onOpenFile(path: string): void
  onOpenView(view: PlacedView): void
  onOpenFolder(): void
  onNewWorkspace(): void
  onAskAgent(path: string): void
  onRunSkill(path: string): void
  onRenamed(from: string, to: string): void
  /**
   * The records are those that `recordsAt` below works out for the path.
   */
  onTrashed(path: string, at: number, records: View[]): void
  onStudyTab(): void
  onCommand(id: string, arg: string): void
  onError(problem: unknown): void
  onHide(): void
}

/** The sidebar: what the section holds, as rows that open it. */
export function Explorer(props: ExplorerProps) {
  const { workspace, opening, section, front, reveal, presence, onError } = props
  const root = workspace?.root
  // False without a Workspace as well as for a folder not set up; `pane` tells the two apart by
  // checking `workspace` first.
  const ready = workspace?.scaffolded ?? false
  const { sections, files } = useExplorerData(root, ready, section === 'files')
  const [flashing, flash] = useFlashes()
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set())
  // Null until the sections have been read, and also if none of them is the studies pane. Null
  // items are handed on as such, so the pane can tell them from an empty list.
  const studies = sections?.find(({ pane }) => pane === 'studies') ?? null
  const { study, drillInto, drillOut } = useDrilling(
    root,
    studies?.items ?? null,
    front,
    props.onStudyTab,
  )

  // biome-ignore lint/correctness/useExhaustiveDependencies: another Workspace starts folded
  useEffect(() => setExpanded(new Set()), [root])

  useEffect(
    () =>
      onWorkspaceChange((changes) => {
        // A change with a `from` is a move: its keys are rewritten so that an open folder stays
        // open under its new path. Each update starts from the result of the one before, so
        // several moves in one batch add up. Other changes leave the expansion alone.
        for (const { from, path } of changes)
          if (from !== undefined)
            setExpanded((now) => new Set([...now].map((key) => movedExpansion(key, from, path))))
      }),
    [],
  )

  // Depends on the object's identity, not the path: asking for the same path again brings a new
  // object and so scrolls and flashes again. An equal but reused object would do nothing.
  useEffect(() => {
    if (!reveal) return
    const { path } = reveal
    // Folders above the path have to be open, or its row would never be drawn. They are added to
    // what is open already.
    setExpanded(
      (now) => new Set([...now, ...pathAndFolders(path).map((each) => `${FILES}:${each}`)]),
    )
    flash([path])
    // The row may appear only after the expansion has rendered and the files have loaded, hence
    // the wait. Escaping keeps quotes or backslashes in a file name from breaking the selector.
    whenShown(`.qm-explorer [data-path="${CSS.escape(path)}"]`, (row) =>
      row.scrollIntoView({ block: 'center' }),
    )
  }, [reveal, flash])

  // The Study follows the tab in front, also while another list shows.
  const treeKeys = useTreeKeys(section === 'studies' ? `${section} ${study?.key}` : section)
  const fileActions = useFileActions({
    root,
    onShowFolder: (path) => {
      // The empty path stands for the top of the Workspace, which has no row to expand.
      if (path !== '') setExpanded((now) => new Set([...now, `${FILES}:${path}`]))
      // A new entry at the top is named among the files.
      else if (section !== 'files') props.onCommand('files.reveal', '')
    },
    onOpenFile: props.onOpenFile,
    onRenamed: props.onRenamed,
    recordsAt: (path) =>
      missingIn(listedRecords(sections ?? [], path), listedRecords(sections ?? [])).map(
        ({ view }) => view,
      ),
    onTrashed: props.onTrashed,
    onAskAgent: props.onAskAgent,
    onRunSkill: props.onRunSkill,
    onError,
  })

  // Makes a new set both ways, since React skips the render when it gets the same object back.
  // Using `now` lets two toggles in a row both count.
  const toggle = (key: string) =>
    setExpanded((now) =>
      now.has(key) ? new Set([...now].filter((each) => each !== key)) : new Set([...now, key]),
    )
  const handlers = useLatest<TreeActions>({
    toggle,
    openFile: props.onOpenFile,
    openView: props.onOpenView,
    command: props.onCommand,
    openMenu: fileActions.openMenu,
    rename: fileActions.rename,
    trash: fileActions.trash,
    endNaming: fileActions.endNaming,
  })
  // This object keeps its identity over renders, while each call goes through the ref to the
  // newest handlers. Rows may hold on to it without acting on stale props. Handing out
  // `handlers.current` itself would give them a new object with each render.
  const actions = useMemo<TreeActions>(
    () => ({
      // Read from the ref at the time of the call; taking the function out beforehand would freeze
      // the first render's version.
      toggle: (key) => handlers.current.toggle(key),
      openFile: (path) => handlers.current.openFile(path),
      openView: (view) => handlers.current.openView(view),
      command: (id, arg) => handlers.current.command(id, arg),
      openMenu: (item, kind) => handlers.current.openMenu(item, kind),
      rename: (item) => handlers.current.rename(item),
      trash: (path) => handlers.current.trash(path),
      endNaming: (name) => handlers.current.endNaming(name),
    }),
    [handlers],
  )
  const tree: Tree = {
    expanded,
    flashing,
    naming: fileActions.naming,
    front,
    others: presence.others,
    now: presence.now,
    actions,
  }

  const pane = () => {
    if (!workspace) return null
    // Comes before the check for `ready`, so the files of a folder can be browsed before it is set
    // up.
    if (section === 'files') {
      return <FilesPane workspace={workspace} files={files} tree={tree} />
    }
    if (!ready) return <NotSetUp onError={onError} />
    if (section === 'studies') {
      // With a Study drilled into, its children take the place of the list; `drillOut` in the
      // header brings the list back.
      return study ? (
        <TreeRows rows={study.children ?? []} scope={STUDIES_SCOPE} tree={tree} />
      ) : (
        <StudiesPane
          items={studies?.items ?? null}
          tree={tree}
          onNewStudy={props.onNewStudy}
          onDrill={(row) => {
            // A row without a view has no ref to drill into, so it does nothing. Otherwise the
            // list and the tab in front move to the Study together.
            if (row.view) {
              drillInto(row.view.ref)
              props.onOpenView(row.view)
            }
          }}
        />
      )
    }
    // Insights may consist of several sections, each with its id as scope, so their keys stay
    // apart. What remains goes to the library pane.
    return section === 'insights' ? (
      sections
        ?.filter(({ pane }) => pane === 'insights')
        .map(({ id, items }) => <TreeRows key={id} rows={items} scope={id} tree={tree} />)
    ) : (
      <LibraryPane sections={sections ?? []} tree={tree} />
    )
  }

  return (
    <nav className="qm-explorer" aria-label="Sidebar">
      <ExplorerHeader
        section={workspace || opening ? section : null}
        study={section === 'studies' && ready ? study : undefined}
        front={front}
        onAllStudies={() => {
          drillOut()
          // Waits a frame so that the list of all Studies is drawn before the keyboard enters it;
          // at the time of the click the Study's own rows are still there.
          requestAnimationFrame(enterTree)
        }}
        onOpenView={props.onOpenView}
        onNew={(kind) => fileActions.startNaming({ kind, parent: '' })}
        onHide={props.onHide}
      />
      {!workspace && !opening && (
        <Empty>
          <p>No folder open.</p>
          <Button onClick={props.onNewWorkspace}>New Workspace…</Button>
          <Button onClick={props.onOpenFolder}>Open folder…</Button>
        </Empty>
      )}
      {workspace && section === 'skills' && ready ? (
        props.skills
      ) : (
        <div
          className="qm-tree"
          role="tree"
          aria-label={workspace?.name}
          {...treeKeys}
          onContextMenu={(event) => {
            // Without a Workspace the platform's own menu is left to appear.
            if (!workspace) return
            event.preventDefault()
            // The empty path makes this the menu of the top folder, so it can offer what applies
            // to the Workspace as a whole.
            fileActions.openMenu({ path: '' }, 'dir')
          }}
        >
          {pane()}
        </div>
      )}
    </nav>
  )
}

/**
 * Stands in for the sections that need the standard folders. It holds no state: it goes once
 * `workspace.scaffolded` turns true, and a failed set-up is passed to `onError` and leaves it in
 * place.
 */
const NotSetUp = ({ onError }: Pick<ExplorerProps, 'onError'>) => (
  <Empty>
    <p>
      This folder isn't set up as a Workspace yet. Setting it up adds the standard folders and agent
      instructions; nothing is overwritten.
    </p>
    <Button kind="primary" onClick={() => quillmoor.workspace.scaffold().catch(onError)}>
      Set up as Workspace
    </Button>
  </Empty>
)
