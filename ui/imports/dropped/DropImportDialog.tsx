import { type ComponentProps, type FormEvent, useEffect, useRef, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { basename, plural } from '../../../core/base/text'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { Checkbox, ErrorLine, Labelled, Select } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'
import { showTarget } from '../../shell/imports/show-target'
import type { AddedReport, AddedTarget, Slots } from '../../shell/slots'
import '../import.css'
import { useStudyChoice } from '../use-study-choice'
import { DropRowView } from './DropRowView'
import './dropped.css'
import {
  type DropRow,
  importOrder,
  isLeft,
  isTable,
  rowOf,
  type Status,
  type SurveyMode,
} from './drop-kinds'
import { importRow } from './import-row'

/** No Study can be called that. */
const NEW_STUDY = '\0new'

/** Many files at once, each as what it is. */
export function DropImportDialog(props: ComponentProps<Slots['DropImportDialog']>) {
  const { request, shared, onClose, onSingle, onTables, onDone } = props
  const move = request.sort !== undefined
  const [rows, setRows] = useState<readonly DropRow[] | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [busy, setBusy] = useState(false)
  const [finished, setFinished] = useState(false)
  const [copy, setCopy] = useState(true)
  const [transcribe, setTranscribe] = useState(true)
  const [mode, setMode] = useState<SurveyMode>('append')
  const [newName, setNewName] = useState(() => basename(request.sort ?? '').replace(/\.[^.]*$/, ''))
  const added = useRef<AddedTarget[]>([])
  const surveyAdded = useRef(false)
  const choice = useStudyChoice(request.study, {
    disabled: busy,
    ...(move && { more: <option value={NEW_STUDY}>New Study…</option>, otherwise: NEW_STUDY }),
  })
  const { study, studies } = choice
  const hasSurvey = useHasSurvey(study)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the files are sorted once, when the dialog opens
  useEffect(() => {
    let gone = false
    quillmoor.run('research', 'detectDrop', request.paths).then(
      (items) => {
        if (gone) return
        const [only, ...others] = items
        const isSingle =
          others.length === 0 &&
          only &&
          !only.ask &&
          !move &&
          /recording|transcript/.test(only.kind)
        if (isSingle) onSingle(only.path, request.study)
        else setRows(items.map(rowOf))
      },
      (problem) => gone || setError(errorText(problem)),
    )
    return () => {
      gone = true
      // A long look into many files has nobody left who waits for it.
      quillmoor.run('research', 'cancelDetectDrop').catch(() => {})
    }
  }, [])

  // An SPSS file can only be one thing: its own dialog asks the rest.
  const handed = useRef(false)
  useEffect(() => {
    const [only, ...others] = rows ?? []
    if (handed.current || !only || others.length > 0 || !isTable(only)) return
    if (!study || study === NEW_STUDY || only.item.ask) return
    handed.current = true
    onTables([{ kind: 'dataset', path: only.item.path }], study, [])
  }, [rows, study, onTables])

  const change = (path: string, patch: Partial<DropRow>) =>
    setRows(
      (last) => last?.map((row) => (row.item.path === path ? { ...row, ...patch } : row)) ?? null,
    )
  const left = rows?.filter(isLeft) ?? []
  const isUntyped = left.some(({ kind }) => kind === null)
  const isReady =
    !busy &&
    study !== '' &&
    (study !== NEW_STUDY || newName.trim() !== '') &&
    left.length > 0 &&
    !isUntyped

  const reportFor = (ref: string, name: string | undefined): AddedReport | null => {
    const { current } = added
    if (!name || current.length === 0) return null
    return { count: current.length, study: name, show: showTarget({ ref, name }, current) }
  }
  const nameOf = (ref: string) => studies?.find((each) => studyRef(each) === ref)?.name
  const close = () => {
    if (added.current.length > 0) onDone(null, reportFor(study, nameOf(study)))
    else onClose()
  }

  const run = async (event: FormEvent) => {
    event.preventDefault()
    if (!isReady || !rows) return
    setBusy(true)
    setError(null)
    let ref = study
    let name = nameOf(study)
    if (ref === NEW_STUDY) {
      try {
        const made = await quillmoor.run('research', 'createStudy', newName)
        ref = studyRef(made)
        name = made.name
        choice.choose(ref)
      } catch (problem) {
        setError(errorText(problem))
        setBusy(false)
        return
      }
    }
    const options = {
      study: { ref, name: name ?? ref },
      move,
      copy: copy || shared !== null,
      transcribe,
    }
    const order = importOrder(rows)
    const opened: AddedTarget[] = []
    let failed = false
    for (const row of order) {
      const show = (status: Status) => change(row.item.path, { status })
      show('working')
      try {
        // Only the first questionnaire may replace what was there, also when the rest is retried.
        const existing = surveyAdded.current ? 'append' : mode
        const result = await importRow(row, options, existing)
        if (row.kind === 'questions') surveyAdded.current = true
        added.current.push(result.added)
        if (result.opens) opened.push(result.added)
        show('done')
      } catch (problem) {
        failed = true
        show({ failed: errorText(problem) })
      }
    }
    setBusy(false)
    if (failed) return setFinished(true)
    const tables = left
      .filter(isTable)
      .map(({ item }) => ({ kind: 'dataset' as const, path: item.path }))
    if (tables.length > 0) return onTables(tables, ref, added.current)
    const [only] = order.length === 1 && opened.length === 1 ? opened : []
    const overview = name ? { id: 'research.study', ref, title: name } : null
    onDone(only && 'id' in only ? only : overview, reportFor(ref, name))
  }

  if (!rows && !error) return null
  const questionnaire = rows?.find(({ kind, status }) => kind === 'questions' && status !== 'done')
  const replaces = hasSurvey && !surveyAdded.current
  const surveyOf = (row: DropRow) => {
    if (row.kind !== 'questions') return null
    if (row !== questionnaire || surveyAdded.current) return 'after-another'
    return replaces ? mode : null
  }
  return (
    <Dialog
      label="Import files"
      heading={
        !rows
          ? 'Import'
          : move
            ? `Sort ‘${request.sort}’ into a Study`
            : `Import ${plural(rows.length, 'file')}`
      }
      wide
      locked={busy}
      className="qm-import qm-dropped"
      onClose={close}
    >
      <form onSubmit={run}>
        {rows && (
          <>
            {move && (
              <p className="qm-quiet-text">
                Each file is moved into the Study, not copied; what you don’t import stays where it
                is.
              </p>
            )}
            {choice.field}
            {study === NEW_STUDY && (
              <Labelled label="Name of the new Study">
                <input
                  ref={takeFocus}
                  className="qm-field"
                  disabled={busy}
                  value={newName}
                  onChange={({ target }) => setNewName(target.value)}
                />
              </Labelled>
            )}
            <ul className="qm-drop-rows" aria-label="Files">
              {rows.map((row) => (
                <DropRowView
                  key={row.item.path}
                  row={row}
                  survey={surveyOf(row)}
                  disabled={busy}
                  onChange={(patch) => change(row.item.path, patch)}
                />
              ))}
            </ul>
            {questionnaire && replaces && (
              <Labelled label="This Study has survey questions already">
                <Select
                  value={mode}
                  disabled={busy}
                  onChange={({ target }) => setMode(target.value as SurveyMode)}
                >
                  <option value="append">Add the dropped questions to their end</option>
                  <option value="replace">Replace them with the dropped questions</option>
                </Select>
              </Labelled>
            )}
            {!move && rows.some(({ kind }) => kind === 'recording') && (
              <fieldset className="qm-import-choices">
                <Checkbox
                  checked={copy || shared !== null}
                  disabled={busy || shared !== null}
                  onChange={({ target }) => setCopy(target.checked)}
                >
                  Copy recordings into the Workspace
                  {shared && <small>{` · always, as it is shared ${shared}`}</small>}
                </Checkbox>
                <Checkbox
                  checked={transcribe}
                  disabled={busy}
                  onChange={({ target }) => setTranscribe(target.checked)}
                >
                  Transcribe after import
                </Checkbox>
              </fieldset>
            )}
          </>
        )}
        <DialogButtons>
          <ErrorLine>{error}</ErrorLine>
          <Button kind="quiet" disabled={busy} onClick={close}>
            {finished ? 'Close' : 'Cancel'}
          </Button>
          {rows && (
            <Button
              kind="primary"
              type="submit"
              data-autofocus
              disabled={!isReady}
              title={isUntyped ? 'Choose a type for each table first' : undefined}
            >
              {busy
                ? 'Importing…'
                : finished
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

/** Whether somebody wrote survey questions for the Study. */
function useHasSurvey(study: string): boolean {
  const [found, setFound] = useState<{ study: string } | null>(null)
  useEffect(() => {
    if (!study || study === NEW_STUDY) return
    let gone = false
    quillmoor.run('research', 'surveyWritten', study).then(
      (written) => gone || setFound(written ? { study } : null),
      () => {},
    )
    return () => {
      gone = true
    }
  }, [study])
  return found?.study === study
}
