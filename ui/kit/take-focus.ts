/** As a `ref`: what appears takes the keyboard. */
export const takeFocus = (element: HTMLElement | null): void => element?.focus()

/** As a `ref`: typing replaces what stands in the field. */
export const selectAll = (field: HTMLInputElement | null): void => field?.select()
