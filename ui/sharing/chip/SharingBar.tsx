import { useState } from 'react'
import { Button } from '../../kit/Button'
import { readFlag, writeFlag } from '../../kit/preferences'
import { Notice } from '../../kit/states'
import type { Slots } from '../../shell/slots'
import { LeftRecordingsBar } from '../left/LeftRecordingsBar'
import { GitQuestionBar } from '../question/GitQuestionBar'

const dismissedKey = (root: string, id: string) => `quillmoor.sharingWarning:${root}:${id}`

/** Over the view: what can go wrong where this Workspace lies, until it was read once. */
export const SharingBar: Slots['SharingBar'] = ({ workspace: { root, shared } }) => {
  // Also where the choice can't be kept.
  const [dismissed, setDismissed] = useState<readonly string[]>([])
  const keys = (shared?.warnings ?? []).map(({ id, text }) => ({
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
