import { rulesOf } from './css-rules'
import { type Display, displayIn } from './html-apart'

/** What a web page's own styles say of some of its words, by selectors such as `.menu`, `#menu` or `nav.menu`. */
export interface PageStyles {
  /** Classes that raise: `c3` for `.c3{vertical-align:super}`. */
  raised: ReadonlySet<string>
  visibility: ReadonlyMap<string, Visibility>
  displays: ReadonlyMap<string, Display>
}

interface Visibility {
  hides: boolean
  /** Where several speak of an element, the heaviest holds. */
  weight: number
}

const RAISES = /\bvertical-align\s*:\s*super\b/i
/** Or is there only for those who have the page read to them. */
export const HIDES =
  /(?:^|[;\s])(?:display\s*:\s*none|visibility\s*:\s*hidden|mso-hide\s*:\s*all|clip\s*:\s*rect\(\s*[01](?:px)?[\s,]+[01](?:px)?|left\s*:\s*-\d{4,}px)\b/i
const SHOWS = /(?:^|[;\s])(?:display\s*:\s*(?!none\b)|visibility\s*:\s*(?!hidden\b))\w/i
const CLASS = /\.([\w-]+)/g
/** For elements wherever they stand, and what each part of a selector names. */
const ANYWHERE = /^(?:[a-z][a-z\d]*)?(?:[.#](?:[\w-]|\\.)+)?$/i
const NAMED = /[.#]?(?:[\w-]|\\.)+/g
const POINTED_AT = /:(?:hover|focus|active)\b/i
/** Of a class alone: `.display.math` says nothing of other formulas. */
const LAST_CLASS = /(?<=(?:^|[\s>+~])[a-z\d]*)\.[\w-]+$/i

/**
 * What hides in one place and shows in another is left alone: what belongs to a menu that was open, or to
 * another width of the window, may be text that somebody saw.
 */
export function pageStyles(html: string): PageStyles {
  const raised = new Set<string>()
  const visibility = new Map<string, Visibility>()
  const shownSomewhere = new Set<string>()
  const displays = new Map<string, Display>()
  let order = 0
  for (const { selector, declarations, isSure } of rulesOf(html)) {
    order++
    if (RAISES.test(declarations))
      for (const [, name] of selector.matchAll(CLASS)) raised.add(name!)
    const hides = HIDES.test(declarations)
    const display = isSure && displayIn(declarations)
    if (!display && !hides && !SHOWS.test(declarations)) continue
    for (const part of selector.split(',')) {
      // Under the pointer only: menus, explanations, the sign that links to a heading.
      if (POINTED_AT.test(part)) continue
      const isAnywhere = ANYWHERE.test(part.trim())
      const name = named(isAnywhere ? part : (LAST_CLASS.exec(part.trim())?.[0] ?? ''))
      if (display && name) displays.set(name, display)
      if (isAnywhere && isSure) {
        const weight = weightOf(name, declarations) + order
        if (weight >= (visibility.get(name)?.weight ?? 0)) visibility.set(name, { hides, weight })
      } else if (!hides) for (const [each] of part.matchAll(NAMED)) shownSomewhere.add(named(each))
    }
  }
  for (const [name, { hides }] of visibility) {
    if (!hides || !shownSomewhere.has(name.slice(Math.max(0, name.search(/[.#]/))))) continue
    visibility.delete(name)
    displays.delete(name)
  }
  return { raised, visibility, displays }
}

/** `.md\:block` is the class `md:block`. */
const named = (selector: string): string => selector.trim().replaceAll('\\', '')

/** More than there are rules. */
const HEAVIER = 1e6

const weightOf = (selector: string, declarations: string): number =>
  HEAVIER *
  ((/!\s*important/i.test(declarations) ? 4 : 0) +
    (selector.includes('#') ? 3 : selector.includes('.') ? 1 : 0))
