/*
 * Chooses between two ways to get git by the platform. On a Mac a button asks the app to start the
 * install and then gives way to a note; elsewhere a command is shown to copy into a terminal.
 * Neither way learns how the install ended.
 */
import { useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { isMac } from '../../desktop/keys'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import './machine.css'

/** Says that git is missing, and starts its install. Whoever shows it sees when git is there. */
export const GitTools = ({ className = 'qm-machine-box' }: { className?: string }) => (
  <div className={className}>{isMac() ? <CommandLineTools /> : <DebianPackage />}</div>
)

const DebianPackage = () => (
  <>
    <p>Git isn't on this Mac yet. On Debian, this command in a terminal installs it:</p>
    <code className="qm-selectable">sudo apt install git</code>
    <p className="qm-quiet-text">Quillmoor sees git once it is done.</p>
  </>
)

function CommandLineTools() {
  // True means that the install was started, not that it is done. Nothing sets it back while this
  // is mounted.
  const [asked, setAsked] = useState(false)
  const { error, submit } = useSubmit(async () => {
    await quillmoor.app.installGitTools()
    // Comes after the await, so a failed start keeps the button for another try, with the error
    // below.
    setAsked(true)
  })
  return (
    <>
      <p>Git isn't on this Mac yet. macOS installs it with Apple's Command Line Tools.</p>
      {asked ? (
        <p className="qm-quiet-text">
          The install runs in its own window. Quillmoor sees git once it is done.
        </p>
      ) : (
        <Button kind="primary" small onClick={() => submit()}>
          Install Command Line Tools
        </Button>
      )}
      <ErrorLine>{error}</ErrorLine>
    </>
  )
}
