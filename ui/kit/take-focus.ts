/** As a `ref`: what appears takes the keyboard. */
export const takeFocus = (element: HTMLElement | null): void => element?.focus()
