type Field = HTMLInputElement | HTMLTextAreaElement

const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

/**
 * A field that opens with words in it, such as a half-written Note, has its caret before them: whoever
 * goes on would write "twiceShe looks". Once somebody was in it, it stays where they left it.
 */
export function listenForCaret(): void {
  const known = new WeakSet<Field>()
  addEventListener(
    'focusin',
    ({ target }) => {
      if (!isField(target) || known.has(target)) return
      known.add(target)
      // A press puts it elsewhere after this, and `select()` marks the words only then.
      queueMicrotask(() => {
        const { value, selectionStart, selectionEnd } = target
        if (selectionStart === 0 && selectionEnd === 0)
          target.setSelectionRange(value.length, value.length)
      })
    },
    { capture: true },
  )
}

/**
 * Gives how to put the caret back into the field that has the keyboard now: a dialog that closes gives
 * back the keyboard alone, and what is typed next would go nowhere.
 */
export function caretNow(): () => void {
  const field = document.activeElement
  if (!isField(field) || field.selectionStart === null) return () => {}
  const { selectionStart, selectionEnd } = field
  return () => {
    if (document.activeElement === field) field.setSelectionRange(selectionStart, selectionEnd)
  }
}
