import { comparePlain } from '../../base/text'

/** An R script as far as it runs; a `#` in a text cuts its line too. */
export const withoutComments = (script: string): string => script.replace(/#.*/g, '')

const LOADED =
  /(?<![\w.])(library|require|requireNamespace)\s*\(\s*(["']?)([A-Za-z][A-Za-z0-9.]*)\2(?![\w.]|\s*=[^=])([^()]*)/g
const NAMED = /(?<![\w.])([A-Za-z][A-Za-z0-9.]*):::?(?=[A-Za-z._])/g

/** The R packages that a script names, sorted. */
export function packagesOf(script: string): string[] {
  const code = withoutComments(script)
  const names = Array.from(code.matchAll(NAMED), ([, name]) => name!)
  for (const [, call, quote, name, more] of code.matchAll(LOADED)) {
    // Without quotes, these stand for a variable that holds the name.
    const isVariable = !quote && (call === 'requireNamespace' || more!.includes('character.only'))
    if (!isVariable) names.push(name!)
  }
  return [...new Set(names)].sort(comparePlain)
}

export const drawsCharts = (script: string): boolean => /\bqm_chart\s*\(|\bggplot2?\b/.test(script)
