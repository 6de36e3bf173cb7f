/** How text moves a short way: not at all for those who want no motion. */
export const gently = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'

/** In so many frames all around a place has its height. */
const SETTLING_FRAMES = 5

/** Brings something to the middle, also where parts of a page are only laid out once they are near. */
export function scrollToMiddle(element: Element): void {
  const innermost = element.querySelector(':not(:has(*))') ?? element
  // What was drawn just now counts as laid out until the next frame, however far away it is.
  const isNear = Math.abs(element.getBoundingClientRect().top) < 2 * innerHeight
  if (isNear && innermost.checkVisibility({ contentVisibilityAuto: true })) {
    element.scrollIntoView({ block: 'center', behavior: gently() })
    return
  }
  let frames = 0
  const settle = () => {
    element.scrollIntoView({ block: 'center', behavior: 'instant' })
    if (++frames < SETTLING_FRAMES) requestAnimationFrame(settle)
  }
  settle()
}
