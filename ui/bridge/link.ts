type Lane = 'bridge' | 'desktop'
type Receiver = (text: string) => void

/** What the window puts into the page before any script runs. */
declare global {
  var quillmoorInbox: Record<Lane, { push: Receiver } & Iterable<string>>
  var quillmoorSend_bridge: Receiver
  var quillmoorSend_desktop: Receiver
}

const senders = {
  bridge: (text: string) => quillmoorSend_bridge(text),
  desktop: (text: string) => quillmoorSend_desktop(text),
}

/** Carries texts to and from the main process; what came before this call is received first. */
export function openLane(lane: Lane, receive: Receiver): Receiver {
  const waiting = [...quillmoorInbox[lane]]
  quillmoorInbox[lane] = { push: receive, [Symbol.iterator]: () => [].values() }
  for (const text of waiting) receive(text)
  return senders[lane]
}
