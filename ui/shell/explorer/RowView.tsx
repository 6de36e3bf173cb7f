import type { CSSProperties } from 'react'
import { basename } from '../../../core/base/text'
import { viewKey } from '../../../core/kernel/model/navigation'
import { Icon } from '../icons/Icon'
import { IconButton } from '../kit/Button'
import { PresenceTag } from '../presence/PresenceTag'
import { NameInput } from './NameInput'
import { matesAt } from './presence-marks'
import { expansionKey, iconFor, isExpandable, isOpen } from './rows'
import type { RowProps } from './tree'

/** A row and, while it is open, everything below it. */
export function RowView({ row, scope, depth, tree }: RowProps) {
  const { naming } = tree
  const open = isOpen(tree.expanded, scope, row)
  const namingHere =
    naming && naming.kind !== 'rename' && row.kind !== 'file' && naming.parent === row.path
      ? naming
      : null
  return (
    <>
      {naming?.kind === 'rename' && naming.path === row.path ? (
        <NameInput
          kind={row.kind === 'file' ? 'file' : 'dir'}
          initial={basename(row.path ?? '')}
          depth={depth}
          onCommit={tree.endNaming}
          onCancel={() => tree.endNaming(null)}
        />
      ) : (
        <Row row={row} scope={scope} depth={depth} tree={tree} />
      )}
      {namingHere && (
        <NameInput
          kind={namingHere.kind === 'new-folder' ? 'dir' : 'file'}
          depth={depth + 1}
          onCommit={tree.endNaming}
          onCancel={() => tree.endNaming(null)}
        />
      )}
      {open &&
        row.children?.map((child) => (
          <RowView key={child.key} row={child} scope={scope} depth={depth + 1} tree={tree} />
        ))}
    </>
  )
}

function Row({ row, scope, depth, tree }: RowProps) {
  const { path, label, kind, view, detail, add, cloud } = row
  const expandable = isExpandable(row)
  const open = isOpen(tree.expanded, scope, row)
  const viewInFront = view !== undefined && viewKey(view) === tree.front
  const active = viewInFront || (path !== undefined && path === tree.front)
  const toggle = () => tree.toggle(expansionKey(scope, row))

  const press = () => {
    if (view) {
      if (expandable && (!open || viewInFront)) toggle()
      if (!(open && viewInFront)) tree.openView(view)
    } else if (expandable) toggle()
    else if (kind === 'file' && path !== undefined) tree.openFile(path)
    else if (add) tree.command(add.command, add.arg)
  }
  const classes = [
    'qm-row',
    active && 'qm-row-active',
    kind === 'group' && !view && 'qm-row-group',
    path !== undefined && tree.flashing.has(path) && 'qm-flash',
  ]

  return (
    <div
      className={classes.filter(Boolean).join(' ')}
      style={{ '--depth': depth } as CSSProperties}
      data-path={path}
      title={path}
    >
      <div
        role="treeitem"
        tabIndex={-1}
        aria-level={depth + 1}
        aria-expanded={expandable ? open : undefined}
        aria-selected={active}
        onClick={(event) => {
          const { target } = event
          const onChevron = target instanceof Element && target.closest('.qm-row-chevron')
          if (expandable && onChevron) toggle()
          else press()
        }}
        onContextMenu={(event) => {
          if (path === undefined) return
          event.preventDefault()
          event.stopPropagation()
          tree.openMenu(path, kind === 'file' ? 'file' : 'dir')
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' && event.key !== ' ') return
          event.preventDefault()
          press()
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
        {detail && <span className="qm-row-detail">{detail}</span>}
        <PresenceTag people={matesAt(tree.others, row, expandable && !open)} now={tree.now} />
      </div>
      {add && (
        <IconButton
          className="qm-row-add"
          icon="plus"
          size={12}
          label={add.label}
          onClick={() => tree.command(add.command, add.arg)}
        />
      )}
    </div>
  )
}
