/** As a `ref`: what appears takes the keyboard. One goes on writing where a text ends. */
export const takeFocus = (element: HTMLElement | null): void => {
  element?.focus()
  if (element instanceof HTMLTextAreaElement)
    element.setSelectionRange(element.value.length, element.value.length)
}

/** As a `ref`: typing replaces what stands in the field. */
export const selectAll = (field: HTMLInputElement | null): void => field?.select()
