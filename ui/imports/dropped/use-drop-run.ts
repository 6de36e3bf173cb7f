import { useRef, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { View } from '../../../core/kernel/model/navigation'
import { quillmoor } from '../../bridge/quillmoor'
import type { AddedReport, AddedTarget } from '../../shell/slots'
import { showTarget } from '../show-target'
import type { ChosenStudy } from '../use-study-choice'
import { type DropRow, isLeft, isTableRow, type SurveyMode } from './drop-kinds'
import { importOrder } from './import-order'
import { type ImportOptions, importRow } from './import-row'

interface DropRunInput {
  onStatus(row: DropRow, status: DropRow['status']): void
  /** All other files are in; tables have questions of their own. */
  onTables(paths: string[], study: string, added: AddedTarget[]): void
  onDone(open: View | null, added: AddedReport | null): void
}

interface DropRun extends Omit<ImportOptions, 'study'> {
  /** Gives the Study that the files go to, or makes it. */
  settle(): Promise<ChosenStudy>
  survey: SurveyMode
}

/** Takes dropped files in, one after another; what fails can be tried again. */
export function useDropRun({ onStatus, onTables, onDone }: DropRunInput) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** The paths of what the last run couldn't take in. */
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set())
  /** Of this run and those before it. */
  const added = useRef<AddedTarget[]>([])
  const into = useRef<ChosenStudy>(null)

  const report = (): AddedReport | null => {
    const { current: study } = into
    const { current: targets } = added
    if (!study || targets.length === 0) return null
    return { count: targets.length, study: study.name, show: showTarget(study, targets) }
  }

  const start = async (rows: readonly DropRow[], { settle, survey, ...options }: DropRun) => {
    setBusy(true)
    setError(null)
    let study: ChosenStudy
    try {
      study = await settle()
    } catch (problem) {
      setError(errorText(problem))
      setBusy(false)
      return
    }
    into.current = study

    const order = importOrder(rows)
    const opened: AddedTarget[] = []
    // Only the first questionnaire may replace what was there, also when the rest is retried.
    let existing = hasSurveyIn(rows) ? 'append' : survey
    const refused = new Set<string>()
    const tables = rows.filter((row) => isLeft(row) && isTableRow(row))
    for (const [place, row] of order.entries()) {
      tellAwaited([...order.slice(place), ...tables])
      onStatus(row, 'working')
      try {
        const result = await importRow(row, { ...options, study }, existing)
        if (row.kind === 'questions') existing = 'append'
        added.current.push(result.added)
        if (result.opens) opened.push(result.added)
        onStatus(row, 'done')
      } catch (problem) {
        refused.add(row.item.path)
        onStatus(row, { failed: errorText(problem) })
      }
    }
    tellAwaited([])
    setBusy(false)
    if (refused.size > 0) return setFailed(refused)
    if (tables.length > 0)
      return onTables(
        tables.map(({ item }) => item.path),
        study.ref,
        added.current,
      )
    const [only] = order.length === 1 ? opened : []
    const overview = { id: 'research.study', ref: study.ref, title: study.name }
    onDone(only && 'id' in only ? only : overview, report())
  }
  return { busy, error, failed, start, report }
}

/** Recordings are copied for hours: whoever closes the window until then hears which aren't in. */
const tellAwaited = (rows: readonly DropRow[]): void => {
  quillmoor.media.awaited(rows.map(({ item }) => item.path)).catch(() => {})
}

/** A questionnaire of this drop went in. */
export const hasSurveyIn = (rows: readonly DropRow[]): boolean =>
  rows.some(({ kind, status }) => kind === 'questions' && status === 'done')
