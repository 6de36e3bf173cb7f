import {
  type HtmlToken,
  hasClass,
  htmlAttribute,
  isEmptyTag,
  selectorsOf,
  withoutValues,
} from './html-tokens'
import { AROUND, ENDED_BY } from './omitted-tags'
import { OpenElements } from './open-elements'
import { HIDES, type PageStyles } from './page-styles'

/** A page may hide its whole text until its scripts have run. */
const PAGE = /^(?:html|body)$/

const OWN_STYLE = /(?:^|[;\s])(?:display|visibility)\s*:/i

/** For browsers without the element, or for programs: a formula's source, a list of what may be typed. */
const NEVER_SHOWN = new Set(
  'audio video canvas datalist annotation annotation-xml rp title noframes noembed'.split(' '),
)

/** Words for those who have the page read to them, under the names that most sites give them. */
const UNSEEN = new Set(['sr-only', 'visually-hidden', 'visuallyhidden', 'screen-reader-text'])

/** A formula drawn from its letters, beside the same one in full. */
const DRAWN_FORMULA = /\bclass\s*=\s*["']?(?:katex-html\b|mjx-mrow["'] aria-hidden=)/

/** Shown all the same: what appears when one scrolls there, and the formula beside its picture. */
const SEEN = new Set([
  'elementor-invisible',
  'wow',
  'mwe-math-mathml-inline',
  'mwe-math-mathml-display',
  'MJX_Assistive_MathML',
])

const isHidden = (
  name: string,
  attributes: string,
  styles: PageStyles['visibility'],
  around: OpenElements,
): boolean =>
  !isEmptyTag(name, attributes) &&
  !PAGE.test(name) &&
  !hasClass(attributes, SEEN) &&
  (NEVER_SHOWN.has(name) ||
    (name === 'nobr' && attributes.includes('aria-hidden')) ||
    (name === 'dialog' && !/\bopen\b/i.test(attributes)) ||
    (attributes !== '' && isHiddenBy(attributes)) ||
    // What a script has shown says so itself.
    (styles.size > 0 &&
      isStyledAway(selectorsOf(name, attributes), styles, around) &&
      !OWN_STYLE.test(htmlAttribute(attributes, 'style'))))

function isStyledAway(
  selectors: string[],
  styles: PageStyles['visibility'],
  around: OpenElements,
): boolean {
  const said = selectors
    .flatMap((each) => styles.get(each) ?? [])
    .filter(({ beside }) => beside.every((each) => selectors.includes(each)))
    .filter(({ within }) => around.include(within))
  const most = said.reduce((heaviest, { weight }) => Math.max(heaviest, weight), 0)
  return said.some(({ hides, weight }) => hides && weight === most)
}

const isHiddenBy = (attributes: string): boolean =>
  /(?:^|[\s"'])(?:hidden|popover)(?=[\s=/]|$)/i.test(withoutValues(attributes)) ||
  HIDES.test(htmlAttribute(attributes, 'style')) ||
  hasClass(attributes, UNSEEN) ||
  DRAWN_FORMULA.test(attributes)

const MOST_KNOWN = 1000

/**
 * Tells of each piece of a web page in turn whether it belongs to something that the page says not to show:
 * menus, notes for its makers, answers of others. `styles` are the page's own.
 */
export function hiddenSkipper(styles: PageStyles['visibility']): (token: HtmlToken) => boolean {
  /** What is open from the hidden element on, itself first, and how often each name is among them. */
  const open: string[] = []
  const counts = new Map<string, number>()
  /** Where the blocks stand among those: the marks of words end with them. */
  const blocks: number[] = []
  const around = new OpenElements()
  const asksAround = [...styles.values()].flat().some(({ within }) => within.length > 0)
  /** Pages repeat their attributes. */
  const known = new Map<string, boolean>()
  const hides = (name: string, attributes: string): boolean => {
    const tag = `${name} ${attributes}`
    const found = known.get(tag) ?? isHidden(name, attributes, styles, around)
    if (known.size < MOST_KNOWN && !asksAround) known.set(tag, found)
    if (!found && asksAround) around.start(name, attributes)
    return found
  }
  const begin = (name: string) => {
    if (AROUND.test(name)) blocks.push(open.length)
    open.push(name)
    counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  const closeFrom = (at: number) => {
    while (open.length > at) {
      const name = open.pop()!
      counts.set(name, counts.get(name)! - 1)
      if (blocks.at(-1) === open.length) blocks.pop()
    }
  }
  return (token) => {
    if (token.kind === 'text') return open.length > 0
    const { name, attributes } = token
    if (token.kind === 'start') {
      if (open.length > 0 && isEmptyTag(name, attributes)) return true
      while (ENDED_BY[open[blocks.at(-1) ?? -1] ?? '']?.test(name)) closeFrom(blocks.at(-1)!)
      if (open.length === 0 && !hides(name, attributes)) return false
      begin(name)
      return true
    }
    if (open.length === 0) {
      around.end(name)
      return false
    }
    if (counts.get(name)) closeFrom(open.lastIndexOf(name))
    else if (ENDED_BY[open[0]!] && AROUND.test(name)) {
      closeFrom(0)
      around.end(name)
      return false
    }
    return true
  }
}
