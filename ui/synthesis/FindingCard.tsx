/*
 * Draws one Finding for reading: a heading with its actions, a line of facts, then the narrative,
 * the problems and the rows of evidence. Edits and moves go to the parent's callbacks with the
 * Finding's id, and the parent also supplies the function that draws a chip. The card is memoised,
 * so it skips a parent's redraw only while its props stay the same, functions and `dropped`
 * included. `Facts` takes its line from the record and looks up tags and questions in the
 * synthesis.
 */
import { memo, type ReactNode, useId } from 'react'
import { figure, plural } from '../../core/base/text'
import { type EvidenceRef, transcriptNoteRef } from '../../core/kernel/model/evidence'
import { evidenceGroups } from '../../core/records/model/evidence-groups'
import { UNTITLED_FINDING } from '../../core/records/model/finding-body'
import { splitCount } from '../../core/records/model/finding-counts'
import type { FindingRecord, SynthesisRecord } from '../../core/records/model/synthesis-records'
import { Button } from '../kit/Button'
import { MoveButtons } from '../kit/MoveButtons'
import type { ViewProps } from '../kit/view'
import { CitedRow } from '../research/kit/CitedRow'
import { Narrative } from '../research/kit/Narrative'
import { GeneralChip } from '../research/notes/TagChip'
import { AddToInsight } from './AddToInsight'
import { CountFacts } from './CountFacts'
import './finding.css'
import { NotEqual } from './NotEqual'
import { QuestionLabel } from './QuestionField'
import { SplitCounts } from './SplitCounts'

interface FindingCardProps extends Pick<ViewProps, 'onOpenView' | 'onError'> {
  finding: FindingRecord
  /** Its place in the synthesis, from 1. */
  number: number
  /**
   * Sessions, attributes, dimensions, questions and the number of Findings are read from it. A new
   * synthesis object therefore redraws the card even if its own Finding is the same.
   */
  synthesis: SynthesisRecord
  /** The Session detail that splits its count; empty for none. */
  split: string
  /** Asks how a dropped Note is cited. */
  dropped?: ReactNode
  /**
   * Called for the evidence rows and also for Notes that the narrative mentions, which needn't be
   * among the evidence.
   */
  chip(ref: EvidenceRef): ReactNode
  onEdit(id: string): void
  onMove(id: string, position: number): void
}

/** A Finding as its readers see it. */
export const FindingCard = memo(function FindingCard(props: FindingCardProps) {
  const { finding, number, synthesis, split, dropped, chip, onMove } = props
  const { id, headline, narrative, count, evidence, problems } = finding
  // Adds the id here, so that the parent can hand one and the same function to every card.
  const onEdit = () => props.onEdit(id)
  // Ties the buttons to this heading, so that a screen reader can tell one card's “Edit” from the
  // next card's.
  const heading = useId()
  // `apart` holds further groups with labels of their own; each becomes a separate row after the
  // two main ones.
  const { supports, contradicts, apart } = evidenceGroups(evidence)
  // MoveButtons counts positions from 0, so the Finding numbered 3 is at position 2. A Note in the
  // narrative uses the reference from the evidence when its id is cited there; otherwise
  // `transcriptNoteRef` makes one from the id.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for the Edit button
    <div
      className="qm-finding"
      onDoubleClick={({ target }) => {
        // Two quick presses of a button, or a word marked in a field, ask for no editor.
        if (!(target as Element).closest('button, input, .qm-popover')) onEdit()
      }}
    >
      <header>
        <span className="qm-finding-number">{number}</span>
        <h3 id={heading}>{headline || UNTITLED_FINDING}</h3>
        <span className="qm-finding-actions">
          <MoveButtons
            describedBy={heading}
            position={number - 1}
            count={synthesis.findings.length}
            onMove={(position) => onMove(id, position)}
          />
          <AddToInsight
            finding={id}
            describedBy={heading}
            onOpenView={props.onOpenView}
            onError={props.onError}
          />
          <Button kind="quiet" small data-edit aria-describedby={heading} onClick={onEdit}>
            Edit
          </Button>
        </span>
      </header>
      <div className="qm-finding-body">
        <Facts finding={finding} synthesis={synthesis} />
        {split && count.counted && (
          <SplitCounts
            rows={splitCount(count, synthesis.sessions, synthesis.attributes, split)}
            attribute={split}
          />
        )}
        {dropped}
        {narrative && (
          <Narrative
            text={narrative}
            chip={(note) =>
              chip(evidence.find(({ ref }) => ref.id === note)?.ref ?? transcriptNoteRef(note))
            }
          />
        )}
        {problems.length > 0 && <p className="qm-finding-problems">{problems.join(' ')}</p>}
        {evidence.length === 0 && <p className="qm-quiet-text">No evidence cited yet.</p>}
        <CitedRow label="Supports" evidence={supports} chip={chip} />
        <CitedRow label="Contradicts" evidence={contradicts} chip={chip} />
        {apart.map((group) => (
          <CitedRow
            key={group.label}
            label={group.label}
            evidence={group.evidence}
            chip={chip}
            apart
          />
        ))}
      </div>
    </div>
  )
})

const Facts = ({ finding, synthesis }: { finding: FindingRecord; synthesis: SynthesisRecord }) => {
  // Null `respondents` means there is no such figure to show, which differs from 0: a 0 is still
  // displayed.
  const { count, respondents, outOfDate, tags, questions, provenance } = finding
  // The session count is left out only when `of` is 0 and there are respondents to show instead.
  // With `of` 12 and 300 respondents both appear; with `of` 0 and null the count stays, so the
  // line still says something. For an agent's Finding, absent parts are filtered out before
  // joining: no skill but a confidence of “high” gives “Agent · high confidence”.
  return (
    <p className="qm-finding-facts">
      {!(count.of === 0 && respondents !== null) && <CountFacts count={count} />}
      {respondents !== null && (
        <span title="The largest n among the Quant Results that support it">
          <strong>{figure(respondents)}</strong>{' '}
          {plural(respondents, 'respondent').replace(/^\S+ /, '')}
        </span>
      )}
      {outOfDate.length > 0 && (
        <span className="qm-finding-stale" title="Its Analysis changed since it ran: run it again">
          {outOfDate.length === 1
            ? 'A Quant Result is out of date'
            : `${outOfDate.length} Quant Results are out of date`}
        </span>
      )}
      {count.exceptions.length > 0 && (
        <span title="Sessions whose evidence contradicts this finding">
          <NotEqual /> {`Except ${count.exceptions.join(', ')}`}
        </span>
      )}
      {count.notApplicable.length > 0 && (
        <span className="qm-quiet-text" title="Not asked about this, so not counted">
          {`Not applicable: ${count.notApplicable.join(', ')}`}
        </span>
      )}
      {tags.map((tag) => {
        // A tag is only the id of a value, so its dimension has to be found by searching the
        // values of each.
        const dimension = synthesis.dimensions.find(({ values }) =>
          values.some(({ id }) => id === tag),
        )
        // Undefined when no dimension has the tag. The bare id is then shown, so that the tag
        // stays visible.
        const value = dimension?.values.find(({ id }) => id === tag)
        return value ? (
          <GeneralChip key={tag} code={value} dimension={dimension?.name} />
        ) : (
          <code key={tag}>{tag}</code>
        )
      })}
      {questions.map((id) => (
        <QuestionLabel key={id} questions={synthesis.questions} id={id} />
      ))}
      {provenance.source === 'agent' && (
        <span className="qm-quiet-text" title={provenance.rationale ?? undefined}>
          {[
            'Agent',
            provenance.skill,
            provenance.confidence && `${provenance.confidence} confidence`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </span>
      )}
    </p>
  )
}
