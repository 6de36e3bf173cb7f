import { withoutAddressees } from './addressed-lines'
import { withoutTurnCounts } from './counted-names'
import { withoutDates } from './dated-lines'
import { withColonsAtMarkedNames } from './marked-names'
import { withoutMistypedColons } from './mistyped-colons'
import { withColonsAtNamesAbove } from './names-above'
import { withColonsForSigns } from './names-before-signs'
import { withNamesFirst } from './names-behind-signs'
import { withRemarksSaid } from './remarks-at-names'
import { withSignaturesFirst } from './signed-lines'
import { withoutSpelledTimes } from './spelled-times'
import { withoutTabs } from './tabbed-lines'
import { withTimesFirst } from './times-behind'

/**
 * Each knows one way to write who speaks, and when, makes `[0:05] Ana: words` or `Ana (0:05):` of it, and adds
 * those who speak for certain to `speakers`.
 */
const CHANGES: ((lines: readonly string[], speakers: Set<string>) => readonly string[])[] = [
  // "5 seconds" above `0:05`
  withoutSpelledTimes,
  // `[14.03.25, 15:04] Ana: words`
  withoutDates,
  // `15:04:00 From Ana to Everyone: words`
  withoutAddressees,
  // `words (Ana)`
  withSignaturesFirst,
  // `**Ana** words`
  withColonsAtMarkedNames,
  // `Ana (laughs): words`
  withRemarksSaid,
  // Ana, a tab and words
  withoutTabs,
  // `Ana: words #0:05#`
  withTimesFirst,
  // `0:05 Ana`, `[Ana] words`
  withNamesFirst,
  // `Ana – words`
  withColonsForSigns,
  // `Ana`, and words below
  withColonsAtNamesAbove,
  // `A1: words`, `A2: words`
  withoutTurnCounts,
  // `Ana; words`
  withoutMistypedColons,
]

interface UsualLines {
  lines: readonly string[]
  speakers: ReadonlySet<string>
}

export function inUsualForm(written: readonly string[]): UsualLines {
  const speakers = new Set<string>()
  const lines = CHANGES.reduce((changed, change) => change(changed, speakers), written)
  return { lines, speakers }
}
