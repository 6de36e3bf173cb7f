/*
 * Lays out Findings against Sessions as a table of buttons, with a legend and, below, the evidence
 * of the one pressed cell. Matrix owns which cell is pressed, as a pair of ids, and passes each
 * row only its own part of that, so a press redraws the rows it concerns and not the whole table.
 * That works only while the other props of a row keep their identity, which is why the Session
 * list and both callbacks are held stable. A press travels from CellButton through FindingRow to
 * pickCell, and the evidence is then looked up in the current matrix.
 */
import { memo, useCallback, useMemo, useRef, useState } from 'react'
import { plural } from '../../core/base/text'
import { UNTITLED_FINDING } from '../../core/records/model/finding-body'
import { detailOf } from '../../core/records/model/finding-counts'
import type {
  FindingMatrix,
  MatrixCell,
  MatrixState,
} from '../../core/records/model/synthesis-records'
import { gently } from '../kit/scroll-motion'
import { isPressedAgain } from '../kit/second-press'
import { useStable } from '../kit/use-stable'
import type { ViewProps } from '../kit/view'
import { buttonsIn, walkButtons } from '../kit/walk-buttons'
import { CellEvidence } from './CellEvidence'
import './matrix.css'
import { type Attributes, sessionsByDetail } from './sessions-by-detail'

/** How a cell says what a Session's evidence does, in the order of the legend. */
const STATE: Record<MatrixState, { mark: string; label: string }> = {
  supports: { mark: '●', label: 'Supports' },
  contradicts: { mark: '✕', label: 'Contradicts' },
  mixed: { mark: '◐', label: 'Supports and contradicts' },
  'not-applicable': { mark: '–', label: 'Not applicable' },
  'not-mentioned': { mark: '', label: 'Not mentioned' },
}

interface MatrixProps extends Pick<ViewProps, 'onOpenView'> {
  matrix: FindingMatrix
  attributes: Attributes
  /** The Session detail that orders the columns; empty for none. */
  split: string
  onShowFinding(id: string): void
}

/**
 * Who said it and who didn't: a row for each Finding, a column for each counted Session. Tab takes one
 * stop, and goes on from a pressed cell to its evidence; the arrows lead from cell to cell.
 */
export function Matrix({ matrix, attributes, split, onShowFinding, onOpenView }: MatrixProps) {
  // Ids and not the cell itself, so that the evidence follows the matrix when it is read again.
  const [picked, pick] = useState<{ finding: string; session: string } | null>(null)
  const table = useRef<HTMLTableElement>(null)
  // The rows are memoized and compare this array by identity: a new one on each render would
  // redraw them all.
  const sessions = useMemo(
    () => sessionsByDetail(matrix.sessions, attributes, split),
    [matrix.sessions, attributes, split],
  )
  // The parent makes a new function on each render, which would undo the memo of the rows if it
  // went to them directly.
  const show = useStable(onShowFinding)
  // Pressing the pressed cell again clears it: F1 with S02 twice ends at null, while F1 with S03
  // after it moves the press there. The updater form reads the current pick, so the callback needs
  // no dependencies and stays the same function.
  const pickCell = useCallback(
    (finding: string, session: string) =>
      pick((now) =>
        now?.finding === finding && now.session === session ? null : { finding, session },
      ),
    [],
  )
  // Both early returns stand below the hooks, which React needs called in the same order on each
  // render.
  if (matrix.rows.length === 0)
    return <p className="qm-quiet-text">No Findings yet. Add one, or switch to the document.</p>
  if (sessions.length === 0)
    return (
      <p className="qm-quiet-text">
        This Study has no Sessions to count yet, so there is nothing to lay out. Import a recording
        or a transcript.
      </p>
    )
  // The picked Finding may have gone from a newer matrix, or its row may have no cell for that
  // Session. Either leaves cell undefined, and no evidence is shown.
  const row = matrix.rows.find(({ id }) => id === picked?.finding)
  const cell = picked && row?.cells[picked.session]
  return (
    <>
      <table
        ref={table}
        className="qm-matrix qm-wide-part"
        onKeyDown={(event) => walkButtons(event, [...event.currentTarget.rows].map(buttonsIn))}
      >
        <thead>
          <tr>
            <th scope="col">Finding</th>
            {sessions.map((id) => (
              <th key={id} scope="col">
                <code>{id}</code>
                {split && <span>{detailOf(attributes, id, split) || '–'}</span>}
              </th>
            ))}
            <th scope="col" className="qm-matrix-count">
              Count
            </th>
          </tr>
        </thead>
        <tbody>
          {matrix.rows.map((row, index) => (
            <FindingRow
              key={row.id}
              row={row}
              index={index}
              sessions={sessions}
              picked={picked?.finding === row.id ? picked.session : null}
              onPick={pickCell}
              onShowFinding={show}
            />
          ))}
        </tbody>
      </table>
      <ul className="qm-matrix-legend">
        {Object.entries(STATE).map(([state, { mark, label }]) => (
          <li key={state}>
            <i className={`qm-cell qm-cell-${state}`}>{mark}</i> {label}
          </li>
        ))}
      </ul>
      {picked && row && cell && (
        <CellEvidence
          headline={row.headline}
          session={picked.session}
          cell={cell}
          state={STATE[cell.state].label}
          onOpenView={onOpenView}
          onClose={() => {
            // The pressed cell is found by its aria-pressed mark, which the next line takes away
            // with the pick. Without this the keyboard would lose its place when the evidence
            // closes.
            table.current?.querySelector<HTMLElement>('[aria-pressed=true]')?.focus()
            pick(null)
          }}
        />
      )}
    </>
  )
}

/** Hundreds of cells, drawn again only when one of them changes. */
const FindingRow = memo(function FindingRow({
  row: { id, headline, count, cells },
  index,
  sessions,
  picked,
  onPick,
  onShowFinding,
}: {
  row: FindingMatrix['rows'][number]
  index: number
  sessions: readonly string[]
  /** The Session of the pressed cell. */
  picked: string | null
  onPick(finding: string, session: string): void
  onShowFinding(id: string): void
}) {
  return (
    <tr>
      <th scope="row">
        <button
          type="button"
          tabIndex={index === 0 ? 0 : -1}
          title="Show in the document"
          onClick={() => onShowFinding(id)}
        >
          <span className="qm-finding-number">{index + 1}</span>
          {headline || UNTITLED_FINDING}
        </button>
      </th>
      {sessions.map((session) => {
        // A Session without an entry still gets its td, or the later cells of the row would slip
        // under the wrong columns.
        const cell = cells[session]
        return (
          <td key={session}>
            {cell && (
              <CellButton
                session={session}
                cell={cell}
                picked={picked === session}
                onPick={() => onPick(id, session)}
              />
            )}
          </td>
        )
      })}
      <td className="qm-matrix-count">{count.counted ? `${count.n}/${count.of}` : 'count off'}</td>
    </tr>
  )
})

const CellButton = ({
  session,
  cell: { state, supports, contradicts },
  picked,
  onPick,
}: {
  session: string
  cell: MatrixCell
  picked: boolean
  onPick(): void
}) => {
  // The mark of 'not-mentioned' is empty, so the label in aria-label and title is what names such
  // a cell.
  const { mark, label } = STATE[state]
  // Two supporting and one contradicting Note count as 3. At zero the text stays empty, and both
  // the label and the title leave out the part with its separator.
  const cited = supports.length + contradicts.length
  const notes = cited > 0 ? plural(cited, 'note') : ''
  return (
    <button
      type="button"
      tabIndex={-1}
      className={`qm-cell qm-cell-${state}`}
      aria-label={`${session}: ${label}${notes && `, ${notes}`}`}
      title={[session, label, notes].filter(Boolean).join(' · ')}
      aria-pressed={picked}
      onClick={(event) => {
        // Taken now because React clears currentTarget once the handler is over, and the animation
        // frame below runs later.
        const { currentTarget: button } = event
        // The second half of a double click would close the evidence again.
        if (isPressedAgain(event)) return
        // Comes before the frame is requested, so the evidence can take its space before the
        // button is scrolled into view.
        onPick()
        // Its evidence comes up over the last rows.
        requestAnimationFrame(() =>
          button.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: gently() }),
        )
      }}
    >
      {mark}
    </button>
  )
}
