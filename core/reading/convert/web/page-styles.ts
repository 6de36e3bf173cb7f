import { rulesOf } from './css-rules'
import { type Display, displayIn } from './html-apart'

/** What a web page's own styles say of some of its words, by selectors such as `.menu`, `#menu` or `nav.menu`. */
export interface PageStyles {
  /** Classes that raise: `c3` for `.c3{vertical-align:super}`. */
  raised: ReadonlySet<string>
  visibility: ReadonlyMap<string, readonly Visibility[]>
  displays: ReadonlyMap<string, Display>
}

interface Visibility {
  hides: boolean
  /** Where several speak of an element, the heaviest holds. */
  weight: number
  /** Classes that the element must have, too: `.show` for `.menu.show`. */
  beside: readonly string[]
  /** What it must stand in, outermost first, each by all its names: `nav` and `ul` for `nav ul .menu`. */
  within: readonly (readonly string[])[]
}

/** As word processors write footnotes' marks and exponents. */
export const RAISES = /\bvertical-align\s*:\s*super\b/i
/** Or is there only for those who have the page read to them. */
export const HIDES =
  /(?:^|[;\s])(?:display\s*:\s*none|visibility\s*:\s*hidden|mso-hide\s*:\s*all|clip\s*:\s*rect\(\s*[01](?:px)?[\s,]+[01](?:px)?|left\s*:\s*-\d{4,}px)\b/i
const SHOWS = /(?:^|[;\s])(?:display\s*:\s*(?!none\b)|visibility\s*:\s*(?!hidden\b))\w/i
const CLASS = /\.([\w-]+)/g
/** For elements wherever they stand, and what each part of a selector names. */
const ANYWHERE = /^(?:[a-z][a-z\d]*)?(?:[.#](?:[\w-]|\\.)+)?$/i
/** Of one element, by several of its classes. */
const TOGETHER = /^(?:[a-z][a-z\d]*)?(?:\.(?:[\w-]|\\.)+){2,}$/i
const NAMED = /[.#]?(?:[\w-]|\\.)+/g
const POINTED_AT = /:(?:hover|focus|active)\b/i
/** Of a class alone: `.display.math` says nothing of other formulas. */
const LAST_CLASS = /(?<=(?:^|[\s>+~])[a-z\d]*)\.[\w-]+$/i

/**
 * Whether `.menu.open` holds is told by the element itself. But what hides in one place and shows in another is
 * left alone: what belongs to a menu that was open, or to another width of the window, may be text that
 * somebody saw.
 */
export function pageStyles(html: string): PageStyles {
  const raised = new Set<string>()
  const visibility = new Map<string, Visibility[]>()
  const shownSomewhere = new Set<string>()
  const displays = new Map<string, Display>()
  let order = 0
  for (const { selector, declarations, isSure } of rulesOf(html)) {
    order++
    if (RAISES.test(declarations))
      for (const [, name] of selector.matchAll(CLASS)) raised.add(name!)
    const hides = HIDES.test(declarations)
    const display = isSure && !hides && displayIn(declarations)
    if (!display && !hides && !SHOWS.test(declarations)) continue
    for (const part of selector.split(',')) {
      // Under the pointer only: menus, explanations, the sign that links to a heading.
      if (POINTED_AT.test(part)) continue
      const written = part.trim()
      const isAnywhere = ANYWHERE.test(written)
      const name = named(isAnywhere ? written : (LAST_CLASS.exec(written)?.[0] ?? ''))
      if (display && name) displays.set(name, display)
      const elements = isSure ? written.split(/\s*[\s>]\s*/).map(namesOf) : []
      const [first, ...beside] = elements.at(-1) ?? []
      if (first && elements.every((names) => names.length > 0)) {
        const weight = weightOf(written, declarations) + order
        addTo(visibility, first, { hides, weight, beside, within: elements.slice(0, -1) })
      }
      if (!hides && (!first || elements.length > 1))
        for (const [each] of part.matchAll(NAMED)) shownSomewhere.add(named(each))
    }
  }
  const isShown = (name: string) => shownSomewhere.has(name.slice(Math.max(0, name.search(/[.#]/))))
  for (const [name, said] of visibility) {
    const left = said.filter(({ hides, beside }) => !hides || ![name, ...beside].some(isShown))
    if (left.length === said.length) continue
    visibility.set(name, left)
    displays.delete(name)
  }
  return { raised, visibility, displays }
}

/** `.md\:block` is the class `md:block`. */
const named = (selector: string): string => selector.trim().replaceAll('\\', '')

/** Of one element; the first with the tag's name, if that is said: `div.a` and `.b` for `div.a.b`. */
function namesOf(selector: string): string[] {
  if (ANYWHERE.test(selector)) return [named(selector)]
  if (!TOGETHER.test(selector)) return []
  const tag = selector.slice(0, selector.indexOf('.'))
  const [first = '', ...others] = (selector.match(/\.(?:[\w-]|\\.)+/g) ?? []).map(named)
  return [tag + first, ...others]
}

/** No page means more by it. */
const MOST_OF_A_CLASS = 100

/** The heavier one of two that speak of the same elements. */
function addTo(visibility: Map<string, Visibility[]>, name: string, next: Visibility): void {
  const said = visibility.get(name) ?? []
  const placeOf = ({ beside, within }: Visibility) => `${beside.join('')} ${within.join(' ')}`
  const among = placeOf(next)
  const at = said.findIndex((each) => placeOf(each) === among)
  if (at < 0 && (among === ' ' || said.length < MOST_OF_A_CLASS)) said.push(next)
  else if (at >= 0 && next.weight >= said[at]!.weight) said[at] = next
  visibility.set(name, said)
}

/** More than there are rules. */
const HEAVIER = 1e6

const weightOf = (selector: string, declarations: string): number =>
  HEAVIER *
  ((/!\s*important/i.test(declarations) ? 100 : 0) +
    (selector.includes('#') ? 10 : selector.split('.').length - 1))
