export const FOCUSABLE =
  'a[href], button, input, select, textarea, summary, [tabindex]:not([tabindex="-1"]), [contenteditable="true"]'

export const isShown = (element: Element): boolean =>
  element.isConnected && element.checkVisibility()

export const canTakeFocus = (element: HTMLElement): boolean =>
  isShown(element) && !element.matches(':disabled') && !element.closest('[inert]')

/** What Tab leads to in a part of the page, which may be such a thing itself. */
export const focusableIn = (part: Element): HTMLElement[] =>
  [part, ...part.querySelectorAll(FOCUSABLE)].filter(
    (each): each is HTMLElement =>
      each instanceof HTMLElement &&
      each.matches(FOCUSABLE) &&
      each.tabIndex >= 0 &&
      canTakeFocus(each),
  )
