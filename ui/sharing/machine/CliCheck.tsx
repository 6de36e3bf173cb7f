/*
 * Shows whether the command is installed and offers to install it. The check runs on mount, and
 * installed stays null until it answers, so that “Checking…” differs from a plain no. The button
 * appears only on false. A successful install sets the state to true without a second check.
 */
import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { StateDot } from '../../kit/states'
import { useSubmit } from '../../kit/use-submit'
import './machine.css'

/** Whether the agent finds the `quillmoor` command in every terminal, and the way there. */
export function CliCheck() {
  const [installed, setInstalled] = useState<boolean | null>(null)
  useEffect(() => {
    // A failed check counts as not installed: the researcher gets the button instead of an endless
    // “Checking…”.
    quillmoor.app.cli().then(
      ({ installed }) => setInstalled(installed),
      () => setInstalled(false),
    )
  }, [])
  const { busy, error, submit } = useSubmit(async () => {
    const { ok, cancelled, message } = await quillmoor.app.installCli()
    // Cancelling is neither success nor failure, so it changes nothing and shows no error. Any
    // other failure is thrown for useSubmit to report.
    if (ok) setInstalled(true)
    else if (!cancelled) throw new Error(message)
  })
  return (
    <div className="qm-machine-check">
      <p>
        <StateDot state={installed ? 'ok' : 'off'} />
        <span>
          The <code>quillmoor</code> command
        </span>
        <span className="qm-quiet-text">
          {installed === null
            ? 'Checking…'
            : installed
              ? 'Installed for every terminal'
              : 'Only in Quillmoor’s terminal'}
        </span>
        {installed === false && (
          <Button small disabled={busy} onClick={() => submit()}>
            {busy ? 'Installing…' : 'Install'}
          </Button>
        )}
      </p>
      <p className="qm-quiet-text">
        The agent's hooks call the quillmoor command, which Quillmoor's terminal has. To run the
        agent in another terminal, install it. Everyone who opens a shared Workspace needs Quillmoor
        on their Mac.
      </p>
      <ErrorLine>{error}</ErrorLine>
    </div>
  )
}
