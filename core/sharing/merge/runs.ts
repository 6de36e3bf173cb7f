import { asMapping, type Mapping, sameData } from '../../base/mapping'
import { timeIn } from './signatures'

/** What a run of an Analysis leaves in its record, but for the words that people write there. */
export const SAVED = /^(?:script|data|brand|run)$|^outputs\[[^\]]*\]\.(?!caption$|descri)/

/**
 * Whether what the second of two saved counts, who both ran an Analysis; null where not both did. Half of
 * what one run saved and half of another's would be nobody's result, and neither is a matter of choice.
 * The later run counts, unless it only saved once more what was there: the other had changed the script.
 */
export function ranLast(old: unknown, first: unknown, second: unknown): boolean | null {
  const [was, one, other] = [old, first, second].map((record) => {
    const run = asMapping(asMapping(record)?.run)
    return run?.outcome === 'ok' ? timeIn(run) : null
  })
  if (!one || !other || one === was || other === was) return null
  const [before, ...saved] = [old, first, second].map(savedBy)
  const [isOneNew, isOtherNew] = saved.map((each) => !sameData(each, before))
  return isOneNew === isOtherNew ? other > one : isOtherNew!
}

/** Without the run itself, and without what people write. */
function savedBy(record: unknown): Mapping {
  const { script, data, brand, outputs } = asMapping(record) ?? {}
  const results = [outputs ?? []].flat().map((output) => {
    const facts = Object.entries(asMapping(output) ?? {})
    return Object.fromEntries(facts.filter(([key]) => SAVED.test(`outputs[].${key}`)))
  })
  return { script, data, brand, results }
}
