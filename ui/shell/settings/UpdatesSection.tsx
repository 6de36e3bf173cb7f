import { updateStatusText } from '../../../app/bridge/channels/update-status'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ViewSection } from '../../kit/ViewPage'
import { whenInSentence } from '../../kit/when'
import { updateBusy, useUpdates } from './use-updates'

export function UpdatesSection() {
  const view = useUpdates()
  if (!view) return null
  const { current, enabled, state, checkedAt } = view
  const checked =
    checkedAt && state.status !== 'checking' ? ` Last checked ${whenInSentence(checkedAt)}.` : ''
  return (
    <ViewSection label="Updates" id="settings-updates">
      <p>
        Quillmoor {current}.
        {enabled &&
          ' It looks for a newer version when it starts and every few hours, and downloads it in the background; it installs when you restart.'}
      </p>
      <p data-state={enabled ? state.status : 'off'} role="status">
        {updateStatusText(view)}
        {checked}
      </p>
      {enabled &&
        (state.status === 'ready' ? (
          <Button kind="primary" onClick={() => quillmoor.updates.restart().catch(() => {})}>
            Restart now
          </Button>
        ) : (
          <Button
            disabled={updateBusy(state)}
            onClick={() => quillmoor.updates.check().catch(() => {})}
          >
            {state.status === 'error' ? 'Try again' : 'Check for updates'}
          </Button>
        ))}
    </ViewSection>
  )
}
