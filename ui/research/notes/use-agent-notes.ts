import { useEffect, useRef } from 'react'
import { plural } from '../../../core/base/text'
import type { Note } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { say } from '../../kit/say'
import { useLatest } from '../../kit/use-latest'

/** What it wrote last is on the page by then. */
const READ_MS = 1000

/** Tells of the Notes that an agent adds to the page in front: all together, once it has stopped. */
export function useAgentNotes(visible: boolean, notes: readonly Note[] | undefined): void {
  const latest = useLatest(notes)
  const known = useRef<ReadonlySet<string> | null>(null)
  const isRead = notes !== undefined
  useEffect(() => {
    if (!visible || !isRead) return
    const idsNow = () => new Set(latest.current?.map(({ id }) => id))
    known.current = idsNow()
    let timer: ReturnType<typeof setTimeout> | undefined
    const tell = () => {
      const added = latest.current?.filter(
        ({ id, source }) => source === 'agent' && !known.current?.has(id),
      )
      known.current = idsNow()
      if (added?.length) say(`The agent added ${plural(added.length, 'Note')} to this page`)
    }
    const stop = quillmoor.agents.onStatusChanged(({ state }) => {
      clearTimeout(timer)
      if (state !== 'busy') timer = setTimeout(tell, READ_MS)
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [visible, isRead, latest])
}
