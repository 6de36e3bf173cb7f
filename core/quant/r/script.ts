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

/** The R packages that a script names, sorted. */
export function packagesOf(script: string): string[] {
  const code = withoutComments(script)
  // An answer or a column may be called `Plan::Pro`.
  const plain = code.replace(COMMENT_OR_TEXT, '""')
  const names = Array.from(plain.matchAll(NAMED), ([, name]) => name!)
  for (const [, call, quote, name, more] of code.matchAll(LOADED)) {
    // Without quotes, these stand for a variable that holds the name.
    const isVariable = !quote && (call === 'requireNamespace' || more!.includes('character.only'))
    if (!isVariable) names.push(name!)
  }
  return [...new Set(names)].sort(comparePlain)
}

export const drawsCharts = (script: string): boolean => /\bqm_chart\s*\(|\bggplot2?\b/.test(script)
