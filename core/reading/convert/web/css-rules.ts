interface Rule {
  selector: string
  declarations: string
  /** Whether it holds in every window, or only in some. */
  isSure: boolean
}

/** Of a computer's window, in pixels. */
const [NARROWEST, WIDEST] = [1000, 1400]
const PIXELS_AN_EM = 16
const WIDTH = /^\((min-width\s*:|max-width\s*:|width\s*[<>]=?)\s*([\d.]+)(px|r?em)\)$/

/** The rules of a web page's own styles in their order, without those for paper and for telephones. */
export function* rulesOf(html: string): Generator<Rule> {
  /** What is open: rules, and blocks such as `@media` around them. */
  const open: { selector: string; holds: boolean | undefined }[] = [{ selector: '', holds: true }]
  let text = ''
  for (const piece of writtenStyles(html).split(/([{}])/)) {
    const around = open.at(-1)!
    if (piece === '{') {
      const own = text.slice(text.lastIndexOf(';') + 1).trim()
      const isBlock = own.startsWith('@')
      // A rule within another is for what stands in its elements.
      const isWithin = !isBlock && around.selector !== '' && !around.selector.startsWith('@')
      const selector = isWithin ? `& ${own}` : own
      open.push({ selector, holds: both(around.holds, isBlock ? holdsOnScreen(own) : true) })
    } else if (piece === '}' && open.length > 1) {
      open.pop()
      const { selector, holds } = around
      if (!selector.startsWith('@') && holds !== false)
        yield { selector, declarations: text, isSure: holds === true }
    }
    text = piece
  }
}

const both = (one: boolean | undefined, other: boolean | undefined): boolean | undefined =>
  one === false || other === false ? false : one && other

/** Undefined where it depends. */
function holdsOnScreen(block: string): boolean | undefined {
  if (/^@layer\b/i.test(block)) return true
  if (!/^@media\b/i.test(block)) return undefined
  const queries = block.slice('@media'.length).toLowerCase().split(',')
  const answers = queries.map((query) =>
    query
      .trim()
      .split(/\s+and\s+/)
      .map(answerOf)
      .reduce(both),
  )
  return answers.includes(true) || (answers.includes(undefined) ? undefined : false)
}

function answerOf(condition: string): boolean | undefined {
  const medium = /^(?:only\s+)?(screen|all|print)$/.exec(condition)?.[1]
  if (medium) return medium !== 'print'
  const [, limit, size, unit] = WIDTH.exec(condition) ?? []
  if (!limit) return undefined
  const pixels = Number(size) * (unit === 'px' ? 1 : PIXELS_AN_EM)
  if (pixels > NARROWEST && pixels < WIDEST) return undefined
  return /min|>/.test(limit) === pixels <= NARROWEST
}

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
  const written = first + others.map((part) => part.split('*/').slice(1).join('*/')).join(' ')
  // A brace that a page draws begins no rule, and old pages hide their styles from older browsers.
  return written.replace(/"[{}]"|'[{}]'/g, '""').replace(/<!--|-->/g, '')
}
