import { withoutAddressees } from './addressed-lines'
import { withOwnCounts } from './counted-names'
import { withoutDates } from './dated-lines'
import { withMarkedNames } from './marked-names'
import { withMistypedColons } from './mistyped-colons'
import { withColons } from './names-above'
import { withColonsBehind } from './names-before-signs'
import { withNamesBefore } from './names-behind-signs'
import { withRemarksSaid } from './remarks-at-names'
import { withSignaturesAhead } from './signed-lines'
import { withoutSpelledTimes } from './spelled-times'
import { withoutTabs } from './tabbed-lines'
import { withStampsBefore } from './times-behind'

/**
 * Each knows one way to write who speaks, and when, makes `[0:05] Ana: words` or `Ana (0:05):` of it, and adds
 * those who speak for certain to `speakers`.
 */
const CHANGES: ((lines: readonly string[], speakers: Set<string>) => readonly string[])[] = [
  withoutSpelledTimes,
  withoutDates,
  withoutAddressees,
  withSignaturesAhead,
  withMarkedNames,
  withRemarksSaid,
  withoutTabs,
  withStampsBefore,
  withNamesBefore,
  withColonsBehind,
  withColons,
  withOwnCounts,
  withMistypedColons,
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
