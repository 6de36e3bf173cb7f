/*
 * Holds one edit of a Session's summary as state for a component that draws the box itself. start
 * fills the draft from unsaved words, the saved body or the template; change replaces it; save
 * writes and reloads; save and cancel both end the edit by setting it to null.
 */
import { useState } from 'react'
import type { SummaryRecord } from '../../../core/records/model/summary-records'
import { quillmoor } from '../../bridge/quillmoor'
import { succeeds } from '../../kit/succeeds'
import { unsavedText } from '../../kit/use-edit-mode'
import type { WorkspaceData } from '../../kit/use-workspace-data'
import { template, withoutEmptyBullets } from './summary-draft'

export interface SummaryEdit {
  id: string
  /** Null while nobody edits. */
  draft: string | null
  saving: boolean
  start(): void
  change(text: string): void
  /** False: refused, which the window has said; the draft stays. */
  save(): Promise<boolean>
  cancel(): void
}

export function useSummaryEdit(
  session: string,
  { data, reload }: WorkspaceData<SummaryRecord>,
  onError: (problem: unknown) => void,
): SummaryEdit {
  // `before` is the text the edit started from, kept to tell whether there is anything to write.
  const [edit, setEdit] = useState<{ draft: string; before: string } | null>(null)
  const [saving, setSaving] = useState(false)
  const id = `summary of ${session}`
  return {
    id,
    draft: edit?.draft ?? null,
    saving,
    start() {
      // Does nothing until the summary is loaded, and a second start can't overwrite a running
      // draft.
      if (!data || edit) return
      const text = data.exists ? data.body.replace(/^[\r\n]+/, '') : template(data)
      // Unsaved words win, but `before` stays the saved text or template, so recovered words that
      // differ from it are written on save.
      setEdit({ draft: unsavedText(id) ?? text, before: text })
    },
    // A change that comes after the edit ended is dropped, as null stays null.
    change: (draft) => setEdit((last) => last && { ...last, draft }),
    async save() {
      // An untouched draft closes without a write, so opening a new summary and leaving it doesn't
      // store the bare template.
      if (edit && edit.draft !== edit.before) {
        setSaving(true)
        const text = withoutEmptyBullets(edit.draft)
        const written = quillmoor.run('research', 'writeSummary', session, text)
        const saved = await succeeds(written.then(reload), onError)
        setSaving(false)
        if (!saved) return false
      }
      setEdit(null)
      return true
    },
    cancel: () => setEdit(null),
  }
}
