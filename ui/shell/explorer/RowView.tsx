/*
 * Draws the tree's rows recursively and turns clicks and keys on them into calls on the tree's
 * actions. RowView works out from the shared tree what holds for one row (open, in front, being
 * renamed, who is there) and hands the results to the memoized Row as plain props. While a row is
 * renamed, a name field takes its place; a new entry's field stands below its folder, ahead of the
 * children. Expansion isn't kept here: it is read from the tree and changed through its toggle
 * action.
 */
import { type CSSProperties, memo } from 'react'
import { basename } from '../../../core/base/text'
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { viewKey } from '../../../core/kernel/model/navigation'
import { IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { enterView } from '../navigation/enter-view'
import { PresenceTag } from '../presence/PresenceTag'
import type { Teammate } from '../presence/presence'
import { NameInput } from './NameInput'
import { matesAt } from './presence-marks'
import { expansionKey, iconFor, isExpandable, isOpen } from './rows'
import type { Tree, TreeActions } from './tree'

export const TreeRows = ({
  rows,
  scope,
  tree,
}: {
  rows: readonly ExplorerItem[]
  /**
   * Goes down unchanged to all descendants and is part of their expansion keys, so the same row
   * key in two scopes folds separately.
   */
  scope: string
  tree: Tree
}) => rows.map((row) => <RowView key={row.key} row={row} scope={scope} depth={0} tree={tree} />)

/** A row and, while it is open, everything below it. */
export function RowView({
  row,
  scope,
  depth,
  tree,
}: {
  row: ExplorerItem
  scope: string
  depth: number
  tree: Tree
}) {
  const { naming, front, actions } = tree
  const { path, view } = row
  // False for a row without children, whatever the set holds.
  const open = isOpen(tree.expanded, scope, row)
  const viewInFront = view !== undefined && viewKey(view) === front
  // A new entry goes below the row whose path is its parent. The field shows even while that
  // folder is closed, as it doesn't depend on open.
  const namingHere =
    naming && naming.kind !== 'rename' && row.kind !== 'file' && naming.parent === path
      ? naming
      : null
  return (
    <>
      {naming?.kind === 'rename' && naming.path === path ? (
        <NameInput
          kind={row.kind === 'file' ? 'file' : 'dir'}
          initial={naming.record?.name ?? basename(path)}
          depth={depth}
          onCommit={actions.endNaming}
          onCancel={() => actions.endNaming(null)}
        />
      ) : (
        <Row
          row={row}
          scope={scope}
          depth={depth}
          open={open}
          viewInFront={viewInFront}
          active={viewInFront || (path !== undefined && path === front)}
          flashing={path !== undefined && tree.flashing.has(path)}
          mates={matesAt(tree.others, row, isExpandable(row) && !open)}
          now={tree.others.length > 0 ? tree.now : 0}
          actions={actions}
        />
      )}
      {namingHere && (
        <NameInput
          kind={namingHere.kind === 'new-folder' ? 'dir' : 'file'}
          depth={depth + 1}
          onCommit={actions.endNaming}
          onCancel={() => actions.endNaming(null)}
        />
      )}
      {open &&
        row.children?.map((child) => (
          <RowView key={child.key} row={child} scope={scope} depth={depth + 1} tree={tree} />
        ))}
    </>
  )
}

interface RowProps {
  row: ExplorerItem
  scope: string
  depth: number
  open: boolean
  /** Its own view is the tab in front. */
  viewInFront: boolean
  /**
   * Also true for a row whose path itself is the key in front, as with a file opened without a
   * view.
   */
  active: boolean
  flashing: boolean
  /**
   * With nobody else around, matesAt returns one shared empty array, so this prop stays equal for
   * memo.
   */
  mates: readonly Teammate[]
  /**
   * Passed as 0 while there are no teammates, so that a moving clock doesn't redraw rows that show
   * no one.
   */
  now: number
  /**
   * Needs to keep its identity between renders, or memo redraws each row.
   */
  actions: TreeActions
}

/** Drawn again only when something about it changed: a folder may hold thousands. */
const Row = memo(function Row({
  row,
  scope,
  depth,
  open,
  viewInFront,
  active,
  flashing,
  mates,
  now,
  actions,
}: RowProps) {
  const { path, label, kind, view, detail, add, cloud } = row
  // An empty folder isn't expandable: it gets no chevron and no aria-expanded.
  const expandable = isExpandable(row)
  // False without a path, which turns off both the menu and F2. The record goes along only when
  // the row has a rename command and a view; then the name to edit is the record's, not the last
  // part of the path.
  const renamed = path !== undefined && {
    path,
    ...(row.rename && view && { record: { command: row.rename, ref: view.ref, name: label } }),
  }
  const toggle = () => actions.toggle(expansionKey(scope, row))

  const press = () => {
    // A row with both a view and children folds by its state. Closed and not in front: it unfolds
    // and its view opens. Open but not in front: the view opens and the children stay. Open and in
    // front: it folds.
    const folds = expandable && (!view || !open || viewInFront)
    if (folds) toggle()
    // Comes before the check on folds, so that one press can both unfold the row and open its
    // view.
    if (view && !viewInFront) actions.openView(view)
    else if (folds) return
    else if (active) enterView()
    else if (kind === 'file' && path !== undefined) actions.openFile(path)
    else if (add) actions.command(add.command, add.arg)
  }
  const classes = [
    'qm-row',
    active && 'qm-row-active',
    kind === 'group' && !view && 'qm-row-group',
    flashing && 'qm-flash',
  ]

  return (
    <div
      className={classes.filter(Boolean).join(' ')}
      style={{ '--depth': depth } as CSSProperties}
      data-path={path}
      title={path ?? label}
    >
      <div
        role="treeitem"
        tabIndex={-1}
        aria-level={depth + 1}
        // Without the name of the button in it.
        aria-label={add && [label, detail].filter(Boolean).join(' ')}
        aria-expanded={expandable ? open : undefined}
        aria-selected={active}
        onClick={(event) => {
          const { target } = event
          // The click may land on the icon inside the chevron, hence closest and not a comparison
          // with the target.
          const onChevron = target instanceof Element && target.closest('.qm-row-chevron')
          // The chevron only folds, leaving the tab in front alone; on a row without children its
          // empty place acts like the rest of the row.
          if (expandable && onChevron) toggle()
          else press()
        }}
        onContextMenu={(event) => {
          // Without a path there is nothing to act on, so the event goes on untouched.
          if (!renamed) return
          event.preventDefault()
          event.stopPropagation()
          actions.openMenu(renamed, kind === 'file' ? 'file' : 'dir')
        }}
        onKeyDown={(event) => {
          const { key, target, currentTarget } = event
          // Keys from the add button inside bubble up to here; without this, Enter on it would
          // also press the row.
          if (target !== currentTarget) return
          // The arrows fold it: Enter goes on into the page that is open already.
          if (key === 'Enter' && viewInFront) enterView()
          else if (key === 'Enter' || key === ' ') press()
          else if (key === 'F2' && renamed) actions.rename(renamed)
          else if (key === 'Delete' && path !== undefined) actions.trash(path)
          else return
          // Reached only by keys handled above, so the others keep their default. For Space it
          // stops the page from scrolling.
          event.preventDefault()
        }}
      >
        <span className="qm-row-chevron">
          {expandable && <Icon name={open ? 'chevron-down' : 'chevron-right'} size={12} />}
        </span>
        <Icon name={iconFor(row, scope)} size={14} />
        <span className="qm-cut">{label}</span>
        {cloud && (
          <span
            role="img"
            aria-label="In the cloud"
            title="The recording is in the cloud: it downloads when the Session opens"
          >
            <Icon name="cloud" size={12} />
          </span>
        )}
        {detail && (
          <>
            {' '}
            <span className="qm-row-detail">{detail}</span>
          </>
        )}
        <PresenceTag people={mates} now={now} />
        {add && (
          <IconButton
            className="qm-row-add"
            icon="plus"
            size={12}
            label={add.label}
            onClick={(event) => {
              // Otherwise the click would reach the row as well and press it.
              event.stopPropagation()
              actions.command(add.command, add.arg)
            }}
          />
        )}
      </div>
    </div>
  )
})
