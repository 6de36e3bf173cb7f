/** The most frames that something asked for just now may take to come up. */
const TRIES = 60

/** Acts on an element as soon as it is laid out: it may belong to a view or pane that is opening. */
export function whenShown(
  selector: string,
  act: (element: HTMLElement) => void,
  tries = TRIES,
): void {
  const element = document.querySelector<HTMLElement>(selector)
  if (element?.checkVisibility()) act(element)
  else if (tries > 0) requestAnimationFrame(() => whenShown(selector, act, tries - 1))
}
