import { withoutLineNumbers } from './line-numbers'
import { withColonsBehind } from './loose-turns'
import { withMarkedNames } from './marked-names'
import { withMistypedColons } from './mistyped-colons'
import { withColons } from './names-above'
import { withNamesBefore } from './names-behind'
import { withPlainStamps } from './stamps-behind'
import { withoutTabs } from './tabbed-lines'

/** Each knows one way to write who speaks, and when, and makes `[0:05] Ana: words` or `Ana (0:05):` of it. */
const CHANGES = [
  withMarkedNames,
  withoutLineNumbers,
  withoutTabs,
  withPlainStamps,
  withNamesBefore,
  withColonsBehind,
  withColons,
  withMistypedColons,
]

export const inUsualForm = (lines: readonly string[]): readonly string[] =>
  CHANGES.reduce((changed, change) => change(changed), lines)
