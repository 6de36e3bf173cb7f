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
