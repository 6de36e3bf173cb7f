import { useEffect, useRef, useState } from 'react'
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { readPref, writePref } from '../../kit/preferences'
import { useStable } from '../../kit/use-stable'
import { allStudies, studyOfTab } from './rows'

/**
 * The Study that the sidebar shows from inside. It is remembered with the
 * Workspace, and follows the tab in front into other Studies.
 */
export function useDrilling(
  root: string | undefined,
  items: readonly ExplorerItem[] | null,
  front: string | null,
  onStudyTab: () => void,
) {
  const pref = `explorer.study:${root}`
  const [drilled, setDrilled] = useState<string | null>(null)
  /** A tab whose Study isn't known yet: its row may come with the next reload. */
  const pending = useRef<string | null>(null)
  /** After "All studies" the list stays while the researcher moves within this Study. */
  const lastStudy = useRef<string | null>(null)
  const studyTab = useStable(onStudyTab)

  useEffect(() => {
    setDrilled(root === undefined ? null : readPref(pref))
  }, [root, pref])

  const drill = useStable((ref: string | null) => {
    setDrilled(ref)
    if (root !== undefined) writePref(pref, ref)
  })

  useEffect(() => {
    pending.current = front
  }, [front])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new tab in front is looked up at once
  useEffect(() => {
    if (!items || pending.current === null) return
    const ref = studyOfTab(items, pending.current)?.view?.ref
    if (ref === undefined) return
    pending.current = null
    studyTab()
    if (ref === lastStudy.current) return
    lastStudy.current = ref
    if (ref !== drilled) drill(ref)
  }, [front, items, drilled, drill, studyTab])

  return {
    /** Undefined shows the list of Studies. */
    study:
      drilled === null
        ? undefined
        : allStudies(items ?? []).find((row) => row.view?.ref === drilled),
    drillInto(ref: string) {
      lastStudy.current = ref
      drill(ref)
    },
    drillOut() {
      pending.current = null
      drill(null)
    },
  }
}
