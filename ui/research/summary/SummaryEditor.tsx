/*
 * Edits the summary's Markdown in one textarea and writes it when the edit ends. Typing goes into
 * the draft, which wins over the starting template and the saved body for what the box shows. The
 * two menus turn a chosen Note or tag into an Insertion, which is put into the textarea itself, so
 * it comes back through onChange like typed words. Leaving runs save, which drops empty bullets,
 * writes, waits for onSaved and closes on success. If the Session is gone and there are typed
 * words, leaving hands them to takeWords instead.
 */
import { type ChangeEvent, useLayoutEffect, useRef, useState } from 'react'
import { clip } from '../../../core/base/text'
import type { Note } from '../../../core/records/model/records'
import type { SummaryRecord } from '../../../core/records/model/summary-records'
import { quillmoor } from '../../bridge/quillmoor'
import { wordTaker } from '../../kit/draft/left-words'
import { useDraft } from '../../kit/draft/use-draft'
import { EditorFooter } from '../../kit/EditorFooter'
import { Select } from '../../kit/fields'
import { succeeds } from '../../kit/succeeds'
import { useEditMode } from '../../kit/use-edit-mode'
import { citation, type Insertion, marker, template, withoutEmptyBullets } from './summary-draft'

interface SummaryEditorProps {
  /** The Session's reference. */
  session: string
  /** Somebody deleted the Session meanwhile. */
  isGone: boolean
  notes: readonly Note[]
  summary: SummaryRecord
  /** Reads the summary again once it is saved. */
  onSaved(): Promise<void>
  onClose(): void
  onError(problem: unknown): void
}

export const summaryEditId = (session: string): string => `summary of ${session}`

/** The summary as Markdown, with menus that cite Notes; it saves when it is left. */
export function SummaryEditor(props: SummaryEditorProps) {
  const { session, isGone, notes, summary, onSaved, onClose, onError } = props
  const box = useRef<HTMLTextAreaElement>(null)
  const [saving, setSaving] = useState(false)
  // Line breaks at the start of the body are left out, so a stored '\n\nText' is edited as 'Text'.
  const saved = { text: summary.body.replace(/^[\r\n]+/, '') }
  const draft = useDraft({
    id: summaryEditId(session),
    saved: isGone ? null : saved,
    texts: { text: 'text' },
  })
  // Made once, on the first render: a later reload of the summary can't swap the template under
  // someone who is writing. Null when a summary exists, so its saved text shows.
  const [begun] = useState(() => (summary.exists ? null : template(summary)))
  // An emptied box is '' and counts as a change, since ?? passes over null and undefined alone;
  // with || the template or the saved text would spring back.
  const value = draft.changes.text ?? begun ?? draft.value.text
  const [takeWords] = useState(wordTaker)
  const save = async () => {
    setSaving(true)
    // A text missing on either side counts as ''. The second value goes along with the write as
    // the text this edit began from.
    const isSaved = await draft.finish(({ text = '' }, { text: from = '' }) => {
      const written = withoutEmptyBullets(text)
      const sent = quillmoor.run('research', 'writeSummary', session, written, from)
      // onSaved is chained to the write, so the new summary is read before the editor closes, and
      // an error from either step ends up in the same promise.
      return succeeds(sent.then(onSaved), onError)
    })
    setSaving(false)
    // A refused save leaves the editor open with its words.
    if (isSaved) onClose()
    return isSaved
  }
  const mode = useEditMode({
    draft,
    commit: save,
    leave: () => (draft.isGone && draft.changes.text ? takeWords(value) : save()),
    cancel: onClose,
  })
  // Runs once, before the first paint. The caret goes to the end, which in a fresh template is
  // just behind the last '- '.
  useLayoutEffect(() => {
    const field = box.current
    field?.focus()
    field?.setSelectionRange(field.value.length, field.value.length)
  }, [])

  /** As if it were typed, so that ⌘Z takes it back; the caret stays with its words. */
  const insert = (make: (text: string, caret: number) => Insertion) => {
    const field = box.current
    if (!field) return
    // The end of a selection counts as the caret. The range is collapsed before the insertion, so
    // selected words aren't replaced.
    const caret = field.selectionEnd
    const { at, text } = make(field.value, caret)
    field.focus()
    field.setSelectionRange(at, at)
    document.execCommand('insertText', false, text)
    // The caret moves on by what was added: in 'a point' with the caret at 4, marking adds the 13
    // characters of '- [[code-1]] ' at 0, and 17 is again right behind 'a po'.
    field.setSelectionRange(caret + text.length, caret + text.length)
  }
  // Fits citation and marker alike, as both take text, caret and an id. The menus keep the value
  // '', so they show their first line again after a choice.
  const chosen =
    (make: typeof citation) =>
    ({ target }: ChangeEvent<HTMLSelectElement>) =>
      insert((text, caret) => make(text, caret, target.value))

  return (
    <div className="qm-summary-editor" {...mode.frame}>
      <textarea
        ref={box}
        className="qm-field qm-mono"
        aria-label="Summary (Markdown)"
        spellCheck
        readOnly={saving}
        value={value}
        onChange={({ target }) => draft.change({ text: target.value })}
      />
      <div className="qm-summary-tools">
        <Select
          aria-label="Cite a note"
          value=""
          disabled={notes.length === 0}
          onChange={chosen(citation)}
        >
          <option value="">{notes.length === 0 ? 'No notes to cite' : 'Cite a note…'}</option>
          {notes.map(({ id, text, quote }) => (
            <option key={id} value={id}>
              {clip(text || quote || id, 70)}
            </option>
          ))}
        </Select>
        <Select
          aria-label="Mark the bullet with a general tag"
          value=""
          disabled={summary.dimensions.length === 0}
          onChange={chosen(marker)}
        >
          <option value="">Mark bullet…</option>
          {summary.dimensions.map(({ id, name, values }) => (
            <optgroup key={id} label={name}>
              {values.map((code) => (
                <option key={code.id} value={code.id}>
                  {code.name}
                </option>
              ))}
            </optgroup>
          ))}
        </Select>
      </div>
      <EditorFooter
        mode={mode}
        draft={draft}
        saving={saving}
        gone={{ what: 'Session' }}
        hint="Markdown. Cite notes as [[note-…]]; general tags open a bullet. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
