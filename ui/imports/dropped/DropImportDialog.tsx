/*
 * Sorts a drop of files into types and imports them into one Study from a single dialog. The rows
 * are the shared state: the pickers patch them through `change`, the run writes each status back
 * the same way, and each render works out from them what is left and whether an import may start.
 * Submitting settles the Study and takes in everything but the tables; these go to `onTables` once
 * no file has failed. After a failure the dialog stays open for another try. A lone, clearly
 * detected table skips the run as soon as a Study is known.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { plural, withoutExtension } from '../../../core/base/text'
import type { View } from '../../../core/kernel/model/navigation'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { Progress } from '../../kit/states'
import type { AddedReport, AddedTarget, FilesRequest } from '../../shell/slots'
import '../import.css'
import { useStudyChoice } from '../use-study-choice'
import { DropOptions, USUAL_OPTIONS } from './DropOptions'
import { DropRowView } from './DropRowView'
import './dropped.css'
import { type DropRow, isLeft, isTableRow } from './drop-kinds'
import { useDropRun } from './use-drop-run'
import { useSortedFiles } from './use-sorted-files'
import { useSurveyPlace } from './use-survey-place'

/**
 * Both the link that jumps to the first untyped row and the tooltip of the blocked import button,
 * so the two agree.
 */
const CHOOSE_TYPES = 'Choose a type for each table first'
/** The choice of a type that still has to be made. */
const UNTYPED = 'select:has(option:disabled:checked)'

interface DropImportDialogProps {
  request: FilesRequest
  /**
   * Null when there is no sharing to heed; any text makes recordings be copied, whatever the
   * checkbox was set to.
   */
  shared: string | null
  /**
   * Nothing went in. Once something did, closing goes through `onDone` instead.
   */
  onClose(): void
  /** One recording or transcript, with nothing to ask about the others. */
  onSingle(path: string): void
  /**
   * `added` is what went in before the tables; it is empty when a lone table is handed over
   * without a run.
   */
  onTables(paths: string[], study: string, added: AddedTarget[]): void
  /**
   * `open` is null when the dialog is closed by hand after a run that took in only some of the
   * files.
   */
  onDone(open: View | null, added: AddedReport | null): void
}

/** Many files at once, each as what it is. */
export function DropImportDialog(props: DropImportDialogProps) {
  const { request, shared, onClose, onSingle, onTables, onDone } = props
  const { arrival } = request
  // Only undefined means a copy; an arrival with an empty name would still be moved.
  const move = arrival !== undefined
  const [options, setOptions] = useState(USUAL_OPTIONS)
  const { rows, error, takesLong, change } = useSortedFiles(request, onSingle)
  const run = useDropRun({
    // The status has to reach the row itself: `isLeft` reads it there, so a retry passes over what
    // is already in.
    onStatus: ({ item }, status) => change(item.path, { status }),
    onTables,
    onDone,
  })
  const { busy, failed } = run
  // The run replaces this set only when it ends with failures again, so during a retry the rows
  // keep their places.
  const hasFailed = failed.size > 0
  const list = useRef<HTMLUListElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what failed stands first
  useEffect(() => {
    // Each failed run brings a new set, so this also scrolls up when the same files fail twice.
    // Before the list is drawn the ref is null and nothing happens.
    list.current?.scrollTo(0, 0)
  }, [failed])
  const choice = useStudyChoice(request.study, {
    disabled: busy,
    newName: nameOf(request),
  })
  const { study } = choice
  const survey = useSurveyPlace(study, rows, options.survey)

  // An SPSS file can only be one thing: its own dialog asks the rest.
  const handed = useRef(false)
  // Runs again whenever the rows or the Study change, so a lone table can wait here until a Study
  // is chosen. The ref makes sure that it is handed over once; being no state, it causes no
  // render.
  useEffect(() => {
    const [only, ...others] = rows ?? []
    if (handed.current || !only || others.length > 0 || !isTableRow(only)) return
    // `ask` belongs to what was detected and stays true after a type is picked, so a table that
    // had to be asked about goes on only through the import button.
    if (!study || only.item.ask) return
    handed.current = true
    onTables([only.item.path], study, [])
  }, [rows, study, onTables])

  // Failed and untyped rows count as left, skipped and finished ones don't. Of five files with one
  // skipped, four are left and the button reads "Import 4".
  const left = rows?.filter(isLeft) ?? []
  // One row without a type holds back the whole import, but a row set to "Don’t import" has a type
  // and doesn't.
  const isUntyped = left.some(({ kind }) => kind === null)
  const isReady = !busy && choice.isReady && left.length > 0 && !isUntyped

  // Files taken in by an earlier, partly failed run are in the Study already, so they are reported
  // even if the dialog is cancelled. The report is null while nothing went in.
  const close = () => {
    const added = run.report()
    if (added) onDone(null, added)
    else onClose()
  }
  // A retry passes all rows and lets the run pick those left. "Go on without them" passes the rows
  // without the failed ones: a run with any failure stops before its tables, so they would never
  // be reached while a broken file stays in the list.
  const start = (wanted: readonly DropRow[]) => {
    // The run hands its tables over itself.
    handed.current = true
    // The checkbox shows itself ticked when shared, but `options.copy` keeps its old value, so the
    // rule has to be applied here too.
    const copy = options.copy || shared !== null
    return run.start(wanted, { settle: choice.settle, move, ...options, copy })
  }
  // Without `preventDefault` the browser would submit the form itself and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (isReady && rows) void start(rows)
  }

  // Sorting that ends quickly shows no waiting dialog; it appears only with rows, an error or a
  // long wait.
  if (!rows && !error && !takesLong) return null
  return (
    <Dialog
      // Opened anew, it gives the keyboard to its button once there is something to import.
      key={rows ? 'files' : 'looking'}
      label="Import files"
      heading={
        !rows
          ? 'Import'
          : move
            ? `Sort ‘${arrival}’ into a Study`
            : `Import ${plural(rows.length, 'file')}`
      }
      wide
      locked={busy}
      className="qm-import qm-dropped"
      onClose={close}
    >
      <form onSubmit={submit}>
        {!rows && !error && (
          // A second Enter from the file picker would press Cancel.
          <div role="status" tabIndex={-1} data-autofocus>
            <p className="qm-quiet-text">Looking at the files…</p>
            <Progress share={null} />
          </div>
        )}
        {rows && (
          <>
            {move && (
              <p className="qm-quiet-text">
                Each file is moved into the Study, not copied; what you don’t import stays where it
                is.
              </p>
            )}
            {choice.field}
            <ul ref={list} className="qm-drop-rows" aria-label="Files">
              {rows.toSorted(byFailure(failed)).map((row) => (
                <DropRowView
                  key={row.item.path}
                  row={row}
                  survey={survey.placeOf(row)}
                  disabled={busy}
                  onChange={(patch) => change(row.item.path, patch)}
                />
              ))}
            </ul>
            <DropOptions
              options={options}
              hasSurvey={survey.isAsked}
              hasRecordings={!move && rows.some(({ kind }) => kind === 'recording')}
              shared={shared}
              disabled={busy}
              onChange={(patch) => setOptions((last) => ({ ...last, ...patch }))}
            />
          </>
        )}
        <DialogButtons>
          <ErrorLine>{error ?? run.error ?? (busy ? null : failedText(failed.size))}</ErrorLine>
          {isUntyped && !busy && (
            <button
              type="button"
              className="qm-link qm-apart"
              onClick={() => list.current?.querySelector<HTMLElement>(UNTYPED)?.focus()}
            >
              {CHOOSE_TYPES}
            </button>
          )}
          <Button kind="quiet" disabled={busy} onClick={close}>
            {hasFailed ? 'Close' : 'Cancel'}
          </Button>
          {rows && hasFailed && left.some(isTableRow) && (
            <Button
              disabled={!isReady}
              title="The tables are still to import"
              onClick={() => start(rows.filter(({ item }) => !failed.has(item.path)))}
            >
              Go on without them
            </Button>
          )}
          {rows && (
            <Button
              kind="primary"
              type="submit"
              data-autofocus
              disabled={!isReady}
              title={isUntyped ? CHOOSE_TYPES : undefined}
            >
              {busy
                ? 'Importing…'
                : hasFailed
                  ? 'Retry the rest'
                  : left.length === rows.length
                    ? 'Import all'
                    : `Import ${left.length}`}
            </Button>
          )}
        </DialogButtons>
      </form>
    </Dialog>
  )
}

/** What failed comes first: among many files nobody would find it. */
const byFailure = (failed: ReadonlySet<string>) => (a: DropRow, b: DropRow) =>
  Number(failed.has(b.item.path)) - Number(failed.has(a.item.path))

/**
 * Null for 0 leaves the error line empty. It is shown only between runs, after any error of the
 * sorting or the run itself, as the count is that of the last run with failures.
 */
const failedText = (count: number): string | null =>
  count === 0
    ? null
    : count === 1
      ? 'One file couldn’t be imported. It stands first.'
      : `${count} files couldn’t be imported. They stand first.`

/** A folder or file that came alone is often called like its project. */
const nameOf = ({ paths: [path = '', ...others] }: FilesRequest): string =>
  others.length === 0 ? withoutExtension(path) : ''
