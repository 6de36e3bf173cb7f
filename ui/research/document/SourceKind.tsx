/*
 * Shows the kind of a Document and lets it be changed, with a further field for two kinds: the day
 * of a diary entry and the person behind stakeholder notes. The fields send their commands through
 * one helper, which reports a failure or tells the caller of the change. No state is kept here, so
 * a new value shows once the caller passes a new source.
 */
import {
  DOCUMENT_KIND,
  DOCUMENT_KINDS,
  supportOf,
} from '../../../core/documents/model/document-kinds'
import type { SourceRecord } from '../../../core/documents/model/source'
import { quillmoor } from '../../bridge/quillmoor'
import { DateField } from '../../kit/DateField'
import { InlineField } from '../../kit/InlineField'
import { PlainSelect } from '../../kit/PlainSelect'
import { succeeds } from '../../kit/succeeds'
import '../session/session-details.css'
import { sourceRef } from './source-references'

interface SourceKindProps {
  source: SourceRecord
  onError(problem: unknown): void
  /**
   * Called after a command has succeeded; SourceHeader passes its reload here.
   */
  onChanged(): void
}

/** What kind of Document it is, with the day or the person that belongs to the kind. */
export function SourceKind({ source, onError, onChanged }: SourceKindProps) {
  // The date and the stakeholder may be there for another kind too, but they show only beside the
  // kind they belong to.
  const { kind, date, stakeholder } = source
  const ref = sourceRef(source)
  // This changes the wording alone: in both cases the Document is cited and not counted.
  const apart = supportOf(kind) !== null
  // Since onChanged is chained to the command, it waits for the command to finish and is skipped
  // when that fails.
  const send = (work: Promise<unknown>) => succeeds(work.then(onChanged), onError)
  return (
    <dl className="qm-details">
      <div>
        <dt>Kind</dt>
        <dd>
          <PlainSelect
            aria-label="Kind of document"
            title={
              apart
                ? 'Cited by a Finding apart from the Sessions; never adds to its count'
                : 'What this document is. A Document is cited as evidence but never adds to a count: only Sessions do.'
            }
            value={kind}
            onChange={({ target }) =>
              send(quillmoor.run('research', 'setSourceKind', ref, target.value))
            }
          >
            {DOCUMENT_KINDS.map((each) => (
              <option key={each} value={each}>
                {DOCUMENT_KIND[each].label}
              </option>
            ))}
          </PlainSelect>
        </dd>
      </div>
      {kind === 'diary-entry' && (
        <div>
          <dt>Date</dt>
          <dd>
            <DateField
              value={date}
              imported={false}
              title="The day of the entry"
              onChange={(day) => send(quillmoor.run('research', 'setSourceDate', ref, day))}
            />
          </dd>
        </div>
      )}
      {kind === 'stakeholder-notes' && (
        <div>
          <dt>Stakeholder</dt>
          <dd>
            <InlineField
              className="qm-stakeholder"
              id={`stakeholder of ${ref}`}
              value={stakeholder ?? ''}
              label="Stakeholder"
              placeholder="Stakeholder (name or role)"
              onCommit={(name, from) =>
                send(quillmoor.run('research', 'setSourceKind', ref, kind, name, from))
              }
            />
          </dd>
        </div>
      )}
      <div>
        <dt>{apart ? 'Cited apart, not counted' : 'Cited, not counted'}</dt>
      </div>
    </dl>
  )
}
