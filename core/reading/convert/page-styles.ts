import { type Display, displayIn } from './html-apart'

/** What a web page's own styles say of some of its words. */
export interface PageStyles {
  /** Classes that raise: `.c3{vertical-align:super}`. */
  raised: ReadonlySet<string>
  /** Selectors of elements that don't show, as `.menu`, `#menu`, `nav` or `nav.menu`. */
  hidden: ReadonlySet<string>
  /** What selectors name whose elements show: a class says more than a tag. */
  shown: ReadonlySet<string>
  /** How selectors place their elements. */
  displays: ReadonlyMap<string, Display>
}

interface Rule {
  selector: string
  declarations: string
  /** Whether it holds on every screen, or only on some. */
  isSure: boolean
}

const RAISES = /\bvertical-align\s*:\s*super\b/i
/** Or is there only for those who have the page read to them. */
export const HIDES =
  /(?:^|[;\s])(?:display\s*:\s*none|visibility\s*:\s*hidden|mso-hide\s*:\s*all|clip\s*:\s*rect\(\s*[01](?:px)?[\s,]+[01](?:px)?|left\s*:\s*-\d{4,}px)\b/i
const SHOWS = /(?:^|[;\s])(?:display\s*:\s*(?!none\b)|visibility\s*:\s*(?!hidden\b))\w/i
const CLASS = /\.([\w-]+)/g
/** For elements wherever they stand, and what each part of a selector names. */
const ANYWHERE = /^(?:[a-z][a-z\d]*)?(?:[.#][\w-]+)?$/i
const NAMED = /[.#]?[\w-]+/g
const LAST_CLASS = /\.([\w-]+)$/

/** For printing alone. */
const ON_PAPER = /^@media\s+(?:only\s+)?print\b[^,]*$/i
const EVERY_SCREEN = /^@media\s+(?:only\s+)?(?:screen|all)$/i

/**
 * A class that hides in one place and shows in another is left alone: what belongs to a menu that was open,
 * or to another width of the window, may be text that somebody saw.
 */
export function pageStyles(html: string): PageStyles {
  const raised = new Set<string>()
  const hidden = new Set<string>()
  const shown = new Set<string>()
  const displays = new Map<string, Display>()
  for (const { selector, declarations, isSure } of rulesOf(writtenStyles(html))) {
    if (RAISES.test(declarations)) for (const name of classesOf(selector)) raised.add(name)
    if (SHOWS.test(declarations)) for (const [name] of selector.matchAll(NAMED)) shown.add(name)
    const display = isSure && displayIn(declarations)
    if (display)
      for (const part of selector.split(',')) {
        const name = ANYWHERE.exec(part.trim()) ?? LAST_CLASS.exec(part.trim())
        if (name) displays.set(name[0], display)
      }
    if (isSure && HIDES.test(declarations))
      for (const part of selector.split(','))
        if (ANYWHERE.test(part.trim())) hidden.add(part.trim())
  }
  for (const selector of hidden) {
    const name = selector.slice(Math.max(0, selector.search(/[.#]/)))
    if (!shown.has(name)) continue
    hidden.delete(selector)
    displays.delete(name)
  }
  return { raised, hidden, shown, displays }
}

const classesOf = (selector: string): string[] =>
  Array.from(selector.matchAll(CLASS), ([, name]) => name!)

/** The text of all `<style>` elements, without comments. */
function writtenStyles(html: string): string {
  const styles: string[] = []
  const mark = /<(\/?)style\b[^<>]*>/gi
  let start = -1
  for (const { 0: tag, 1: slash, index } of html.matchAll(mark)) {
    if (!slash && start < 0)
      start = /\bmedia\s*=\s*["']?print\b/i.test(tag) ? -1 : index + tag.length
    else if (slash && start >= 0) {
      styles.push(html.slice(start, index))
      start = -1
    }
  }
  const [first = '', ...others] = styles.join('\n').split('/*')
  return first + others.map((part) => part.split('*/').slice(1).join('*/')).join(' ')
}

function* rulesOf(css: string): Generator<Rule> {
  /** What is open: rules, and blocks such as `@media` around them. */
  const open = [{ selector: '', isOnPaper: false, isSure: true }]
  let text = ''
  for (const piece of css.split(/([{}])/)) {
    const around = open.at(-1)!
    if (piece === '{') {
      const selector = text.slice(text.lastIndexOf(';') + 1).trim()
      open.push({
        selector,
        isOnPaper: around.isOnPaper || ON_PAPER.test(selector),
        isSure: around.isSure && (!selector.startsWith('@') || EVERY_SCREEN.test(selector)),
      })
    } else if (piece === '}' && open.length > 1) {
      open.pop()
      const { selector, isOnPaper, isSure } = around
      if (!selector.startsWith('@') && !isOnPaper) yield { selector, declarations: text, isSure }
    }
    text = piece
  }
}
