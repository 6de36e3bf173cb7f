/*
 * Draws the about panel as a dialog with two ways out: OK answers 0, the index of its one button,
 * and closing the dialog answers null.
 */
import type { AboutPanel } from '../../app/bridge/channels/desktop'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'

export function AboutBox({
  panel,
  onAnswer,
}: {
  panel: AboutPanel
  onAnswer(button: number | null): void
}) {
  const { name, version, copyright, credits } = panel
  return (
    <Dialog label={`About ${name}`} heading={name} onClose={() => onAnswer(null)}>
      <p>Version {version}</p>
      <p className="qm-message-detail">{credits}</p>
      <p className="qm-quiet-text">{copyright}</p>
      <DialogButtons>
        <Button kind="primary" data-autofocus onClick={() => onAnswer(0)}>
          OK
        </Button>
      </DialogButtons>
    </Dialog>
  )
}
