/*
 * Holds one line of text and hands it, trimmed, to the request's onSubmit, or to its alternative
 * when there is one. The form is the single way to submit, for the button as for the Return key.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import { Labelled } from '../kit/fields'
import { useSubmit } from '../kit/use-submit'
import type { PromptRequest } from '../kit/view'

/** Asks for one line of text, and waits while it is put to use. */
export function PromptDialog({ request, onClose }: { request: PromptRequest; onClose(): void }) {
  const { title, label, initial = '', confirm, working, onSubmit, alternative } = request
  // `initial` is read on mount alone. Overlays keys the dialog by title, so a prompt with another
  // title starts afresh.
  const [text, setText] = useState(initial)
  const field = useRef<HTMLInputElement>(null)
  const trimmed = text.trim()

  // Selects the suggested text once, before the first paint, so typing replaces it. Run on later
  // renders, it would select what is being typed.
  useLayoutEffect(() => field.current?.select(), [])

  // Closes after onSubmit has finished; if that fails, the dialog and its text stay for another
  // try.
  const { busy, error, submit } = useSubmit(async () => {
    await onSubmit(trimmed)
    onClose()
  })

  return (
    <Dialog label={title} onClose={onClose}>
      <form
        className="qm-prompt"
        onSubmit={(event) => {
          event.preventDefault()
          if (trimmed) submit()
        }}
      >
        <Labelled label={label} error={error}>
          <input
            ref={field}
            data-autofocus
            className="qm-field"
            aria-invalid={error !== null}
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
        </Labelled>
        {busy && working && (
          <p className="qm-quiet-text" role="status">
            {working}
          </p>
        )}
        <DialogButtons>
          {alternative && (
            <Button
              kind="quiet"
              className="qm-apart"
              onClick={() => {
                // Gets the text even when it is empty, and isn't waited for: the dialog closes at
                // once.
                alternative.run(trimmed)
                onClose()
              }}
            >
              {alternative.label}
            </Button>
          )}
          <Button kind="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={!trimmed || busy}>
            {confirm}
          </Button>
        </DialogButtons>
      </form>
    </Dialog>
  )
}
