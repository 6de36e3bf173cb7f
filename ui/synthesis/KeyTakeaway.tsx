import { useState } from 'react'
import { studyRef } from '../../core/records/model/records'
import type { SynthesisRecord } from '../../core/records/model/synthesis-records'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { EditorFooter } from '../kit/EditorFooter'
import { succeeds } from '../kit/succeeds'
import { takeFocus } from '../kit/take-focus'
import { unsavedText, useEditMode } from '../kit/use-edit-mode'
import { Narrative } from '../research/kit/Narrative'

interface KeyTakeawayProps {
  synthesis: SynthesisRecord
  onChanged(): Promise<void>
  onError(problem: unknown): void
}

/** What a stakeholder should remember. */
export function KeyTakeaway({ synthesis, onChanged, onError }: KeyTakeawayProps) {
  const [editing, setEditing] = useState(false)
  const { keyTakeaway, takeawayProvenance } = synthesis
  const { source, author, skill, written } = takeawayProvenance
  const origin =
    keyTakeaway && source
      ? [...(source === 'agent' ? ['Agent', skill] : [author]), written].filter(Boolean).join(' · ')
      : ''
  const edit = () => setEditing(true)
  const save = async (text: string) => {
    if (text !== keyTakeaway) {
      await quillmoor.run('research', 'writeKeyTakeaway', studyRef(synthesis.study), text)
      await onChanged()
    }
    setEditing(false)
  }
  return (
    <section className="qm-takeaway" aria-label="Key takeaway">
      <header>
        <h2>
          <i aria-hidden="true">◆</i> Key takeaway
        </h2>
        {origin && <span className="qm-quiet-text">{origin}</span>}
        {!editing && (
          <Button kind="quiet" small onClick={edit}>
            {keyTakeaway ? 'Edit' : 'Write'}
          </Button>
        )}
      </header>
      {editing ? (
        <TakeawayEditor
          id={`key takeaway of ${synthesis.study.id}`}
          current={keyTakeaway}
          onSave={(text) => succeeds(save(text), onError)}
          onCancel={() => setEditing(false)}
        />
      ) : keyTakeaway ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the Edit button
        <div title="Double-click to edit" onDoubleClick={edit}>
          <Narrative text={keyTakeaway} />
        </div>
      ) : (
        <p className="qm-quiet-text">
          The two or three sentences a stakeholder should remember. No counts: they come from the
          Findings.
        </p>
      )}
    </section>
  )
}

function TakeawayEditor({
  id,
  current,
  onSave,
  onCancel,
}: {
  id: string
  current: string
  /** False: refused, which the window has said. */
  onSave(text: string): Promise<boolean>
  onCancel(): void
}) {
  const [opened] = useState(current)
  const [draft, setDraft] = useState(unsavedText<string>(id) ?? opened)
  const mode = useEditMode({
    id,
    typed: draft,
    // What the agent wrote meanwhile stays unless the researcher wrote too.
    commit: () => onSave(draft === opened ? current : draft),
    cancel: onCancel,
  })
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the focus leaves
    <div className="qm-takeaway-editor" onBlur={mode.onBlur}>
      <textarea
        ref={takeFocus}
        className="qm-field"
        rows={4}
        aria-label="Key takeaway (Markdown)"
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={mode.onKeyDown}
      />
      <EditorFooter
        mode={mode}
        hint="Markdown. No counts: they come from the Findings. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
