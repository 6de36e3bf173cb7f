import { type ReactNode, useState } from 'react'
import { STATUS_LABELS } from '../../core/records/model/constants'
import type { InsightDetail } from '../../core/records/model/insight-records'
import { Button } from '../kit/Button'
import { Chip } from '../kit/Chip'
import { changedFields } from '../kit/changed-fields'
import { EditorFooter } from '../kit/EditorFooter'
import { takeFocus } from '../kit/take-focus'
import { unsavedText, useEditMode } from '../kit/use-edit-mode'
import { Narrative } from '../research/kit/Narrative'

interface Texts {
  statement: string
  narrative: string
}

interface InsightStatementProps {
  insight: InsightDetail
  /** Draws the citation of a Note. */
  chip(note: string): ReactNode
  /** False: refused, which the window has said. */
  onSave(changed: Partial<Texts>): Promise<boolean>
  onToggleTag(tag: string): void
}

/** What is known, in the words of whoever drafted it, to be edited in place. */
export function InsightStatement({ insight, chip, onSave, onToggleTag }: InsightStatementProps) {
  const { statement, narrative, status, provenance, dimensions, tags } = insight
  const [editing, setEditing] = useState(false)
  const edit = () => setEditing(true)
  const { source, confidence, rationale } = provenance
  const known = new Set(dimensions.flatMap(({ values }) => values.map(({ id }) => id)))
  return (
    <section
      className={`qm-statement${status === 'draft' ? ' qm-proposal' : ''}`}
      aria-label="Statement"
    >
      <header>
        <i aria-hidden="true">◆</i> <strong>{STATUS_LABELS[status]}</strong>
        {source === 'agent' && (
          <span className="qm-quiet-text" title={rationale ?? undefined}>
            {confidence ? `Agent · ${confidence} confidence` : 'Agent'}
          </span>
        )}
        {!editing && (
          <Button kind="quiet" small onClick={edit}>
            Edit
          </Button>
        )}
      </header>
      {editing ? (
        <TextEditor
          id={insight.id}
          initial={{ statement, narrative }}
          onSave={async (changed) => {
            const saved = Object.keys(changed).length === 0 || (await onSave(changed))
            if (saved) setEditing(false)
            return saved
          }}
          onCancel={() => setEditing(false)}
        />
      ) : (
        <>
          <h1 onDoubleClick={edit}>{statement || 'Untitled insight'}</h1>
          {narrative && <Narrative text={narrative} chip={chip} />}
        </>
      )}
      {dimensions.map((dimension) => (
        <fieldset key={dimension.id} aria-label={dimension.name}>
          <span className="qm-quiet-text">{dimension.name}</span>
          <div>
            {dimension.values.map(({ id, name, colour, definition }) => (
              <Chip
                key={id}
                look="tag"
                colour={colour}
                title={definition || undefined}
                aria-pressed={tags.includes(id)}
                onClick={() => onToggleTag(id)}
              >
                {name}
              </Chip>
            ))}
          </div>
        </fieldset>
      ))}
      {dimensions.length > 0 &&
        tags
          .filter((tag) => !known.has(tag))
          .map((tag) => (
            <code key={tag} title="Not a general tag for insights">
              {tag}
            </code>
          ))}
    </section>
  )
}

function TextEditor({
  id,
  initial,
  onSave,
  onCancel,
}: {
  id: string
  initial: Texts
  onSave(changed: Partial<Texts>): Promise<boolean>
  onCancel(): void
}) {
  const [opened] = useState(initial)
  const [draft, setDraft] = useState({ ...opened, ...unsavedText<Partial<Texts>>(id) })
  const changed = changedFields(draft, opened)
  const mode = useEditMode({
    id,
    typed: changed,
    commit: () => onSave(changed),
    leave() {
      if (draft.statement.trim()) return onSave(changed)
      // The narrative outlives the missing statement.
      const { statement: _, ...others } = changed
      return onSave(others)
    },
    cancel: onCancel,
  })
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the focus leaves
    <div className="qm-statement-editor" onBlur={mode.onBlur}>
      <input
        ref={takeFocus}
        className="qm-field"
        aria-label="Statement"
        value={draft.statement}
        onChange={({ target }) => setDraft({ ...draft, statement: target.value })}
        onKeyDown={mode.onLineKeyDown}
      />
      <textarea
        className="qm-field"
        rows={4}
        aria-label="Narrative (Markdown)"
        placeholder="What we know, and why it matters. Cite notes as [[note-…]]."
        value={draft.narrative}
        onChange={({ target }) => setDraft({ ...draft, narrative: target.value })}
        onKeyDown={mode.onKeyDown}
      />
      <EditorFooter
        mode={mode}
        hint="No counts: the evidence strength comes from what it cites. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
