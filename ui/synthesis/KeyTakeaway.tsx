/*
 * Shows a Study's Key takeaway with a line on its origin, and swaps the text for an editor on a
 * button press or a double click. The editor holds its words in a draft; committing sends them
 * through onSave to the bridge and then has the parent read the synthesis again, so the new text
 * comes back as a prop and is never set here. A refused save leaves the editor open. Unsaved words
 * are found by the draft's id, and finding them opens the editor without a press.
 */
import { useState } from 'react'
import { studyRef } from '../../core/records/model/records'
import type { SynthesisRecord } from '../../core/records/model/synthesis-records'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { isUnsaved, useBroughtBack } from '../kit/draft/unsaved'
import { useDraft } from '../kit/draft/use-draft'
import { EditorFooter } from '../kit/EditorFooter'
import { succeeds } from '../kit/succeeds'
import { takeFocus } from '../kit/take-focus'
import { useEditMode } from '../kit/use-edit-mode'
import { WithDays } from '../kit/WithDays'
import { Narrative } from '../research/kit/Narrative'

interface KeyTakeawayProps {
  synthesis: SynthesisRecord
  onChanged(): Promise<void>
  onError(problem: unknown): void
}

/** What a stakeholder should remember. */
export function KeyTakeaway({ synthesis, onChanged, onError }: KeyTakeawayProps) {
  // One id for each Study. The draft is kept under it, and the next two lines look for unsaved
  // words under the same string, so the three uses must agree.
  const id = `key takeaway of ${studyRef(synthesis.study)}`
  const [editing, setEditing] = useState(() => isUnsaved(id))
  useBroughtBack((back) => back === id && setEditing(true))
  const { keyTakeaway, takeawayProvenance } = synthesis
  const { source, author, skill, written } = takeawayProvenance
  // Empty without a text or a source, which hides the line. Source 'agent' with skill 'draft' and
  // no written value gives "Agent · draft"; another source names the author instead. The filter
  // drops missing parts together with their dots.
  const origin =
    keyTakeaway && source
      ? [...(source === 'agent' ? ['Agent', skill] : [author]), written].filter(Boolean).join(' · ')
      : ''
  const edit = () => setEditing(true)
  const save = async (text: string, from: string) => {
    await quillmoor.run('research', 'writeKeyTakeaway', studyRef(synthesis.study), text, from)
    // Awaited as part of the save, so the editor stays until the parent has read the new text, and
    // doesn't close over the old one.
    await onChanged()
  }
  return (
    <section className="qm-takeaway" aria-label="Key takeaway">
      <header>
        <h2>
          <i aria-hidden="true">◆</i> Key takeaway
        </h2>
        {origin && (
          <span className="qm-quiet-text">
            <WithDays>{origin}</WithDays>
          </span>
        )}
        {!editing && (
          <Button kind="quiet" small onClick={edit}>
            {keyTakeaway ? 'Edit' : 'Write'}
          </Button>
        )}
      </header>
      {editing ? (
        <TakeawayEditor
          id={id}
          saved={keyTakeaway}
          onSave={(text, from) => succeeds(save(text, from), onError)}
          onClose={() => setEditing(false)}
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
  saved,
  onSave,
  onClose,
}: {
  id: string
  saved: string
  /** False: refused, which the window has said. */
  onSave(text: string, from: string): Promise<boolean>
  onClose(): void
}) {
  const draft = useDraft({ id, saved: { text: saved }, texts: { text: 'text' } })
  const mode = useEditMode({
    draft,
    async commit() {
      // The first argument holds the text as it is now, the second the text that the edit began
      // from; a missing one counts as empty. Closing waits for true, so refused words stay in the
      // field.
      const isSaved = await draft.finish(({ text = '' }, { text: from = '' }) => onSave(text, from))
      if (isSaved) onClose()
      return isSaved
    },
    cancel: onClose,
  })
  return (
    <div className="qm-takeaway-editor" {...mode.frame}>
      <textarea
        ref={takeFocus}
        className="qm-field"
        rows={4}
        aria-label="Key takeaway (Markdown)"
        value={draft.value.text}
        onChange={({ target }) => draft.change({ text: target.value })}
      />
      <EditorFooter
        mode={mode}
        draft={draft}
        hint="Markdown. No counts: they come from the Findings. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
