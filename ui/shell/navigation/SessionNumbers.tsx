/*
 * Has Sessions renumbered and shows a notice for each one that got another number, until it is
 * dismissed. It looks once when mounted and again whenever a file is added in a Study's sessions
 * folder. What is found joins the kept list from which the notices are drawn.
 */
import { useEffect } from 'react'
import type { RenumberedSession } from '../../../core/records/model/note-records'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import { useKept } from '../../kit/use-kept'
import { onWorkspaceChange } from '../../kit/workspace-changes'

/**
 * `studies/a/sessions/S02/notes.md` fits, `studies/a/plan.md` doesn't.
 */
const SESSION = /^studies\/[^/]+\/sessions\//
const NONE: readonly RenumberedSession[] = []

/** Above all views: Sessions that got another number, and which sentences may mean them. */
export function SessionNumbers({ onOpenFile }: { onOpenFile(path: string): void }) {
  const [told, tell] = useKept('renumbered sessions', NONE)
  useEffect(() => {
    const look = async () => {
      // A failed call counts as nothing found; the next file added to a Session tries again.
      const found = await quillmoor.workspace.renumberSessions().catch(() => NONE)
      // Joined to what was told before, or a second find would take away notices that nobody has
      // dismissed yet.
      if (found.length > 0) tell((now) => [...now, ...found])
    }
    void look()
    return onWorkspaceChange((changes) => {
      if (changes.some(({ kind, path }) => kind === 'added' && SESSION.test(path))) void look()
    })
  }, [tell])
  return told.map((session) => {
    const { name, from, to, unclear } = session
    return (
      <Notice key={`${from} ${to}`} tone={unclear.length > 0 ? 'warning' : 'info'}>
        <div className="qm-selectable">
          {`“${name}” is ${to} now: a teammate's Session was ${from} already.`}
          {unclear.length > 0 && ` Which of the two do these lines mean?`}
          {unclear.map(({ file, line }) => (
            <p key={`${file} ${line}`}>
              <Button kind="quiet" small title={`Open ${file}`} onClick={() => onOpenFile(file)}>
                Open
              </Button>{' '}
              {line}
            </p>
          ))}
        </div>
        <Button kind="quiet" small onClick={() => tell((now) => dropped(now, session))}>
          Dismiss
        </Button>
      </Notice>
    )
  })
}

const dropped = (all: readonly RenumberedSession[], gone: RenumberedSession) => {
  // Compares by identity, so `gone` has to be the very object from the list.
  const left = all.filter((each) => each !== gone)
  return left.length > 0 ? left : NONE
}
