import type { Quillmoor } from '../ui/bridge/quillmoor'

declare global {
  /** Functions given to `page.evaluate` run in the page, where this is. */
  var quillmoor: Quillmoor
  var quillmoorInbox: Record<'bridge', { push(message: string): void }>
}
