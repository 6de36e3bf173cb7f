/*
 * Shows an Insight's statement and narrative, and swaps them for an editor when somebody asks to
 * edit or unsaved text is waiting. The editor works on a draft: finishing it saves and closes,
 * while leaving it saves what can be saved. If the Insight is gone, its text can be kept as a new
 * one instead. Tags are outside the draft, and each click on one goes straight to the caller.
 */
import { type ReactNode, useState } from 'react'
import type { InsightDetail } from '../../core/records/model/insight-records'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { Button } from '../kit/Button'
import { Chip } from '../kit/Chip'
import { isUnsaved, useBroughtBack } from '../kit/draft/unsaved'
import { useDraft } from '../kit/draft/use-draft'
import { EditorFooter } from '../kit/EditorFooter'
import { takeFocus } from '../kit/take-focus'
import { useEditMode } from '../kit/use-edit-mode'
import { Narrative } from '../research/kit/Narrative'

/**
 * Both the full texts of a draft and, as a Partial, the fields that were changed.
 */
interface Texts {
  statement: string
  narrative: string
}

interface InsightStatementProps {
  insight: InsightDetail
  /** Draws the citation of a Note. */
  chip(note: string): ReactNode
  /** Somebody deleted it meanwhile, or merged it into another. */
  isGone: boolean
  /** False: refused, which the window has said. */
  onSave(changed: Partial<Texts>, from: Partial<Texts>): Promise<boolean>
  /**
   * True once the new Insight exists; only then is the draft dropped.
   */
  onKeepAsNew(texts: Texts): Promise<boolean>
  /** The editor closed. */
  onClosed(): void
  onToggleTag(tag: string): void
}

/** What is known, in the words of whoever drafted it, to be edited in place. */
export function InsightStatement(props: InsightStatementProps) {
  const { insight, chip, onToggleTag } = props
  const { statement, narrative, status, provenance, dimensions, tags } = insight
  // Opens in the editor at once if this Insight has text left unsaved, so that it isn't hidden
  // behind the saved version.
  const [editing, setEditing] = useState(() => isUnsaved(insight.id))
  useBroughtBack((id) => id === insight.id && setEditing(true))
  const edit = () => setEditing(true)
  const { source, confidence, rationale } = provenance
  // The ids of all values that the dimensions offer. Tags outside this set have no chip to press,
  // so they are listed as plain code at the end, provided there are dimensions at all.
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
          {...props}
          onClosed={() => {
            // The editor goes first; the caller's onClosed then runs, which on the Insight's page
            // reads it again.
            setEditing(false)
            props.onClosed()
          }}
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

function TextEditor({ insight, isGone, onSave, onKeepAsNew, onClosed }: InsightStatementProps) {
  const { id, statement, narrative } = insight
  // A null saved text tells the draft that there is no longer an Insight to save to.
  const draft = useDraft<Texts>({
    id,
    saved: isGone ? null : { statement, narrative },
    texts: { statement: 'line', narrative: 'text' },
  })
  const { value, change } = draft
  // The draft is dropped only after the new Insight was made, so a refusal leaves the text in the
  // editor.
  const keepAsNew = async () => {
    const isKept = await onKeepAsNew(value)
    if (isKept) draft.drop()
    return isKept
  }
  const mode = useEditMode({
    draft,
    // The editor closes only when the save went through. On false it stays open with what was
    // typed.
    async commit() {
      const isSaved = await draft.finish(onSave)
      if (isSaved) onClosed()
      return isSaved
    },
    leave() {
      // With the Insight gone, untouched text can simply be left, while changed text is made into
      // a new Insight. The result tells whether leaving succeeded.
      if (draft.isGone) return Object.keys(draft.changes).length === 0 || keepAsNew()
      // The narrative outlives a missing statement.
      return draft.save(async ({ statement: said, ...others }, from) => {
        // A blank statement is left out and the rest is saved. A statement of spaces with a new
        // narrative saves the narrative alone; with nothing else changed, nothing is sent and the
        // result is true.
        const kept = said?.trim() ? { statement: said, ...others } : others
        return Object.keys(kept).length === 0 || onSave(kept, from)
      })
    },
    cancel: onClosed,
  })
  return (
    <div className="qm-statement-editor" {...mode.frame}>
      <h1 className="qm-spoken">{statement || 'Untitled insight'}</h1>
      <input
        ref={takeFocus}
        className="qm-field"
        aria-label="Statement"
        value={value.statement}
        onChange={({ target }) => change({ statement: target.value })}
        onKeyDown={mode.onLineKeyDown}
      />
      <textarea
        className="qm-field"
        rows={4}
        aria-label="Narrative (Markdown)"
        placeholder="What we know, and why it matters. Cite notes as [[note-…]]."
        value={value.narrative}
        onChange={({ target }) => change({ narrative: target.value })}
      />
      <EditorFooter
        mode={mode}
        draft={draft}
        gone={{ what: 'Insight', onKeepAsNew: keepAsNew }}
        hint="No counts: the evidence strength comes from what it cites. Saved when you click away; Esc cancels."
      />
    </div>
  )
}
