import { useEffect, useRef, useState } from 'react'
import { errorText } from '../../core/base/errors'
import { useLatest } from '../kit/use-latest'

interface PickedFile<Probe> {
  source: string | undefined
  /** Null while it is being read, or when it can't be. */
  probe: Probe | null
  error: string | null
  /** Asks for another file. */
  choose(): Promise<void>
}

/** The one file to import, and what it holds. Without one the picker opens at once. */
export function usePickedFile<Probe>(
  first: string | undefined,
  handlers: {
    read(path: string): Promise<Probe>
    pick(): Promise<string[]>
    onMany(paths: string[]): void
    onNone(): void
  },
): PickedFile<Probe> {
  const [source, setSource] = useState(first)
  const [read, setRead] = useState<{ probe: Probe } | { error: string } | null>(null)
  const latest = useLatest(handlers)
  useEffect(() => {
    setRead(null)
    if (source === undefined) return
    let gone = false
    latest.current.read(source).then(
      (probe) => gone || setRead({ probe }),
      (problem) => gone || setRead({ error: errorText(problem) }),
    )
    return () => {
      gone = true
    }
  }, [source, latest])

  const picking = useRef(false)
  const choose = async () => {
    // The picker gives the keyboard back before its answer is here: a second Enter would open another one.
    if (picking.current) return
    picking.current = true
    const [path, ...more] = await handlers.pick().catch(() => [])
    // From here on another dialog has the files, or none: until this one is gone, that Enter would still count.
    if (more.length > 0) return handlers.onMany([path!, ...more])
    if (path === undefined && source === undefined) return handlers.onNone()
    picking.current = false
    if (path !== undefined) setSource(path)
  }
  const asked = useRef(first !== undefined)
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once, when the dialog opens
  useEffect(() => {
    if (asked.current) return
    asked.current = true
    choose()
  }, [])

  return {
    source,
    probe: read && 'probe' in read ? read.probe : null,
    error: read && 'error' in read ? read.error : null,
    choose,
  }
}
