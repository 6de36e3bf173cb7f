import { type ChangeEvent, useLayoutEffect, useRef } from 'react'
import { clip } from '../../../core/base/text'
import type { Note } from '../../../core/records/model/records'
import type { SummaryRecord } from '../../../core/records/model/summary-records'
import { EditorFooter } from '../../kit/EditorFooter'
import { Select } from '../../kit/fields'
import { useEditMode } from '../../kit/use-edit-mode'
import { citation, type Insertion, marker } from './summary-draft'

interface SummaryEditorProps {
  /** Of whose summary. */
  id: string
  value: string
  notes: readonly Note[]
  summary: Pick<SummaryRecord, 'dimensions'>
  saving: boolean
  onChange(text: string): void
  /** False: refused, which the window has said. */
  onSave(): Promise<boolean>
  onCancel(): void
}

/** The summary as Markdown, with menus that cite Notes; it saves when it is left. */
export function SummaryEditor(props: SummaryEditorProps) {
  const { id, value, notes, summary, saving, onChange, onSave, onCancel } = props
  const box = useRef<HTMLTextAreaElement>(null)
  const mode = useEditMode({ id, typed: value, commit: onSave, cancel: onCancel })
  useLayoutEffect(() => {
    const field = box.current
    field?.focus()
    field?.setSelectionRange(field.value.length, field.value.length)
  }, [])

  /** As if it were typed, so that ⌘Z takes it back; the caret stays with its words. */
  const insert = (make: (text: string, caret: number) => Insertion) => {
    const field = box.current
    if (!field) return
    const caret = field.selectionEnd
    const { at, text } = make(field.value, caret)
    field.focus()
    field.setSelectionRange(at, at)
    document.execCommand('insertText', false, text)
    field.setSelectionRange(caret + text.length, caret + text.length)
  }
  const chosen =
    (make: typeof citation) =>
    ({ target }: ChangeEvent<HTMLSelectElement>) =>
      insert((text, caret) => make(text, caret, target.value))

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the focus leaves
    <div className="qm-summary-editor" onBlur={mode.onBlur}>
      <textarea
        ref={box}
        className="qm-field qm-mono"
        aria-label="Summary (Markdown)"
        spellCheck
        readOnly={saving}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={mode.onKeyDown}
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
        saving={saving}
        hint="Markdown. Cite notes as [[note-…]]; general tags open a bullet. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
