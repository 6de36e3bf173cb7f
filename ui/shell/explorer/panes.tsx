/*
 * Holds the bodies of the sidebar: the folder on disk, the list of Studies and the library's
 * sections. All take the same tree, which carries expansion, naming, flashing rows and teammates,
 * and they change it through its actions. Files and library items go through TreeRows into the
 * recursive RowView, while Studies have flat rows of their own that lead inside through onDrill.
 * The folding of library sections is the exception: it is local state.
 */
import { useState } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import type { ExplorerItem, ExplorerSection } from '../../../core/kernel/model/explorer'
import { Icon } from '../../kit/icons/Icon'
import { PresenceTag } from '../presence/PresenceTag'
import { NameInput } from './NameInput'
import { matesAt } from './presence-marks'
import { RowView } from './RowView'
import { FILES } from './rows'
import type { Tree } from './tree'

/**
 * Starts a tree at depth 0; RowView adds one for each level below. The row keys must be unique
 * within the list, as React tells the rows apart by them.
 */
export const TreeRows = ({
  rows,
  scope,
  tree,
}: {
  rows: readonly ExplorerItem[]
  /**
   * Put before the row's key in the expanded set: FilesPane passes FILES for the folder,
   * LibraryPane the section's id.
   */
  scope: string
  tree: Tree
}) => rows.map((row) => <RowView key={row.key} row={row} scope={scope} depth={0} tree={tree} />)

/** The Workspace folder as it lies on disk. */
export const FilesPane = ({
  workspace,
  files,
  tree,
}: {
  workspace: WorkspaceInfo
  /**
   * Null means there is no list yet to judge: no rows, but no word of an empty folder either.
   */
  files: readonly ExplorerItem[] | null
  tree: Tree
}) => (
  <>
    {tree.naming && tree.naming.kind !== 'rename' && tree.naming.parent === '' && (
      <NameInput
        kind={tree.naming.kind === 'new-folder' ? 'dir' : 'file'}
        depth={0}
        onCommit={tree.actions.endNaming}
        onCancel={() => tree.actions.endNaming(null)}
      />
    )}
    <p className="qm-tree-root qm-cut" title={workspace.root}>
      {workspace.name}
    </p>
    {files?.length === 0 && <p className="qm-tree-hint">This folder is empty.</p>}
    <TreeRows rows={files ?? []} scope={FILES} tree={tree} />
  </>
)

/**
 * Must stay the same for reading and toggling below, as both use it as the key in tree.expanded.
 */
const ARCHIVED = 'studies:archived'

/** All Studies, each with where it stands. */
export function StudiesPane({
  items,
  tree,
  onNewStudy,
  onDrill,
}: {
  /** Null while they are being read. */
  items: readonly ExplorerItem[] | null
  tree: Tree
  onNewStudy(): void
  onDrill(row: ExplorerItem): void
}) {
  // Taken out of the list by identity further down, so the very object found here has to be the
  // one filtered. Without an archive this is undefined and the filter drops nothing.
  const archived = items?.find(({ key, view }) => key === 'archived' && !view)
  // Absent from the set means closed, so the archive is folded until its first toggle.
  const open = tree.expanded.has(ARCHIVED)
  // Gives each row a handler that passes on that row itself, so onDrill also gets the archived
  // Study and not its group.
  const studies = (rows: readonly ExplorerItem[]) =>
    rows.map((row) => <StudyRow key={row.key} row={row} tree={tree} onPress={() => onDrill(row)} />)
  // The order is fixed: new Study, current ones, hint, archive heading, archived ones. With two
  // current Studies and three archived, the heading reads "Archived (3)" and its rows follow only
  // while it is open.
  return (
    <>
      <Item icon="plus" label="New Study…" onPress={onNewStudy} />
      {studies(items?.filter((row) => row !== archived) ?? [])}
      {items?.length === 0 && (
        <p className="qm-tree-hint">
          No Studies yet. A Study holds one piece of research: its plan, Sessions, synthesis and
          reports. Recordings that already lie in this folder come in from Files: open one there,
          and import it.
        </p>
      )}
      {archived && (
        <Item
          icon={open ? 'chevron-down' : 'chevron-right'}
          label={`Archived (${archived.children?.length ?? 0})`}
          expanded={open}
          onPress={() => tree.actions.toggle(ARCHIVED)}
        />
      )}
      {archived && open && studies(archived.children ?? [])}
    </>
  )
}

/** A row that is no file, folder or view. */
const Item = ({
  icon,
  label,
  expanded,
  onPress,
}: {
  icon: string
  label: string
  /**
   * Undefined and false differ: false announces a closed group, undefined a row that can't fold.
   */
  expanded?: boolean
  onPress(): void
}) => (
  <div className="qm-row qm-row-plain">
    <div
      role="treeitem"
      tabIndex={-1}
      aria-level={1}
      aria-expanded={expanded}
      aria-selected={false}
      onClick={onPress}
      onKeyDown={(event) => {
        // A div gets no click from the keyboard by itself, unlike a button, so both keys are
        // handled here.
        if (event.key === 'Enter' || event.key === ' ') onPress()
      }}
    >
      <Icon name={icon} size={14} />
      <span>{label}</span>
    </div>
  </div>
)

/**
 * Always asks for teammates as if folded, because the Study's contents aren't listed below it;
 * someone in one of its Sessions is named on this row. It flashes only if it has a path that is in
 * tree.flashing.
 */
const StudyRow = ({ row, tree, onPress }: { row: ExplorerItem; tree: Tree; onPress(): void }) => (
  <div
    className={`qm-row qm-row-plain qm-row-study${row.path && tree.flashing.has(row.path) ? ' qm-flash' : ''}`}
    data-path={row.path}
    title={row.path}
  >
    <div
      role="treeitem"
      tabIndex={-1}
      aria-level={1}
      aria-selected={false}
      onClick={onPress}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') onPress()
      }}
    >
      <Icon name="research" size={14} />
      <span className="qm-study-lines">
        <span className="qm-cut">{row.label}</span>
        {row.detail && (
          <span className="qm-row-detail qm-cut" title={row.detail}>
            {row.detail}
          </span>
        )}
      </span>
      <PresenceTag people={matesAt(tree.others, row, true)} now={tree.now} />
    </div>
  </div>
)

/** The Machine Room's sections, each under a heading that folds it. */
export function LibraryPane({
  sections,
  tree,
}: {
  sections: readonly ExplorerSection[]
  tree: Tree
}) {
  // Starts empty, so all sections are open at first, and the choice is gone once the pane
  // unmounts.
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  // Works from the state React passes in, so two quick toggles of one id cancel out instead of
  // both starting from the same old set.
  const toggle = (id: string) =>
    setFolded((now) =>
      now.has(id) ? new Set([...now].filter((each) => each !== id)) : new Set([...now, id]),
    )
  // Sections for other panes are dropped before drawing. A folded one keeps its heading and count,
  // but its rows and its hint aren't rendered at all.
  return sections
    .filter(({ pane }) => pane === 'library')
    .map(({ id, label, items, empty }) => (
      // biome-ignore lint/a11y/useSemanticElements: a group within the tree
      <div key={id} role="group" aria-label={label} className="qm-library-section">
        <button
          type="button"
          role="treeitem"
          tabIndex={-1}
          aria-level={1}
          aria-expanded={!folded.has(id)}
          aria-selected={false}
          onClick={() => toggle(id)}
        >
          <span className="qm-row-chevron">
            <Icon name={folded.has(id) ? 'chevron-right' : 'chevron-down'} size={12} />
          </span>
          {label}
          {items.length > 0 && <span className="qm-row-detail">{items.length}</span>}
        </button>
        {!folded.has(id) && (
          <>
            <TreeRows rows={items} scope={id} tree={tree} />
            {items.length === 0 && empty && <p className="qm-tree-hint">{empty}</p>}
          </>
        )}
      </div>
    ))
}
