/*
 * Lists the Workspace's changes, each with a button that unfolds its files and one that undoes it.
 * The list is read while the view is visible and again each time it comes to the front.
 * `HistoryView` holds which entries are open, `Entry` draws one of them and `Files` its details.
 * Undo isn't done here: it goes out as the command 'history.undo' with the entry's id.
 */
import { useEffect, useState } from 'react'
import { plural } from '../../../core/base/text'
import type { HistoryEntry, HistoryFile } from '../../../core/kernel/model/history'
import { withKeys } from '../../desktop/keys'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { Empty, ErrorPanel } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ViewPage } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { ActorBadge } from './ActorBadge'
import './history.css'
import { when } from '../../kit/when'

/**
 * Moves are kept apart from files and have no kind, so `Files` writes their word itself.
 */
const KIND: Record<HistoryFile['kind'], string> = {
  added: 'Added',
  changed: 'Changed',
  deleted: 'Deleted',
}

/** Every change to the Workspace, newest first, each one Undo away. */
export function HistoryView({ visible, onOpenFile, onCommand }: ViewProps) {
  const {
    data: entries,
    error,
    reload,
  } = useWorkspaceData((quillmoor) => quillmoor.history.list(), [], {
    // It is read whenever it comes to the front.
    when: () => visible,
  })
  // Ids rather than positions, so the same entries stay open when a reload puts new ones above
  // them.
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set())

  // `reload` has to keep its identity between renders, or this would read the list again and again
  // while the view is visible.
  useEffect(() => {
    if (visible) reload()
  }, [visible, reload])

  if (error) {
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title="Can't show the History" message={error} />
      </ViewPage>
    )
  }
  // Not read yet, so the page stays blank; "Nothing changed yet" is kept for a list that was read
  // and is empty.
  if (!entries) return <ViewPage visible={visible} />
  // Builds a new set each time, since React skips the render when it is handed the same one.
  const toggle = (id: string) =>
    setOpen((last) =>
      last.has(id) ? new Set([...last].filter((each) => each !== id)) : new Set([...last, id]),
    )
  // Lets an entry name the one it took back. If that one is no longer in the list, the lookup
  // gives undefined and the row leaves the remark out.
  const labels = new Map(entries.map(({ id, label }) => [id, label]))
  return (
    <ViewPage
      visible={visible}
      caption="History"
      title={plural(entries.length, 'change')}
      facts={withKeys(
        'What you, quillmoor and agents changed, per action. Undo takes an entry back; ⌘Z outside a text field undoes your latest change. Recordings, names and edits in other editors are not kept; the last 200 changes are, for a month.',
      )}
    >
      {entries.length === 0 ? (
        <Empty title="Nothing changed yet">
          <p>Edits you make here and the agent's changes show up as you go.</p>
        </Empty>
      ) : (
        <ul className="qm-history" aria-label="Changes">
          {entries.map((entry) => (
            <Entry
              key={entry.id}
              entry={entry}
              undid={entry.undoes ? labels.get(entry.undoes) : undefined}
              open={open.has(entry.id)}
              onToggle={() => toggle(entry.id)}
              onOpenFile={onOpenFile}
              onUndo={() => onCommand('history.undo', entry.id)}
            />
          ))}
        </ul>
      )}
    </ViewPage>
  )
}

interface EntryProps {
  entry: HistoryEntry
  /** Label of the entry that this one took back. */
  undid: string | undefined
  /**
   * Held by the list; the row only reports the press.
   */
  open: boolean
  onToggle(): void
  onOpenFile(path: string): void
  onUndo(): void
}

/**
 * The badge already says who acted, so 'Agent: tag' is shown as 'tag'. An entry that was undone
 * has the word "Undone" in place of its button.
 */
function Entry({ entry, undid, open, onToggle, onOpenFile, onUndo }: EntryProps) {
  const { actor, label, at, undoneBy, files, moves } = entry
  // A move counts as a file: one changed file and two moves read "3 files". At 0 there is nothing
  // to take back and Undo is disabled.
  const count = files.length + moves.length
  return (
    <li className={undoneBy ? 'qm-undone' : undefined}>
      <ActorBadge actor={actor} />
      <div className="qm-history-entry">
        <strong>{label.replace(/^Agent: /, '')}</strong>
        <p className="qm-quiet-text">
          {when(at)} ·{' '}
          <button type="button" aria-expanded={open} onClick={onToggle}>
            {plural(count, 'file')}
            <Icon name={open ? 'chevron-down' : 'chevron-right'} size={12} />
          </button>
          {undid !== undefined && <> · undoes “{undid}”</>}
        </p>
      </div>
      {undoneBy ? (
        <span className="qm-quiet-text">Undone</span>
      ) : (
        <Button small disabled={count === 0} data-read-first onClick={onUndo}>
          Undo
        </Button>
      )}
      {open && <Files entry={entry} onOpenFile={onOpenFile} />}
    </li>
  )
}

/**
 * A deleted file is plain text, as there is nothing left to open. The key of a move joins both
 * paths with a NUL, which no file path can contain, so two different moves can't share a key.
 */
const Files = ({
  entry: { files, moves },
  onOpenFile,
}: Pick<EntryProps, 'entry' | 'onOpenFile'>) => (
  <dl>
    {files.map(({ path, kind }) => (
      <div key={path}>
        <dt>{KIND[kind]}</dt>
        <dd>
          {kind === 'deleted' ? (
            path
          ) : (
            <button type="button" className="qm-link" onClick={() => onOpenFile(path)}>
              {path}
            </button>
          )}
        </dd>
      </div>
    ))}
    {moves.map(({ from, to }) => (
      <div key={`${from}\0${to}`}>
        <dt>Moved</dt>
        <dd>
          {from} → {to}
        </dd>
      </div>
    ))}
  </dl>
)
