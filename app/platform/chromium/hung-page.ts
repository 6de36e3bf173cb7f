import { setTimeout as wait } from 'node:timers/promises'
import type { Stop } from '../platform'
import type { Session } from './connection'

const ASK_MS = 1500
/** Far longer than any work of the page; counted in looks, since a computer may sleep meanwhile. */
const UNANSWERED = 5
/** A page can also hang with nobody there. */
const SELDOM_MS = 30_000

/** Answered at the next key or movement, before the page does anything else with it. */
const NEXT_INPUT = `new Promise((answer) => {
  const heard = new AbortController()
  for (const type of ['keydown', 'pointerdown', 'pointermove', 'wheel', 'dragover'])
    addEventListener(type, () => {
      heard.abort()
      answer()
    }, { capture: true, passive: true, signal: heard.signal })
})`

/** Ends a page's process, however busy it is. The browser then closes a window that was to close. */
export const endPage = (session: Session): void =>
  void session.send('Page.crash').catch(() => undefined)

/** Resolves when the page answers, or is gone. */
const answered = (session: Session): Promise<unknown> =>
  session.send('Runtime.evaluate', { expression: '0' }).catch(() => undefined)

async function answerOrEnd(session: Session): Promise<void> {
  let looks = 0
  const timer = setInterval(() => {
    if (++looks === UNANSWERED) endPage(session)
  }, ASK_MS).unref()
  await answered(session)
  clearInterval(timer)
}

export interface HungPageWatch {
  /** The page was given something to do. */
  stirred(): void
  stop: Stop
}

/**
 * Ends a page that has stopped answering. Nobody could close its window otherwise: the browser asks
 * the page first, and waits as long as we follow it. It is asked once it was given something to do;
 * the window lies open all day.
 */
export function endWhenHung(session: Session): HungPageWatch {
  let rest = new AbortController()
  let listens = false
  let stopped = false

  const listen = async () => {
    listens = true
    const input = { expression: NEXT_INPUT, awaitPromise: true }
    await session.send('Runtime.evaluate', input).catch(() => undefined)
    listens = false
    rest.abort()
  }
  const follow = async () => {
    // A computer that has just started may take longer to bring a page up than a hung one may last.
    await answered(session)
    while (!stopped) {
      rest = new AbortController()
      const { signal } = rest
      // Before the question: who answers that will tell of the next key.
      if (!listens) void listen()
      await answerOrEnd(session)
      await wait(SELDOM_MS, undefined, { ref: false, signal }).catch(() => undefined)
      await wait(ASK_MS, undefined, { ref: false })
    }
  }
  void follow()
  return {
    stirred: () => rest.abort(),
    stop() {
      stopped = true
      rest.abort()
    },
  }
}
