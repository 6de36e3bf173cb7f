/*
 * Words the notices about files that turned up in the Workspace, were added to a Study or were
 * copied in from links.
 */
import { plural } from '../../../core/base/text'
import type { Arrival } from '../../../core/kernel/model/files'
import type { AddedReport } from '../slots'

/**
 * The number of files is told for a folder only.
 */
export const arrivalText = ({ name, folder, files }: Omit<Arrival, 'path'>): string =>
  folder
    ? `New folder ‘${name}’ in your Workspace, ${plural(files, 'file')}`
    : `New file ‘${name}’ in your Workspace`

export const addedText = ({ count, study }: Pick<AddedReport, 'count' | 'study'>): string =>
  `Added ${plural(count, 'file')} to ${study}`

export function copiedInText({ copied, elsewhere }: { copied: unknown[]; elsewhere: unknown[] }) {
  // There is a first sentence even when nothing was copied, so what is said of other Macs has one
  // to follow.
  const here =
    copied.length > 0
      ? `Copied ${plural(copied.length, 'recording')} into the Workspace.`
      : 'No recording here is linked from this Mac.'
  if (elsewhere.length === 0) return here
  return elsewhere.length === 1
    ? `${here} One is on another Mac: whoever has it can copy it in.`
    : `${here} ${elsewhere.length} are on another Mac: whoever has them can copy them in.`
}
