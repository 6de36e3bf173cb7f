import { isEmptyTag, selectorsOf } from './html-tokens'
import { ENDED_BY } from './omitted-tags'

interface Element {
  name: string
  selectors: readonly string[]
}

/** No style means what stands further in, nor does an end tag. */
const DEEPEST = 50

/** What a web page's next words stand in. */
export class OpenElements {
  private readonly open: Element[] = []

  start(name: string, attributes: string): void {
    while (ENDED_BY[this.open.at(-1)?.name ?? '']?.test(name)) this.open.pop()
    if (!isEmptyTag(name, attributes))
      this.open.push({ name, selectors: selectorsOf(name, attributes) })
  }

  end(name: string): void {
    const least = Math.max(0, this.open.length - DEEPEST)
    for (let at = this.open.length - 1; at >= least; at--)
      if (this.open[at]!.name === name) {
        this.open.length = at
        return
      }
  }

  /** Whether such elements are open, outermost first, each meant by all its names. */
  include(elements: readonly (readonly string[])[]): boolean {
    let left = elements.length
    const least = Math.max(0, this.open.length - DEEPEST)
    for (let at = this.open.length - 1; left > 0 && at >= least; at--)
      if (elements[left - 1]!.every((each) => this.open[at]!.selectors.includes(each))) left--
    return left === 0
  }
}
