import { asMapping } from '../../base/yaml'
import { timeIn } from './signatures'

/** What a run of an Analysis leaves in its record, but for the words that people write there. */
export const SAVED = /^(?:script|data|brand)$|^outputs\[[^\]]*\]\.(?!caption$|descri)/

/**
 * Whether the second of two who both ran an Analysis did so last; null where not both did. Half of what
 * one run saved and half of another's would be nobody's result, and neither is a matter of choice.
 */
export function ranLast(old: unknown, first: unknown, second: unknown): boolean | null {
  const [was, one, other] = [old, first, second].map((record) => {
    const run = asMapping(asMapping(record)?.run)
    return run?.outcome === 'ok' ? timeIn(run) : null
  })
  return one && other && one !== was && other !== was ? other > one : null
}
