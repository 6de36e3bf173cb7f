/*
 * Shows the Workspace's name above its file tree, with a name field on top while a new entry is
 * being named directly in the root, which is the parent ''. Deeper entries get their field from
 * the rows.
 */
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { NameInput } from './NameInput'
import { TreeRows } from './RowView'
import { FILES } from './rows'
import type { Tree } from './tree'

/** The Workspace folder as it lies on disk. */
export const FilesPane = ({
  workspace,
  files,
  tree,
}: {
  workspace: WorkspaceInfo
  /**
   * Null draws neither rows nor the hint; only a list that is there and empty counts as an empty
   * folder.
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
