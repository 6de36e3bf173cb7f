import {
  type DependencyList,
  useCallback,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react'
import { errorText } from '../../core/base/errors'
import type { ChangeEvent } from '../../core/kernel/model/files'
import type { UnreadableFile } from '../../core/kernel/model/unreadable-files'
import { type Quillmoor, quillmoorTelling } from '../bridge/quillmoor'
import { keepEqual } from './keep-equal'
import { oneAtATime } from './one-at-a-time'
import { useUnread } from './unread/page-context'
import { useLatest } from './use-latest'
import { onWorkspaceChange } from './workspace-changes'

export interface WorkspaceData<T> {
  /**
   * The last answer; null before the first. A failed reload keeps it, and parts
   * that a reload didn't change keep their identity.
   */
  data: T | null
  /** Why nothing could be loaded; a failed reload is told above the view. */
  error: string | null
  /** Reads again now, as after the view's own write; settles once the new answer is there. */
  reload(): Promise<void>
}

interface Options {
  /** Only these changes matter; the list is empty when only a recording's place changed. */
  when?(changes: ChangeEvent[]): boolean
  /** Keep showing the old answer while that of a new target is on its way. */
  keep?: boolean
  /** A view behind others waits until it is seen: then it reads again if anything changed. */
  visible?: boolean
}

interface Answer<T> {
  target: DependencyList
  data: T | null
  error: string | null
  files: readonly UnreadableFile[]
}

const NONE: readonly UnreadableFile[] = []

const same = (a: DependencyList, b: DependencyList) =>
  a.length === b.length && a.every((each, index) => Object.is(each, b[index]))

/**
 * What a view shows of the Workspace: read when it mounts, when `target`
 * changes, and after every burst of changes. However often it is asked, one
 * load runs and one waits; answers for an earlier target are dropped. What
 * `load` gives must be its own: the old answer's parts are put into it.
 */
export function useWorkspaceData<T>(
  /** Asks through what it is given, so that the view says which files couldn't be read. */
  load: (quillmoor: Quillmoor) => Promise<T>,
  target: DependencyList,
  { when, keep = false, visible = true }: Options = {},
): WorkspaceData<T> {
  const [answer, setAnswer] = useState<Answer<T> | null>(null)
  const latest = useLatest({ load, when, visible })
  const current = useRef(async () => {})
  const missed = useRef(false)

  useEffect(() => {
    let gone = false
    const reload = oneAtATime(async () => {
      const unread = new Map<string, UnreadableFile>()
      const teller = quillmoorTelling((found) => {
        for (const file of found) unread.set(file.path, file)
      }, true)
      try {
        const data = await latest.current.load(teller)
        if (gone) return
        const now = [...unread.values()]
        setAnswer((last) => {
          const kept = last ? keepEqual(last.data, data) : data
          const files = last ? keepEqual(last.files, now) : now
          const same =
            last &&
            kept === last.data &&
            files === last.files &&
            last.target === target &&
            !last.error
          return same ? last : { target, data: kept, error: null, files }
        })
      } catch (problem) {
        const error = errorText(problem)
        if (gone) return
        setAnswer((last) => {
          const kept = last && (keep || same(last.target, target))
          const files = [...unread.values()]
          return { target, data: kept ? last.data : null, error, files }
        })
      }
    })
    current.current = reload
    missed.current = false
    reload()
    const stop = onWorkspaceChange((changes) => {
      if (!(latest.current.when?.(changes) ?? true)) return
      if (latest.current.visible) return reload()
      missed.current = true
    })
    return () => {
      gone = true
      stop()
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: the caller says what its load depends on
  }, target)

  useEffect(() => {
    if (!visible || !missed.current) return
    missed.current = false
    current.current()
  }, [visible])

  const reload = useCallback(() => current.current(), [])
  const shown = answer && (keep || same(answer.target, target)) ? answer : null
  const isKept = shown !== null && shown.data !== null
  const files = shown?.files ?? NONE
  const error = shown?.error ?? null
  const unread = useMemo(
    () =>
      files.length === 0 && !(isKept && error) ? null : { files, error: isKept ? error : null },
    [files, error, isKept],
  )
  useUnread(useId(), unread)
  return { data: shown?.data ?? null, error: isKept ? null : error, reload }
}
