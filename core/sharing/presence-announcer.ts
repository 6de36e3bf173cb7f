import { rmSync } from 'node:fs'
import { createChain } from '../base/chain'
import type { History } from '../kernel/model/history'
import type { FocusRecord, Target } from '../kernel/model/navigation'
import { authorName, presenceId, readMe } from './identity'
import { presenceFor, recentWrites, removePresence, writePresence } from './presence'

const TOUCH_MS = 60_000
const MARKS_AFTER_MS = 2000

interface PresenceHost {
  root: string
  dataRoot: string
  history: History
  /** Whether somebody sits before the app; asked once a minute. */
  isHere(): Promise<boolean>
  /** Other folders have no place for records. */
  isSetUp(): Promise<boolean>
}

export interface PresenceAnnouncer {
  /** The researcher is here: tells teammates where. */
  touch(): Promise<void>
  focused(target: Target | null, record: FocusRecord | null): Promise<void>
  /** Files changed: soon tells teammates which versions came from here. */
  changed(): void
  close(): Promise<void>
  /** The same when the process is ending, and can't wait. */
  leaveAtOnce(): void
}

/** Tells teammates through the shared drive who is where and what they wrote last. */
export function createPresenceAnnouncer(host: PresenceHost): PresenceAnnouncer {
  const { root, dataRoot, history } = host
  const announcements = createChain()
  let closed = false
  let id: string | null = null
  let file: string | null = null
  let touchedAt = 0
  let lastMarks = ''
  let focus: [Target | null, FocusRecord | null] = [null, null]
  let timer: NodeJS.Timeout | undefined

  async function announce(touch: boolean): Promise<void> {
    if (closed || !(await host.isSetUp()) || (!touch && touchedAt === 0)) return
    const now = Date.now()
    const marks = await recentWrites(history, now).catch(() => [])
    const written = JSON.stringify(marks)
    if (!touch && written === lastMarks) return
    const ownId = await presenceId(dataRoot)
    const name = await authorName(dataRoot, root)
    const { email } = await readMe(dataRoot)
    if (touch) touchedAt = now
    id = ownId
    lastMarks = written
    const who = { id: ownId, name, email }
    file = await writePresence(root, presenceFor(who, ...focus, touchedAt, marks))
  }

  // A drive that is away for a moment must not trouble the researcher.
  const queue = (touch: boolean) => announcements.run(() => announce(touch)).catch(() => undefined)

  const touching = setInterval(async () => {
    if (await host.isHere().catch(() => false)) void queue(true)
  }, TOUCH_MS).unref()

  return {
    touch: () => queue(true),
    focused(target, record) {
      focus = [target, record]
      return queue(true)
    },
    changed() {
      timer ??= setTimeout(() => {
        timer = undefined
        queue(false)
      }, MARKS_AFTER_MS).unref()
    },
    async close() {
      closed = true
      clearInterval(touching)
      clearTimeout(timer)
      await announcements.idle()
      if (id) await removePresence(root, id).catch(() => undefined)
    },
    leaveAtOnce() {
      closed = true
      if (file) rmSync(file, { force: true })
    },
  }
}
