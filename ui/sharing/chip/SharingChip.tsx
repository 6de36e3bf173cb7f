/*
 * Puts the chip, its popover and the dialog for an open git question together. The label and the
 * state on the chip come from `shared` and the sync view, the dot from comparing the team's
 * changes with those already looked at. Opening the popover is what marks them as seen. An open
 * question takes the place of the Sync controls and of the counts until it is answered.
 */
import { useMemo, useState } from 'react'
import { sharedWhere } from '../../../core/sharing/model/sharing'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { Popover } from '../../kit/Popover'
import { changeKey } from '../../shell/presence/presence'
import type { Slots } from '../../shell/slots'
import { useSyncView } from '../../shell/state/use-sync-view'
import { GitQuestionDialog, whyGitWaits } from '../question/GitQuestionDialog'
import { GitSync, syncCounts } from './GitSync'
import { SharedSummary, SoloSummary, sharedLabel } from './SharedSummary'
import { TeamFeed } from './TeamFeed'
import { useLooked } from './use-looked'
import './sharing-chip.css'

/** Says at a glance whether the team sees this Workspace, and opens what there is to do about it. */
export const SharingChip: Slots['SharingChip'] = ({
  workspace: { root, shared },
  onShare,
  onTerminal,
  onNames,
  changes,
  now,
}) => {
  const [open, setOpen] = useState(false)
  // Gets a falsy value for a Workspace that is not shared or lies in a drive; the code below copes
  // with a missing view throughout.
  const view = useSyncView(shared?.via === 'git' && shared.git)
  // Memoized because the effect in `useLooked` depends on this array; a new one on each render
  // would run it each time.
  const keys = useMemo(() => changes.map(changeKey), [changes])
  const news = useLooked(root, keys, open)
  const question = view?.question
  // Lives here and not in the popover, whose content goes when “Look and decide…” closes it. The
  // dialog shows only while there is a question as well.
  const [deciding, setDeciding] = useState(false)
  const state = question ? 'Sync is off' : syncCounts(view?.status)
  const label = shared ? sharedLabel(shared) : 'Not shared'
  // Wraps a callback so that the popover closes first and the arguments still get through:
  // `leave(onTerminal)('git fetch origin')` sets `open` to false, then calls `onTerminal` with
  // that command. Without it the popover would remain open over whatever the callback brings up.
  const leave =
    <Args extends unknown[]>(then: (...args: Args) => void) =>
    (...args: Args) => {
      setOpen(false)
      then(...args)
    }

  return (
    <>
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        label={label}
        className="qm-sharing-popover"
        trigger={
          <button
            type="button"
            className="qm-sharing-chip"
            data-shared={shared !== null}
            aria-expanded={open}
            title={
              question
                ? whyGitWaits(question)
                : shared
                  ? `Shared with your team ${sharedWhere(shared)}`
                  : 'Only on this Mac: share it with your team'
            }
            onClick={() => setOpen(!open)}
          >
            <Icon name={shared ? 'locality-shared' : 'locality-local'} size={12} />
            <span className="qm-cut">{label}</span>
            {state && <span className="qm-sharing-state"> · {state}</span>}
            {shared && news && (
              <i role="img" aria-label="New changes from your team" className="qm-news-dot" />
            )}
          </button>
        }
      >
        {shared ? (
          <>
            <SharedSummary sharing={shared} onInvite={leave(onShare)}>
              {view && !question && (
                <GitSync view={view} onTerminal={leave(onTerminal)} onNames={leave(onNames)} />
              )}
              {question && (
                <>
                  <p>{whyGitWaits(question)}</p>
                  <Button small onClick={leave(() => setDeciding(true))}>
                    Look and decide…
                  </Button>
                </>
              )}
            </SharedSummary>
            <TeamFeed changes={changes} now={now} incoming={view?.incoming} />
          </>
        ) : (
          <SoloSummary onShare={leave(onShare)} />
        )}
      </Popover>
      {question && deciding && (
        <GitQuestionDialog question={question} onClose={() => setDeciding(false)} />
      )}
    </>
  )
}
