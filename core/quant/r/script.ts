import { comparePlain } from '../../base/text'

/** A `#` may stand in a text, and a quote in a comment. */
const COMMENT_OR_TEXT =
  /#.*|"(?:\\[\s\S]|[^"\\])*(?:"|$)|'(?:\\[\s\S]|[^'\\])*(?:'|$)|`(?:\\[\s\S]|[^`\\])*(?:`|$)/g

/** An R script as far as it runs. */
export const withoutComments = (script: string): string =>
  script.replace(COMMENT_OR_TEXT, (part) => (part.startsWith('#') ? '' : part))

const LOADED =
  /(?<![\w.])(library|require|requireNamespace)\s*\(\s*(["']?)([A-Za-z][A-Za-z0-9.]*)\2(?![\w.]|\s*=[^=])([^()]*)/g
const NAMED = /(?<![\w.])([A-Za-z][A-Za-z0-9.]*):::?(?=[A-Za-z._])/g

/** What stands before a call whose answer the script looks at. */
const ASKED = /(?:[!&|=]|<-|\b(?:if|while)\s*\()\s*(?:suppress\w+\s*\(\s*)*$/

/** The R packages that a script can't do without, as far as it names them, sorted. */
export function packagesOf(script: string): string[] {
  const code = withoutComments(script)
  // An answer or a column may be called `Plan::Pro`.
  const plain = code.replace(COMMENT_OR_TEXT, '""')
  const names = Array.from(plain.matchAll(NAMED), ([, name]) => name!)
  const optional = new Set<string>()
  for (const { index, 1: call, 2: quote, 3: name, 4: more } of code.matchAll(LOADED)) {
    // `if (requireNamespace("x", quietly = TRUE))` has an answer for its absence.
    if (call !== 'library' && ASKED.test(code.slice(0, index))) optional.add(name!)
    // Without quotes, these stand for a variable that holds the name.
    const isVariable = !quote && (call === 'requireNamespace' || more!.includes('character.only'))
    if (!isVariable) names.push(name!)
  }
  return [...new Set(names)].filter((name) => !optional.has(name)).sort(comparePlain)
}

export const drawsCharts = (script: string): boolean => /\bqm_chart\s*\(|\bggplot2?\b/.test(script)
