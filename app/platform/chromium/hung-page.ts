import type { Stop } from '../platform'
import type { Session } from './connection'

const ASK_MS = 1500
/** Far longer than any work of the page; counted in questions, since a computer may sleep meanwhile. */
const UNANSWERED = 5

/** Ends a page's process, however busy it is. The browser then closes a window that was to close. */
export const endPage = (session: Session): void =>
  void session.send('Page.crash').catch(() => undefined)

/**
 * Ends a page that has stopped answering. Nobody could close its window otherwise: the browser asks
 * the page first, and waits as long as we follow it.
 */
export function endWhenHung(session: Session): Stop {
  let waiting = false
  let unanswered = 0
  const answered = () => {
    waiting = false
    unanswered = 0
  }
  const timer = setInterval(() => {
    if (waiting && ++unanswered === UNANSWERED) endPage(session)
    if (waiting) return
    waiting = true
    void session.send('Runtime.evaluate', { expression: '0' }).then(answered, answered)
  }, ASK_MS)
  timer.unref()
  return () => clearInterval(timer)
}
