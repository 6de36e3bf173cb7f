import type { Code, Dimension } from '../../../core/records/model/records'
import { keyName } from '../../desktop/keys'
import { isTopic } from './tags'

/** How many tags the number keys reach. */
const QUICK_KEYS = 9

/** What the keys 1 to 9 put on the open Note; the task codes come last. */
export function quickCodes(codes: readonly Code[]): Code[] {
  const topics = codes.filter(isTopic)
  return [
    ...topics.filter((code) => !code.reserved),
    ...topics.filter((code) => code.reserved),
  ].slice(0, QUICK_KEYS)
}

/** What Shift with 1 to 9 puts on the open Note. */
export const quickGeneral = (dimensions: readonly Dimension[]): Code[] =>
  dimensions.flatMap(({ values }) => values).slice(0, QUICK_KEYS)

/** What the keys of a page with Notes reach. */
export interface NoteKeys {
  /** A Note is open. */
  open: boolean
  codes: readonly Code[]
  dimensions: readonly Dimension[]
  /** On the open Note. */
  toggleTag(id: string): void
  focusComposer(): void
  /** Takes the selected words into a new Note. */
  quote(): void
  askAgent(): void
  focusTags(): void
  close(): void
}

type Press = Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey'>

/** Acts on a free key press (`useViewKeys`); false when the key means nothing to Notes. */
export function pressNoteKey({ key, code, shiftKey }: Press, page: NoteKeys): boolean {
  // With Shift, layouts type all sorts of characters: there the key itself counts.
  const pressed = shiftKey && /^Digit([1-9])$/.exec(code)?.[1]
  const typed = /^[1-9]$/.exec(key)?.[0]
  const tag =
    (pressed && quickGeneral(page.dimensions)[Number(pressed) - 1]) ||
    (typed && quickCodes(page.codes)[Number(typed) - 1])
  if (tag && page.open) {
    page.toggleTag(tag.id)
    return true
  }
  const letter = keyName({ key, code })
  if (letter === 'N') page.focusComposer()
  else if (letter === 'H') page.quote()
  else if (letter === 'A') page.askAgent()
  else if (letter === 'T' && page.open) page.focusTags()
  else if (key === 'Escape' && page.open) page.close()
  else return false
  return true
}
