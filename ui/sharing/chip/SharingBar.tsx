import { useState } from 'react'
import { Button } from '../../kit/Button'
import { readFlag, writeFlag } from '../../kit/preferences'
import { Notice } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { Slots } from '../../shell/slots'
import { LeftRecordingsBar } from '../left/LeftRecordingsBar'
import { GitQuestionBar } from '../question/GitQuestionBar'

/** A teammate may have turned it on, or somebody who has the repository's videos in LFS. */
const RECORDINGS_GO = {
  id: 'recordings',
  text: 'Recordings go through git here: each Sync sends those on this Mac to everybody who has the repository.',
}

const dismissedKey = (root: string, id: string) => `quillmoor.sharingWarning:${root}:${id}`

/** Over the view: what can go wrong where this Workspace lies, until it was read once. */
export const SharingBar: Slots['SharingBar'] = ({ workspace: { root, shared } }) => {
  // Also where the choice can't be kept.
  const [dismissed, setDismissed] = useState<readonly string[]>([])
  const { data: lfs } = useWorkspaceData(
    async (quillmoor) => (shared?.via === 'git' ? quillmoor.git.lfs() : null),
    [root, shared?.via],
    { when: (changes) => changes.some(({ path }) => path === '.gitattributes') },
  )
  const warnings = [...(shared?.warnings ?? []), ...(lfs?.on ? [RECORDINGS_GO] : [])]
  const keys = warnings.map(({ id, text }) => ({
    key: dismissedKey(root, id),
    text,
  }))
  const left = keys.filter(({ key }) => !dismissed.includes(key) && !readFlag(key))
  return (
    <>
      <GitQuestionBar />
      {shared?.via === 'git' && <LeftRecordingsBar root={root} />}
      {left.length > 0 && (
        <Notice tone="warning">
          <span>{left.map(({ text }) => text).join(' ')}</span>
          <Button
            small
            onClick={() => {
              for (const { key } of left) writeFlag(key, true)
              setDismissed([...dismissed, ...left.map(({ key }) => key)])
            }}
          >
            Got it
          </Button>
        </Notice>
      )}
    </>
  )
}
