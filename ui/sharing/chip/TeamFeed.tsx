/*
 * Lists what teammates changed, with one line for each entry of `incoming` ahead of the changes
 * already here, and renders nothing when both are empty. The limit cuts `changes` alone: 2
 * incoming entries and 12 changes give 10 lines.
 */
import type { FeedLine } from '../../../core/kernel/model/team'
import type { IncomingSummary } from '../../../core/sharing/model/git-sync'
import { whenLately } from '../../kit/when'
import { changeKey, who } from '../../shell/presence/presence'

/** The most changes that are told. */
const FEED_LINES = 8

/** What the team did lately, the changes still to be pulled first. */
export const TeamFeed = ({
  changes,
  now,
  incoming = [],
}: {
  /**
   * The front of the array is what survives the limit, so the caller has to put the changes that
   * matter most first.
   */
  changes: readonly FeedLine[]
  now: number
  incoming?: readonly IncomingSummary[]
}) =>
  changes.length + incoming.length > 0 && (
    <section className="qm-team-feed">
      <p className="qm-quiet-text">Changes from your team:</p>
      <ul>
        {incoming.map((each) => (
          <li key={who(each)} title={`${who(each)}: fetched, not pulled yet. Sync brings them.`}>
            <strong>{each.name}</strong> · {each.count} {each.count === 1 ? 'change' : 'changes'} to
            pull
          </li>
        ))}
        {changes.slice(0, FEED_LINES).map((line) => (
          <li key={changeKey(line)} title={`${who(line)}: ${line.path}`}>
            <strong>{line.agent ? `${line.name}’s agent` : line.name}</strong> · {line.what}
            {line.place && ` in ${line.place}`} · {whenLately(line.at, now)}
          </li>
        ))}
      </ul>
    </section>
  )
