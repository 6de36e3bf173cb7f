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

/**
 * The browser keeps one list for the page of all that was typed. Once the field with the keyboard has
 * nothing left to take back, its Undo would go on with words in another, even out of sight.
 */
export function listenForUndo(): void {
  addEventListener(
    'beforeinput',
    (event) => {
      if (!event.inputType.startsWith('history')) return
      const { activeElement } = document
      // From an editor's button, its fields are taken back.
      const own = activeElement?.closest('[data-editing]') ?? activeElement
      if (own !== document.body && own?.contains(event.target as Node)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
}
