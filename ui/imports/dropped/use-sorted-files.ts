import { useEffect, useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { quillmoor } from '../../bridge/quillmoor'
import type { FilesRequest } from '../../shell/slots'
import { type DropRow, rowOf } from './drop-kinds'

/** One file is looked at sooner than a dialog could be read. */
const QUICK_MS = 150

/** The files of a drop, each with what it seems to be; null while they are looked at. */
export function useSortedFiles(
  { paths, arrival }: FilesRequest,
  /** There is only one recording or transcript, and nothing to ask about it here. */
  onSingle: (path: string) => void,
) {
  const [rows, setRows] = useState<readonly DropRow[] | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [takesLong, setTakesLong] = useState(false)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the files are sorted once, when the dialog opens
  useEffect(() => {
    let gone = false
    const timer = setTimeout(() => setTakesLong(true), QUICK_MS)
    quillmoor.run('research', 'detectDrop', paths).then(
      (items) => {
        if (gone) return
        const [only, ...others] = items
        const isSingle =
          others.length === 0 &&
          only &&
          !only.ask &&
          arrival === undefined &&
          /recording|transcript/.test(only.kind)
        if (isSingle) onSingle(only.path)
        else setRows(items.map(rowOf))
      },
      (problem) => gone || setError(errorText(problem)),
    )
    return () => {
      gone = true
      clearTimeout(timer)
      // A long look into many files has nobody left who waits for it.
      quillmoor.run('research', 'cancelDetectDrop').catch(() => {})
    }
  }, [])

  const change = (path: string, patch: Partial<DropRow>) =>
    setRows(
      (last) => last?.map((row) => (row.item.path === path ? { ...row, ...patch } : row)) ?? null,
    )
  return { rows, error, takesLong, change }
}
