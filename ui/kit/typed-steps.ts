import { commonEnd, commonStart } from '../../core/base/text-changes'
import { giveUp } from './given-up'

type Field = HTMLInputElement | HTMLTextAreaElement

/** A field's text, and where the caret was. */
interface Held {
  value: string
  start: number
  end: number
}

/** What was typed in one go. */
interface Step {
  before: Held
  after: Held
}

interface Steps {
  done: Step[]
  undone: Step[]
  /** When something was typed last, in milliseconds. */
  at: number
}

/** Who pauses for longer begins anew, as in the text editor. */
const PAUSE_MS = 500
const MOST_STEPS = 200

const steps = new WeakMap<Element, Steps>()
/** As it was before the browser changes it. */
let before: Held | null = null

/** Null for what isn't text, such as a date: the browser takes that back. */
export const asTextField = (element: EventTarget | null): Field | null =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && element.selectionStart !== null)
    ? element
    : null

const held = ({ value, selectionStart, selectionEnd }: Field): Held => ({
  value,
  start: selectionStart ?? value.length,
  end: selectionEnd ?? value.length,
})

export const willType = (field: Field): void => {
  before = held(field)
}

export function hasTyped(field: Field, inputType: string): void {
  const after = held(field)
  const began = before ?? after
  before = null
  const { done, at }: Steps = steps.get(field) ?? { done: [], undone: [], at: 0 }
  const last = done.at(-1)
  const now = Date.now()
  const isHere = last?.after.value === began.value && last.after.end === began.end
  const goesOn =
    inputType === 'insertCompositionText' ||
    (now - at < PAUSE_MS && /^(insertText|insertLineBreak|deleteContent)/.test(inputType))
  if (last && isHere && goesOn) last.after = after
  else done.push({ before: began, after })
  steps.set(field, { done: done.slice(-MOST_STEPS), undone: [], at: now })
}

/**
 * Puts back what stood in a field before somebody typed there, and gave up. Their words can be taken
 * back like a deletion of their own, also once the field is left.
 */
export function putBack(field: Field, text: string): void {
  if (field.value === text) return
  willType(field)
  field.setRangeText(text, 0, field.value.length)
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'deleteByCut' }))
  const lastStep = () => steps.get(field)?.done.at(-1)
  const made = lastStep()
  giveUp({
    isLeft: () => field.isConnected && lastStep() === made,
    bringBack() {
      field.focus()
      step(field, false)
    },
  })
}

/** The field of these in which something was typed last. */
export function lastTypedIn(fields: readonly Element[]): Field | null {
  const typed = fields.filter((field) => steps.has(field))
  const [last] = typed.sort((a, b) => steps.get(b)!.at - steps.get(a)!.at)
  return asTextField(last ?? null)
}

/** Takes back what was typed last in a field, or puts it there again. */
export function step(field: Field, isRedo: boolean): void {
  const known = steps.get(field)
  const [from, to] = known && isRedo ? [known.undone, known.done] : [known?.done, known?.undone]
  const last = from?.pop()
  if (!known || !last) return
  known.at = 0
  const sides = isRedo ? ([last.before, last.after] as const) : ([last.after, last.before] as const)
  if (change(field, ...sides)) to!.push(last)
  // Somebody else changed these words since: what came before them may be gone, too.
  else steps.delete(field)
}

function change(field: Field, now: Held, then: Held): boolean {
  const { from, to, end } = changedPart(now.value, then.value)
  const others = changedPart(now.value, field.value)
  const isBelow = from >= others.to
  if (now.value !== field.value && !isBelow && to > others.from) return false
  const moved = isBelow ? others.end - others.to : 0
  field.setRangeText(then.value.slice(from, end), from + moved, to + moved)
  field.setSelectionRange(then.start + moved, then.end + moved)
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'historyUndo' }))
  return true
}

/** `from` to `to` of one text became `from` to `end` of the other. */
function changedPart(one: string, other: string): { from: number; to: number; end: number } {
  const from = commonStart(one, other)
  const same = commonEnd(one, other, from)
  return { from, to: one.length - same, end: other.length - same }
}
