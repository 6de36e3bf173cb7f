/*
 * Warns of recordings that deleted Sessions left behind, and deletes or keeps all of them in one
 * go. The list comes from the workspace, less the folders that the researcher chose to keep. A
 * failed deletion shows its error in place of the sentence.
 */
import { useState } from 'react'
import { errorText } from '../../../core/base/errors'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { readFlag, writeFlag } from '../../kit/preferences'
import { Notice } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { whatIsLeft } from './what-is-left'

/** Over the view, until the researcher has said what becomes of them. */
export function LeftRecordingsBar({ root }: { root: string }) {
  const { data, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'leftRecordings'),
    [root],
    { when: (changes) => changes.some(({ path }) => path.startsWith('studies')) },
  )
  const [kept, setKept] = useState<readonly string[]>([])
  const [error, setError] = useState<string | null>(null)
  // The root is part of the key, so keeping a folder in one workspace says nothing about the same
  // folder name in another.
  const keyOf = (folder: string) => `quillmoor.keptRecording:${root}:${folder}`
  const isKept = (folder: string) => kept.includes(folder) || readFlag(keyOf(folder))
  const left = (data ?? []).filter(({ folder }) => !isKept(folder))
  if (left.length === 0) return null
  const folders = left.map(({ folder }) => folder)
  // Counts recordings, not Sessions: one Session with two recordings already reads “them”.
  const several = left.flatMap(({ recordings }) => recordings).length > 1
  return (
    <Notice tone="warning">
      <span>{error ?? whatIsLeft(left)}</span>
      <Button
        small
        onClick={() =>
          quillmoor
            .run('research', 'deleteLeftRecordings', folders)
            .then(reload, (problem) => setError(errorText(problem)))
        }
      >
        {several ? 'Delete the recordings' : 'Delete the recording'}
      </Button>
      <Button
        small
        onClick={() => {
          for (const folder of folders) writeFlag(keyOf(folder), true)
          // The flags outlast this component; the state brings the render that hides the bar now.
          setKept([...kept, ...folders])
        }}
      >
        Keep {several ? 'them' : 'it'} here
      </Button>
    </Notice>
  )
}
