/** A slide that doesn't fit even at the smallest size. */
export interface Misfit {
  /** As its foot shows it; the cover is slide 1. */
  slide: number
  what: string
}

/** As much of a page's elements as the fitting needs: the page and the printing window both run it. */
interface Element {
  closest(selector: string): Element | null
  querySelector(selector: string): Element | null
  querySelectorAll(selector: string): Iterable<Element>
  getBoundingClientRect(): {
    top: number
    bottom: number
    right: number
    width: number
    height: number
  }
  matches(selector: string): boolean
  scrollHeight: number
  clientHeight: number
  style: { setProperty(name: string, value: string): void }
}

/**
 * Sets each slide's contents smaller until they fit, by its style variable `--fit`, and tells of
 * those that don't. It is sent into the printing window as text, so everything it needs is in it.
 */
export function fitSlides(page: Pick<Element, 'querySelectorAll'>): Misfit[] {
  const smallest = 0.62
  const step = 0.04
  const names: [selector: string, name: string][] = [
    ['.action', '“What to do”'],
    ['.clip-slide__caption', 'the clip’s caption'],
    ['.quote', 'a quote'],
    ['.finding', 'the Finding'],
    ['.output--table', 'the table'],
    ['.output', 'the chart'],
    ['.image', 'the image'],
    ['.questions', 'the research questions'],
    ['.sample', 'the sample'],
    ['.evidence__panel', 'the panel’s text'],
  ]
  const nameOf = (element: Element) =>
    names.find(([selector]) => element.closest(selector))?.[1] ?? 'the text'

  const misfitOf = (slide: Element): string | null => {
    const inner = slide.querySelector('.slide__inner')
    if (!inner) return null
    const box = slide.getBoundingClientRect()
    const foot = slide.querySelector('.slide__foot')
    const bottom = (foot?.getBoundingClientRect().top ?? box.bottom) - 1
    const right = box.right - 1
    for (const panel of slide.querySelectorAll('.evidence__panel'))
      if (panel.scrollHeight > panel.clientHeight + 2)
        return `${nameOf(panel)} runs past the bottom of its panel`
    const pictures = '.output__chart, .image img, .clip-slide__media img, .clip-slide__media video'
    for (const picture of slide.querySelectorAll(pictures))
      if (picture.getBoundingClientRect().height < box.height * 0.12)
        return `${picture.closest('.clip-slide__media') ? 'the clip' : nameOf(picture)} is squeezed to almost nothing`
    // A chart keeps a height that it can be read at, and then covers what stands below it.
    for (const chart of slide.querySelectorAll('.output--chart'))
      if (chart.scrollHeight > chart.clientHeight + 2)
        return `${nameOf(chart)} runs into what is below it`
    const contents =
      'p, li, h1, h2, h3, h4, h5, h6, blockquote, figcaption, img, video, table, pre, .action, .sample__card'
    for (const element of slide.querySelectorAll(contents)) {
      const own = element.getBoundingClientRect()
      if (own.width === 0 && own.height === 0) continue
      if (own.bottom > bottom + 1) return `${nameOf(element)} runs past the bottom`
      if (own.right > right + 1) return `${nameOf(element)} runs off the side`
    }
    return null
  }

  return [...page.querySelectorAll('section.slide')].flatMap((slide, index) => {
    if (slide.matches('.slide--cover')) return []
    let fit = 1
    const misfitAtFit = () => {
      slide.style.setProperty('--fit', String(fit))
      return misfitOf(slide)
    }
    let what = misfitAtFit()
    while (what && fit > smallest + 0.001) {
      fit = Math.round((fit - step) * 100) / 100
      what = misfitAtFit()
    }
    return what ? [{ slide: index + 1, what }] : []
  })
}

export const misfitWarning = ({ slide, what }: Misfit): string =>
  `Slide ${slide} doesn't fit, even set smaller: ${what} in the PDF and the preview. Shorten its text, or split it into two slides at a --- line.`
