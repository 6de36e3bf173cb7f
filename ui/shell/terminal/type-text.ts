import { quillmoor } from '../../bridge/quillmoor'
import { typeable } from './typed-words'

/** A program that gets text and Return at once takes them for a paste. */
const SUBMIT_DELAY_MS = 150

/** Everything that the app itself types into a terminal goes through here; `submit` presses Return. */
export function typeText(terminal: number, text: string, submit = false): void {
  quillmoor.terminal.write(terminal, typeable(text))
  if (submit) setTimeout(() => quillmoor.terminal.write(terminal, '\r'), SUBMIT_DELAY_MS)
}
