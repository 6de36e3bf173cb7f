/*
 * Reports an error for files that still carry the former name, judging by the path alone.
 */
import type { Validator } from '../kernel/model/module'

/** What Notes were called once. */
export const formerHighlights: Validator = {
  id: 'research.highlights-renamed',
  // At least one folder must lie between `studies/` and the file: `studies/a/highlights.yaml`
  // matches, `studies/highlights.yaml` doesn't.
  matches: (path) => /^studies\/(?:[^/]+\/)+highlights[^/]*\.ya?ml$/.test(path),
  check(file) {
    file.error('Highlights are now called Notes, so this file is no longer read.', {
      line: 1,
      fix: 'Rename the file to notes.yaml, the `highlights:` key to `notes:` and each `hl-` id to `note-` with the same 10 characters.',
    })
  },
}
