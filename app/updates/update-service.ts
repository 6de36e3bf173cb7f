/*
 * Keeps one state for the app's update and tells listeners when it changes. Events from the
 * updater, and errors that its check throws, all go through `apply`, which asks `nextUpdateState`
 * for the next state. The timer, the menu and the page share `check`, which asks the updater
 * nothing while a round is running or an update is ready.
 */
import { isDeepStrictEqual } from 'node:util'
import type { App } from '../app'
import type { UpdateState, UpdateView } from '../bridge/channels'
import type { Stop, Updater, UpdaterEvent } from '../platform/platform'
import { nextUpdateState } from './update-state'

/**
 * Four hours: 4 × 60 × 60 × 1000.
 */
const CHECK_EVERY_MS = 14_400_000

interface Options {
  /** The running version. */
  current: string
  /** Null when updates are off. */
  updater: Updater | null
  now?(): Date
}

const BUSY: UpdateState['status'][] = ['checking', 'available', 'downloading']
/**
 * `available` is in both lists: the question is answered, so the time is noted, but the download
 * still runs, so no new check may begin.
 */
const ENDS_A_CHECK: UpdateState['status'][] = ['up-to-date', 'available', 'error', 'ready']

/** Where the app's own update stands, whoever asks: the page, the menu or the timer. */
export class UpdateService {
  private state: UpdateState = { status: 'idle' }
  private checkedAt: string | null = null
  private timer: NodeJS.Timeout | null = null
  private readonly listeners = new Set<(view: UpdateView) => void>()

  constructor(private readonly options: Options) {
    options.updater?.onEvent((event) => this.apply(event))
  }

  view(): UpdateView {
    const { current, updater } = this.options
    return { current, enabled: updater !== null, state: this.state, checkedAt: this.checkedAt }
  }

  onChange(listener: (view: UpdateView) => void): Stop {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  start(): void {
    if (!this.options.updater || this.timer) return
    this.timer = setInterval(() => void this.check(), CHECK_EVERY_MS)
    // The timer alone doesn't keep the process alive.
    this.timer.unref()
    // The interval first fires after four hours, so the first check is made by hand.
    void this.check()
  }

  stop(): void {
    if (this.timer) clearInterval(this.timer)
    this.timer = null
  }

  /** Never fails: what went wrong is in the view. */
  async check(): Promise<UpdateView> {
    const { updater } = this.options
    if (!updater || this.ready || BUSY.includes(this.state.status)) return this.view()
    try {
      // Events arrive through `apply` while this runs, so the view returned below already reflects
      // them.
      await updater.check()
    } catch (error) {
      this.apply({ type: 'error', error })
    }
    return this.view()
  }

  get ready(): boolean {
    return this.state.status === 'ready'
  }

  /** Quits and installs what is ready. */
  restart(): void {
    if (this.ready) this.options.updater?.installNow()
  }

  apply(event: UpdaterEvent): void {
    const next = nextUpdateState(this.state, event)
    // Progress of 5 and then 5.5 percent gives the same state twice, and listeners hear of it
    // once.
    if (isDeepStrictEqual(next, this.state)) return
    this.state = next
    if (ENDS_A_CHECK.includes(next.status))
      this.checkedAt = (this.options.now?.() ?? new Date()).toISOString()
    for (const listener of this.listeners) listener(this.view())
  }
}

/** Looks for a newer version now and every few hours, unless the app runs from its sources. */
export function startUpdates({ platform, push }: App, env: NodeJS.ProcessEnv): UpdateService {
  const { version: current, packaged } = platform.life
  const updater = packaged && !env.QUILLMOOR_NO_UPDATES ? platform.updater : null
  // The address and the listener have to be in place before `start`, which checks at once.
  if (env.QUILLMOOR_UPDATE_URL) updater?.setFeed(env.QUILLMOOR_UPDATE_URL)
  const updates = new UpdateService({ current, updater })
  updates.onChange((view) => push('updates:changed', view))
  updates.start()
  return updates
}
