import { STUDY_FOLDERS } from '../../../core/records/model/study-folders'
import './folder-tree.css'

const WORKSPACE_FOLDERS: readonly { name: string; note?: string }[] = [
  { name: 'codebook', note: 'your tags' },
  { name: 'insights' },
  { name: 'reports' },
  { name: 'skills', note: 'agent recipes' },
  { name: 'studies' },
]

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
        <li>{STUDY_FOLDERS.map((name) => `${name}/`).join(' · ')}</li>
      </>
    )}
  </ul>
)
