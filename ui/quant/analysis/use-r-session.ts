/*
 * Runs code in the R session of one folder through the bridge and collects what comes back. Each
 * reply is split into console lines and panes, numbered from one counter and cut to the newest.
 * The session's state is asked for regularly while the view is visible, and after every run and
 * restart. A restart makes the answers of earlier runs void, by way of a counter that each run
 * compares before it adds anything.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type {
  ConsoleItem,
  ConsoleRequest,
  ConsoleText,
  RSessionReply,
  RSessionState,
} from '../../../core/quant/model/r-console'
import { quillmoor } from '../../bridge/quillmoor'
import { useLatest } from '../../kit/use-latest'

/** The most lines and panes that are kept. */
const KEEP_LINES = 400
const KEEP_PANES = 60
/**
 * Time between two questions about the state, here 30 seconds.
 */
const POLL_MS = 30_000

export type ConsoleLine = ConsoleText & { key: number }
export type ScratchPane = Exclude<ConsoleItem, ConsoleText> & { key: number }

export interface ShownRSession {
  state: RSessionState
  /** Oldest first. */
  lines: readonly ConsoleLine[]
  /** Newest first. */
  panes: readonly ScratchPane[]
  /** Packages that the last run didn't find. */
  missing: readonly string[]
  /** A run waits for its answer. */
  running: boolean
  /** Null when it failed, or R was restarted meanwhile. */
  run(request: ConsoleRequest): Promise<RSessionReply | null>
  restart(): Promise<void>
  clear(): void
}

const isText = (item: ConsoleItem): item is ConsoleText => 'text' in item

const OFF: RSessionState = { state: 'off', version: null }
const NOTHING = { lines: [], panes: [], missing: [] } satisfies Pick<
  ShownRSession,
  'lines' | 'panes' | 'missing'
>

/** The R that an open Analysis keeps for itself, and what was run in it here. */
export function useRSession(
  folder: string,
  visible: boolean,
  onError: (problem: unknown) => void,
): ShownRSession {
  const [state, setState] = useState(OFF)
  const [shown, setShown] = useState<Pick<ShownRSession, 'lines' | 'panes' | 'missing'>>(NOTHING)
  // A count and not a flag, since runs may overlap: when the first of two is answered it falls
  // from 2 to 1 and `running` stays true.
  const [inFlight, setInFlight] = useState(0)
  const restarts = useRef(0)
  const nextKey = useRef(0)
  const report = useLatest(onError)

  // A failed question is passed over, and the last known state stays.
  const ask = useCallback(
    () => quillmoor.run('research', 'rSessionState', folder).then(setState, () => {}),
    [folder],
  )
  useEffect(() => {
    if (!visible) return
    ask()
    const timer = setInterval(ask, POLL_MS)
    return () => clearInterval(timer)
  }, [visible, ask])
  // Stops R when the view unmounts or turns to another folder; by then nobody is left to tell of a
  // failure.
  useEffect(
    () => () => {
      quillmoor.run('research', 'rSessionStop', folder).catch(() => {})
    },
    [folder],
  )

  // What is shown changes through updater functions, so these actions needn't depend on it and
  // overlapping runs don't overwrite each other's lines.
  const actions = useMemo(() => {
    const add = ({ items, missing }: RSessionReply) => {
      const texts = items.filter(isText).map((item) => ({ ...item, key: nextKey.current++ }))
      // Numbered in the order R gave them and reversed only when added, so the newest pane comes
      // first.
      const others = items
        .filter((item) => !isText(item))
        .map((item) => ({ ...item, key: nextKey.current++ }) as ScratchPane)
      setShown(({ lines, panes }) => ({
        lines: [...lines, ...texts].slice(-KEEP_LINES),
        panes: [...others.reverse(), ...panes].slice(0, KEEP_PANES),
        missing,
      }))
    }
    return {
      async run(request: ConsoleRequest) {
        const epoch = restarts.current
        setInFlight((count) => count + 1)
        // A guess until the question in `finally` brings the real state.
        setState((last) => ({ ...last, state: last.state === 'off' ? 'starting' : 'busy' }))
        try {
          const reply = await quillmoor.run('research', 'rSessionRun', folder, request)
          // R was restarted while this run waited, so its reply belongs to the old session;
          // `finally` still lowers the count.
          if (restarts.current !== epoch) return null
          add(reply)
          return reply
        } catch (problem) {
          if (restarts.current === epoch) report.current(problem)
          return null
        } finally {
          setInFlight((count) => count - 1)
          ask()
        }
      },
      async restart() {
        // Raised before the stop is awaited, so that a run answered or broken off meanwhile
        // already counts as old.
        restarts.current++
        try {
          await quillmoor.run('research', 'rSessionStop', folder)
        } catch (problem) {
          report.current(problem)
        }
        const text = 'R restarted. The next run starts a new session.'
        const note: ConsoleLine = { kind: 'note', text, key: nextKey.current++ }
        // Panes outlive the restart, but the lines give way to the note.
        setShown(({ panes }) => ({ lines: [note], panes, missing: [] }))
        ask()
      },
      clear: () => setShown(({ missing }) => ({ lines: [], panes: [], missing })),
    }
  }, [folder, ask, report])
  return { state, ...shown, running: inFlight > 0, ...actions }
}
