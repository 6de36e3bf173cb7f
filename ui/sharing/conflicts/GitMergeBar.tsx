/*
 * Renders a warning with a button that calls onOpen for as long as there is a merge, and nothing
 * without one.
 */
import type { MergeFile } from '../../../core/sharing/model/git-sync'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { Slots } from '../../shell/slots'
import { clashTitle } from './ClashList'

/** Over the view: a pull waits until it is decided what stays. */
export const GitMergeBar: Slots['GitMergeBar'] = ({ merge, onOpen }) =>
  merge && (
    <Notice tone="warning">
      <span>{whatWaits(merge.files)}</span>
      <Button small onClick={onOpen}>
        Pick what to keep…
      </Button>
    </Notice>
  )

function whatWaits(files: readonly MergeFile[]) {
  const [first] = files
  // A merge can be open with no files in it. The notice stays up even then, because the pull still
  // needs its Merge.
  if (!first) return 'A pull is still open: nothing is left to pick, and it waits for Merge.'
  const one = files.length === 1
  return (
    <>
      <strong>{one ? clashTitle(first.path, first.name) : `${files.length} files`}</strong>{' '}
      {one ? 'was' : 'were'} changed both here and by your team. The pull waits until you pick what
      to keep.
    </>
  )
}
