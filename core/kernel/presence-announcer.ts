import { createChain } from '../base/chain'
import type { History } from './model/history'
import type { FocusRecord, Target } from './model/navigation'
import type { SharingNeighbour } from './neighbours'

const MARKS_AFTER_MS = 2000

export interface PresenceHost {
  root: string
  dataRoot: string
  history: History
  sharing: SharingNeighbour
  /** Whether this Workspace is shared in a way that teammates can see it. */
  isEnabled(): Promise<boolean>
}

export interface PresenceAnnouncer {
  /** The researcher is here: tells teammates where. */
  touch(): Promise<void>
  focused(target: Target | null, record: FocusRecord | null): Promise<void>
  /** Files changed: soon tells teammates which versions came from here. */
  changed(): void
  close(): Promise<void>
}

/** Tells teammates through the shared drive who is where and what they wrote last. */
export function createPresenceAnnouncer(host: PresenceHost): PresenceAnnouncer {
  const { root, dataRoot, history, sharing } = host
  const announcements = createChain()
  let closed = false
  let id: string | null = null
  let touchedAt = 0
  let lastMarks = ''
  let focus: [Target | null, FocusRecord | null] = [null, null]
  let timer: NodeJS.Timeout | undefined

  async function announce(touch: boolean): Promise<void> {
    if (closed || !(await host.isEnabled()) || (!touch && touchedAt === 0)) return
    const now = Date.now()
    const marks = await sharing.recentWrites(history, now).catch(() => [])
    const written = JSON.stringify(marks)
    if (!touch && written === lastMarks) return
    const ownId = await sharing.presenceId(dataRoot)
    const name = await sharing.authorName(dataRoot, root)
    const { email } = await sharing.readMe(dataRoot)
    if (touch) touchedAt = now
    id = ownId
    lastMarks = written
    const who = { id: ownId, name, email }
    await sharing.writePresence(root, sharing.presenceFor(who, ...focus, touchedAt, marks))
  }

  // A drive that is away for a moment must not trouble the researcher.
  const queue = (touch: boolean) => announcements.run(() => announce(touch)).catch(() => undefined)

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
      clearTimeout(timer)
      await announcements.idle()
      if (id) await sharing.removePresence(root, id).catch(() => undefined)
    },
  }
}
