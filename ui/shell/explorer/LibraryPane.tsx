/*
 * Lists the sections meant for the library pane, each as a group with a heading and its rows. What
 * is folded lives in this component's own state, while the rows below share the tree and take the
 * section's id as their scope.
 */
import { useState } from 'react'
import type { ExplorerSection } from '../../../core/kernel/model/explorer'
import { Icon } from '../../kit/icons/Icon'
import { TreeRows } from './RowView'
import type { Tree } from './tree'

/** The Machine Room's sections, each under a heading that folds it. */
export function LibraryPane({
  sections,
  tree,
}: {
  sections: readonly ExplorerSection[]
  tree: Tree
}) {
  // Holds the closed ones, so a section starts open, and so does one that turns up later.
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  // Builds a new Set each time, since React skips an update that returns the same object: from
  // {a}, toggling b gives {a, b}, and toggling a then gives {b}.
  const toggle = (id: string) =>
    setFolded((now) =>
      now.has(id) ? new Set([...now].filter((each) => each !== id)) : new Set([...now, id]),
    )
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
