/*
 * Edits a Finding by way of a draft: the fields change only the draft, and the record is written
 * when the editor is saved or left, or when the Finding is deleted. `useEditMode` is given the
 * ways out and calls `save`, `update` or `keepAsNew`, which all send their requests through
 * `write`. A write includes the reload by `onSaved`, and the editor closes after it. If the
 * Finding was deleted elsewhere, the draft can live on as a new Finding. `NewFinding` shows the
 * same headline field alone.
 */
import { useState } from 'react'
import type { EvidenceRef } from '../../core/kernel/model/evidence'
import type { Role } from '../../core/records/model/evidence-groups'
import { NEW_FINDING } from '../../core/records/model/finding-body'
import { type Dimension, studyRef } from '../../core/records/model/records'
import type {
  FindingInput,
  FindingRecord,
  SynthesisRecord,
} from '../../core/records/model/synthesis-records'
import { quillmoor } from '../bridge/quillmoor'
import { Button, IconButton } from '../kit/Button'
import { Chip } from '../kit/Chip'
import { DeleteButton } from '../kit/DeleteButton'
import { useCloseWhenGone } from '../kit/draft/use-close-when-gone'
import { useDraft } from '../kit/draft/use-draft'
import { EditorFooter } from '../kit/EditorFooter'
import { Checkbox, Select } from '../kit/fields'
import { succeeds } from '../kit/succeeds'
import { takeFocus } from '../kit/take-focus'
import { toggled } from '../kit/toggled'
import { useEditMode } from '../kit/use-edit-mode'
import { useStable } from '../kit/use-stable'
import type { ViewProps } from '../kit/view'
import { EvidenceChip } from '../research/kit/EvidenceChip'
import { keyOf, useEvidence } from '../research/kit/use-evidence'
import { withTag } from '../research/notes/tags'
import type { CitableItem } from './citable'
import { EditorRow } from './EditorRow'
import { countedOnly, type FindingDraft, findingDraftOf, isNamed } from './finding-draft'
import './finding-editor.css'
import { NotApplicable } from './NotApplicable'
import { QuestionField } from './QuestionField'

interface FindingEditorProps extends Pick<ViewProps, 'onError' | 'onOpenView'> {
  finding: FindingRecord
  /** Somebody deleted it meanwhile. */
  isGone: boolean
  synthesis: SynthesisRecord
  citable: readonly CitableItem[]
  /** Something was written: reads it again. */
  onSaved(): Promise<void>
  onClose(): void
}

/** Every field of a Finding at once; leaving it saves. */
export function FindingEditor(props: FindingEditorProps) {
  const { finding, isGone, synthesis, onError, onSaved, onClose } = props
  // True from the start of a write until its reload has ended, whether or not it worked.
  const [busy, setBusy] = useState(false)
  // A null `saved` tells the draft that its Finding is gone. `busy` holds that back during a write
  // from here: after this editor's own delete, the reload removes the Finding before the draft has
  // been dropped.
  const draft = useDraft<FindingDraft>({
    id: finding.id,
    saved: isGone && !busy ? null : findingDraftOf(finding),
    texts: { headline: 'line', narrative: 'text' },
  })
  const { value, change } = draft
  const isUntouched = Object.keys(draft.changes).length === 0
  useCloseWhenGone(draft, onClose)

  // The request is already under way when it is passed in. The result says whether both it and the
  // reload worked; callers close the editor only on true, so a failure keeps what was typed.
  const write = async (work: Promise<unknown>) => {
    setBusy(true)
    return succeeds(work.then(onSaved), onError).finally(() => setBusy(false))
  }
  // `fields` chooses which changes to write: `save` passes them all on, while leaving without a
  // headline takes the headline out.
  const update = async (fields: (changes: FindingInput) => FindingInput) => {
    // `from` travels with the changes as the values they started from, just as Findings sends the
    // evidence it has read.
    const isDone = await draft.finish((changes, from) => {
      // The test for emptiness comes after both filters. If the headline is the only change and
      // has been cleared, leaving removes it, nothing remains and no request is sent.
      const counted = countedOnly(fields(changes), synthesis.sessions)
      return Object.keys(counted).length === 0
        ? Promise.resolve()
        : write(quillmoor.run('research', 'updateFinding', finding.id, counted, from))
    })
    if (isDone) onClose()
    return isDone
  }
  // `asked` decides whether a missing headline is reported or just refused. Either way the result
  // is false and the editor stays open.
  const save = async (asked: boolean) => {
    // Comes before the headline check, so that a Finding without a name can be opened and closed
    // again without a complaint.
    if (isUntouched) {
      onClose()
      return true
    }
    if (!isNamed(value)) {
      if (asked) onError('A Finding needs a headline.')
      return false
    }
    return update((changes) => changes)
  }
  const keepAsNew = async () => {
    // Starts from the whole value and not just the changes, because a new Finding has no saved
    // fields to fall back on.
    const { headline, ...fields } = value
    // Without a proper headline the field is left out of the input altogether, and the rest is
    // still kept.
    const named = isNamed(value) ? { headline } : {}
    const input = countedOnly({ ...fields, ...named }, synthesis.sessions)
    const kept = await write(
      quillmoor.run('research', 'createFinding', studyRef(synthesis.study), input),
    )
    // The draft is dropped only once its content is in the new Finding. After a failure both the
    // draft and the editor remain.
    if (kept) {
      draft.drop()
      onClose()
    }
    return kept
  }
  const mode = useEditMode({
    draft,
    // A Finding that is gone can't be updated, so committing is refused; its draft is kept through
    // `keepAsNew` instead.
    commit: (asked) => !draft.isGone && save(asked),
    leave() {
      // An untouched draft of a deleted Finding is let go, while a changed one becomes a new
      // Finding without being asked for.
      if (draft.isGone) return isUntouched || keepAsNew()
      if (isNamed(value)) return save(false)
      // What else was typed outlives the missing headline.
      return update(({ headline: _, ...others }) => others)
    },
    cancel: onClose,
  })

  // `count` is the draft's switch for showing the session count, not the record's object with `n`
  // and `of`.
  const { headline, narrative, tags, questions, count, notApplicable } = value
  // Wrapped so that NotApplicable can be given the same function from one draw to the next,
  // although `notApplicable` changes.
  const toggleSession = useStable((id: string) =>
    change({ notApplicable: toggled(notApplicable, id) }),
  )
  return (
    <div className="qm-finding qm-finding-editor" {...mode.frame}>
      <Headline
        value={headline === NEW_FINDING ? '' : headline}
        onChange={(headline) => change({ headline })}
      />
      <textarea
        className="qm-field"
        rows={4}
        aria-label="Narrative (Markdown)"
        placeholder="What happens, for whom, and why it matters. No counts: the app shows them."
        value={narrative}
        onChange={({ target }) => change({ narrative: target.value })}
      />
      {synthesis.dimensions.map((dimension) => (
        <EditorRow key={dimension.id} label={dimension.name}>
          <Values
            dimension={dimension}
            tags={tags}
            onToggle={(id) => change({ tags: withTag(tags, id, synthesis.dimensions) })}
          />
        </EditorRow>
      ))}
      {synthesis.questions.length + questions.length > 0 && (
        <EditorRow label="Answers">
          <QuestionField
            questions={synthesis.questions}
            chosen={questions}
            onChange={(next) => change({ questions: next })}
          />
        </EditorRow>
      )}
      <EditorRow label="Count">
        <Checkbox checked={count} onChange={() => change({ count: !count })}>
          Show the session count
        </Checkbox>
        <span className="qm-quiet-text">
          {count ? 'Shows n/M sessions' : 'Shows “observed across several sessions”'}
        </span>
      </EditorRow>
      {synthesis.sessions.length > 0 && (
        <NotApplicable
          sessions={synthesis.sessions}
          chosen={notApplicable}
          onToggle={toggleSession}
        />
      )}
      <Evidence {...props} draft={value} onChange={(evidence) => change({ evidence })} />
      <EditorFooter
        mode={mode}
        draft={draft}
        saving={busy}
        gone={{ what: 'Finding', onKeepAsNew: keepAsNew }}
        hint="Saved when you click away; Esc cancels. The count updates from the evidence."
      >
        <DeleteButton
          confirm="Delete finding"
          onDelete={() =>
            mode.save(async () => {
              // Runs inside `mode.save`. The draft is dropped only after the delete has worked, so
              // that no changes stay behind for a Finding that no longer exists; after a failure
              // the editor keeps them.
              const isDeleted = await write(quillmoor.run('research', 'deleteFinding', finding.id))
              if (isDeleted) {
                draft.drop()
                onClose()
              }
              return isDeleted
            })
          }
        />
      </EditorFooter>
    </div>
  )
}

/**
 * Used by both the full editor and `NewFinding`, so the field looks and takes the keyboard the
 * same way in each.
 */
const Headline = ({ value, onChange }: { value: string; onChange(value: string): void }) => (
  <input
    ref={takeFocus}
    className="qm-field qm-finding-headline"
    aria-label="Headline"
    placeholder="The finding in one sentence"
    value={value}
    onChange={({ target }) => onChange(target.value)}
  />
)

/** The editor of a Finding that is only being made: whoever types on at once loses no letter. */
export const NewFinding = ({
  headline,
  onChange,
}: {
  headline: string
  onChange(headline: string): void
}) => (
  <div className="qm-finding qm-finding-editor" data-editing>
    <Headline value={headline} onChange={onChange} />
  </div>
)

/**
 * Reports only which value was pressed. The parent works out the new tags with `withTag`, which
 * needs all the dimensions and not just this one.
 */
const Values = ({
  dimension,
  tags,
  onToggle,
}: {
  dimension: Dimension
  tags: readonly string[]
  onToggle(id: string): void
}) =>
  dimension.values.map(({ id, name, colour, definition }) => (
    <Chip
      key={id}
      look="tag"
      colour={colour}
      title={definition || undefined}
      aria-pressed={tags.includes(id)}
      onClick={() => onToggle(id)}
    >
      {name}
    </Chip>
  ))

/**
 * Works on the draft's evidence and not the saved record's, so a change shows at once and is
 * written with the other fields. Each action hands back a whole new list.
 */
function Evidence({
  draft: { evidence },
  citable,
  onChange,
  onOpenView,
}: FindingEditorProps & {
  draft: FindingDraft
  onChange(evidence: FindingDraft['evidence']): void
}) {
  const resolutions = useEvidence(evidence.map(({ ref }) => ref))
  // The role plays no part here: something cited as supporting is not offered as contradicting
  // too. Its role is changed with the button beside its chip.
  const isCited = ({ id }: EvidenceRef) => evidence.some(({ ref }) => ref.id === id)
  const left = citable.filter(({ ref }) => !isCited(ref))
  /** It left nothing to cite, so that the lists can't keep the keyboard. */
  const [last, setLast] = useState<string | null>(null)
  const cite = (id: string, role: Role) => {
    // Searched among what is left, so an id that isn't on offer, such as that of the caption
    // option, changes nothing.
    const item = left.find(({ ref }) => ref.id === id)
    if (!item) return
    // `left` still counts the item being cited. With 1 left, both lists are about to be disabled,
    // so the new item's role button takes the focus; with 2 left, the focus can stay in the list.
    setLast(left.length === 1 ? id : null)
    onChange([...evidence, { ref: item.ref, role }])
  }
  // Switching and removing find their entry by comparing the `ref` objects themselves. That works
  // because a switch changes the role but carries the same `ref` over.
  return (
    <EditorRow label="Evidence">
      {evidence.length === 0 && (
        <span className="qm-quiet-text">
          Cite the Notes and Quant Results this finding rests on.
        </span>
      )}
      {evidence.map(({ ref, role }) => (
        <span key={keyOf(ref)} className="qm-cited-item">
          <EvidenceChip
            size="sm"
            reference={ref}
            resolved={resolutions.get(keyOf(ref))}
            onOpenView={onOpenView}
          />
          <Button
            ref={ref.id === last ? takeFocus : undefined}
            kind="quiet"
            small
            title="Switch between supporting and contradicting"
            onClick={() =>
              onChange(
                evidence.map((each) =>
                  each.ref === ref
                    ? { ref, role: role === 'supports' ? 'contradicts' : 'supports' }
                    : each,
                ),
              )
            }
          >
            {role}
          </Button>
          <IconButton
            icon="close"
            size={12}
            label="Remove"
            title="Remove this evidence"
            onClick={() => onChange(evidence.filter((each) => each.ref !== ref))}
          />
        </span>
      ))}
      <CiteChoice
        label="Cite supporting evidence"
        none={citable.length === 0 ? 'No notes or Quant Results in this Study' : undefined}
        items={left}
        onCite={(id) => cite(id, 'supports')}
      />
      <CiteChoice
        label="Cite contradicting evidence"
        items={left}
        onCite={(id) => cite(id, 'contradicts')}
      />
    </EditorRow>
  )
}

/** A Study has thousands of Notes: they are listed once somebody comes to choose. */
function CiteChoice({
  label,
  none,
  items,
  onCite,
}: {
  label: string
  /** Stands there when there is nothing to cite at all. */
  none?: string | undefined
  items: readonly CitableItem[]
  onCite(id: string): void
}) {
  // Until the select has the focus, only its caption option is drawn.
  const [isNear, setNear] = useState(false)
  // A Set keeps the order of first appearance, so items in groups A, B, A give the headings A, B.
  const groups = isNear ? [...new Set(items.map(({ group }) => group))] : []
  // The value stays on the caption, so the select works like a menu and is ready for another
  // choice after each one. On blur the options go only if the document still has the focus;
  // otherwise they would vanish while the open list is in use.
  return (
    <Select
      aria-label={label}
      value=""
      disabled={items.length === 0}
      onFocus={() => setNear(true)}
      // The open list may be a window of its own.
      onBlur={() => document.hasFocus() && setNear(false)}
      onChange={({ target }) => onCite(target.value)}
    >
      <option value="">{none ?? `${label}…`}</option>
      {groups.map((group) => (
        <optgroup key={group} label={group}>
          {items
            .filter((item) => item.group === group)
            .map(({ ref, label }) => (
              <option key={ref.id} value={ref.id}>
                {label}
              </option>
            ))}
        </optgroup>
      ))}
    </Select>
  )
}
