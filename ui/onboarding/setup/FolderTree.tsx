import { STUDY_FOLDERS_SHOWN, WORKSPACE_FOLDERS } from '../texts'
import './folder-tree.css'

/** What a Workspace looks like in the Finder, with one Study in it if there is one. */
export const FolderTree = ({ root, study = null }: { root: string; study?: string | null }) => (
  <ul className="qm-folder-tree">
    <li>{root}/</li>
    {WORKSPACE_FOLDERS.map(({ name, note }) => (
      <li key={name}>
        {name}/{note && <span> — {note}</span>}
      </li>
    ))}
    {study && (
      <>
        <li>{study}/</li>
        <li>{STUDY_FOLDERS_SHOWN.map((name) => `${name}/`).join(' · ')}</li>
      </>
    )}
  </ul>
)
