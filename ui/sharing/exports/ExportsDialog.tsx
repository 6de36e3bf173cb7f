/*
 * Lists the survey exports that a Sync stopped at, each with its first columns and the reason
 * noted for them. Sending runs through useSubmit, and its busy flag disables the send and import
 * buttons of all tables together. Importing is handed to the parent with just the path. The dialog
 * keeps no list of its own, so a table disappears only when the parent passes new tables.
 */
import { basename, dirname } from '../../../core/base/text'
import { canBeImported, type WaitingTable } from '../../../core/sharing/model/git-sync'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import '../names/names.css'

/** An export may have hundreds of columns, of which the first tell enough. */
const SHOWN = 6

/** Asks what becomes of survey exports that a Sync would send whole. */
export function ExportsDialog({
  tables,
  onSend,
  onImport,
  onClose,
}: {
  tables: readonly WaitingTable[]
  /**
   * Gets the whole table because ExportsBar sends by hash, not by path. It then syncs again after
   * the last table, or reloads the list.
   */
  onSend(table: WaitingTable): Promise<void>
  onImport(path: string): void
  onClose(): void
}) {
  const { busy, error, submit } = useSubmit(onSend)
  return (
    <Dialog label="Import it before it goes out?" wide className="qm-names" onClose={onClose}>
      <p>
        Nothing was sent. When you import a survey, its private columns stay on this Mac, and your
        team gets the rest. As it is, everybody gets all of it.
      </p>
      <div className="qm-names-list" data-autofocus tabIndex={-1}>
        {tables.map((table) => (
          <section key={table.path} aria-label={basename(table.path)}>
            <header>
              <h3 title={table.path}>{basename(table.path)}</h3>
              <span className="qm-quiet-text">{dirname(table.path)}</span>
              <span className="qm-names-ways">
                <Button small disabled={busy} onClick={() => submit(table)}>
                  Send it as it is
                </Button>
                {canBeImported(table) && (
                  <Button small kind="primary" disabled={busy} onClick={() => onImport(table.path)}>
                    Import…
                  </Button>
                )}
              </span>
            </header>
            <Columns columns={table.columns} />
          </section>
        ))}
      </div>
      <DialogButtons>
        <ErrorLine>{error}</ErrorLine>
        <Button onClick={onClose}>Later</Button>
      </DialogButtons>
    </Dialog>
  )
}

function Columns({ columns }: Pick<WaitingTable, 'columns'>) {
  // Only a missing list means unreadable. An empty array is truthy and goes on to render an empty
  // list.
  if (!columns)
    return (
      <p className="qm-quiet-text">
        It can’t be read on this Mac, so nobody knows what is private.
      </p>
    )
  // Zero or below when all columns fit: 4 columns give -2 and no closing line, 9 give 3 and “and 3
  // more”.
  const more = columns.length - SHOWN
  return (
    <ul>
      {columns.slice(0, SHOWN).map(({ header, reason }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two columns may have one header
        <li key={at}>
          {header} <span className="qm-quiet-text">· {reason}</span>
        </li>
      ))}
      {more > 0 && <li className="qm-quiet-text">and {more} more</li>}
    </ul>
  )
}
