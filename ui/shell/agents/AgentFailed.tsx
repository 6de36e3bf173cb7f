import { Button, IconButton } from '../../kit/Button'
import { Notice } from '../../kit/states'

/** In the terminal pane, after an agent couldn't be started. */
export const AgentFailed = ({
  name,
  onSetup,
  onDismiss,
}: {
  name: string
  onSetup(): void
  onDismiss(): void
}) => (
  <Notice tone="danger">
    <span>Quillmoor couldn't start {name}.</span>
    <Button small kind="primary" onClick={onSetup}>
      Set up agent
    </Button>
    <IconButton icon="close" size={14} label="Dismiss" onClick={onDismiss} />
  </Notice>
)
