/*
 * Tells how colleagues get into a Workspace shared through git: access to the repository on its
 * host, then its address pasted into Quillmoor. The address is fetched once the guide is on
 * screen, and its row with the copy button appears when it arrives. The steps can be read without
 * it.
 */
import { useEffect, useState } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { GuideButtons } from './DriveGuide'
import { GuideParts, TEAM_GUIDE_GIT } from './TeamGuide'

/** What comes after sharing through git: colleagues need the address and the right to push. */
export function GitGuide({
  host,
  workspace,
  onClose,
}: {
  /**
   * Null when no host is known: the heading text then leaves it out, and the first step says
   * 'where it is hosted'.
   */
  host: string | null
  workspace: WorkspaceInfo
  onClose(): void
}) {
  // Null while the address is awaited and also after a failed request; both hide the row.
  const [address, setAddress] = useState<string | null>(null)
  // Set once the clipboard has taken the address, and not reset: the button reads 'Copied' until
  // the guide closes.
  const [copied, setCopied] = useState(false)
  // The empty list makes this run on mount, not again on later renders.
  useEffect(() => {
    quillmoor.git.address().then(setAddress, () => {})
  }, [])
  return (
    <>
      <h2>Shared via git</h2>
      <p>
        <strong>{workspace.name}</strong> is in a git repository{host && ` on ${host}`}. To work on
        it with your colleagues:
      </p>
      <ol className="qm-guide-steps">
        <li>
          Add them to the repository {host ? `on ${host}` : 'where it is hosted'}, so they can push
          to it.
        </li>
        <li>
          In Quillmoor, each chooses Work in a team space › Join your team’s space › Git repository
          and pastes its address (already set up: Show the welcome again in the command palette).
          Quillmoor clones it into their Documents, asks their name and checks the{' '}
          <code>quillmoor</code> command the agent's hooks need.
        </li>
      </ol>
      <details className="qm-guide-more">
        <summary>How working through git goes</summary>
        <GuideParts parts={TEAM_GUIDE_GIT} />
      </details>
      {address && (
        <div className="qm-address">
          <span className="qm-mono qm-cut qm-selectable" title={address}>
            {address}
          </span>
          <Button
            onClick={() =>
              navigator.clipboard.writeText(address).then(
                () => setCopied(true),
                () => {},
              )
            }
          >
            {copied ? 'Copied' : 'Copy address'}
          </Button>
        </div>
      )}
      <GuideButtons onClose={onClose} />
    </>
  )
}
