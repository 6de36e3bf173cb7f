import { asTextField, hasTyped, lastTypedIn, step, willType } from './typed-steps'

const NOT_TYPED_IN = new Set(['checkbox', 'radio', 'button', 'submit', 'range', 'color', 'file'])

/** In a text, that is: what goes to a terminal can't be taken back. */
export function isTyping(element: Element | null): boolean {
  if (element?.closest('.xterm')) return false
  if (element instanceof HTMLInputElement) return !NOT_TYPED_IN.has(element.type)
  return (
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLElement && element.isContentEditable)
  )
}

/** From an editor's button, its fields are taken back. */
const editorInUse = (): Element | null | undefined =>
  document.activeElement?.closest('[data-editing]')

/** In an open editor the latest change isn't saved yet: the one before mustn't go for it. */
export const isEditing = (): boolean => isTyping(document.activeElement) || Boolean(editorInUse())

/**
 * Takes back what was typed last in the field with the keyboard, or puts it there again. False where
 * that is no field: a text editor does it by itself.
 */
export function takeBack(isRedo = false): boolean {
  const { activeElement } = document
  const field = isTyping(activeElement)
    ? asTextField(activeElement)
    : lastTypedIn([...(editorInUse()?.querySelectorAll('input, textarea') ?? [])])
  if (field) step(field, isRedo)
  return field !== null
}

/**
 * The browser keeps one list for the page of all that was typed. Once the field with the keyboard has
 * nothing left to take back, its Undo would go on with words in another, even out of sight; and what
 * was typed elsewhere since would be in the way of what there is.
 */
export function listenForUndo(): void {
  addEventListener(
    'beforeinput',
    (event) => {
      const field = asTextField(event.target)
      if (!event.inputType.startsWith('history')) {
        if (field) willType(field)
        return
      }
      const own = editorInUse() ?? document.activeElement
      const isOwn = own !== document.body && own?.contains(event.target as Node)
      if (!takeBack(event.inputType === 'historyRedo') && isOwn) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
  addEventListener(
    'input',
    (event) => {
      const field = asTextField(event.target)
      const { inputType = '' } = event as InputEvent
      if (field && !inputType.startsWith('history')) hasTyped(field, inputType)
    },
    { capture: true },
  )
}
