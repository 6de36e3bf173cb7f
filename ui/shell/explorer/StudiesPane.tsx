/*
 * Lists the Studies as flat rows below an entry for a new one, with the archived ones behind a
 * heading that folds. Pressing a Study hands its row to onDrill instead of unfolding it in place.
 * Whether the archive is open is kept in the tree's expanded set, next to the state of the other
 * rows.
 */
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { Icon } from '../../kit/icons/Icon'
import { PresenceTag } from '../presence/PresenceTag'
import { matesAt } from './presence-marks'
import type { Tree } from './tree'

/**
 * Written like an expansion key, but with a prefix of its own: the same row under the scope
 * research.studies would have the key research.studies:archived.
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
  // The group that holds the archive has no view; that check keeps a Study with the same key among
  // the ordinary rows.
  const archived = items?.find(({ key, view }) => key === 'archived' && !view)
  // Being in the set means open, so the archive starts closed. A row's own open flag isn't looked
  // at here, as isOpen would do.
  const open = tree.expanded.has(ARCHIVED)
  // Serves both the current and the archived Studies, so archived ones drill in the same way.
  const studies = (rows: readonly ExplorerItem[]) =>
    rows.map((row) => <StudyRow key={row.key} row={row} tree={tree} onPress={() => onDrill(row)} />)
  // While items is null, only the entry for a new Study shows. The hint needs a list with nothing
  // in it: a Workspace with just the archive has one item and gets no hint.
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
   * Left out for a row that doesn't fold, which then has no aria-expanded.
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
        if (event.key === 'Enter' || event.key === ' ') onPress()
      }}
    >
      <Icon name={icon} size={14} />
      <span>{label}</span>
    </div>
  </div>
)

/**
 * Its children aren't drawn here, so matesAt is told the row is folded and also names teammates
 * further inside the Study.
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
