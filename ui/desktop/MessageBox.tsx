import type { MessageBoxSpec } from '../../app/bridge/channels/desktop'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'

interface Answering {
  onAnswer(button: number | null): void
}

/** A question of the app. Return presses the default button, Escape the cancelling one. */
export function MessageBox({ box, onAnswer }: { box: MessageBoxSpec } & Answering) {
  const { message, detail, kind, buttons = ['OK'], defaultButton = 0 } = box
  return (
    <Dialog
      label={message}
      alert={kind === 'warning' || kind === 'error' || buttons.length > 1}
      onClose={() => onAnswer(null)}
    >
      {detail && <p className="qm-message-detail qm-selectable">{detail}</p>}
      <DialogButtons>
        {/* The main action stands last, where the eye ends. */}
        {buttons
          .map((label, index) => (
            <Button
              key={label}
              kind={index === defaultButton ? 'primary' : 'filled'}
              data-autofocus={index === defaultButton || undefined}
              onClick={() => onAnswer(index)}
            >
              {label}
            </Button>
          ))
          .reverse()}
      </DialogButtons>
    </Dialog>
  )
}
