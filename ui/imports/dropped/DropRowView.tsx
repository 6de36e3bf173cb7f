/*
 * Shows one file of the drop as a list item, with its pickers or its progress. The row comes in as
 * data and each choice leaves as a patch through `onChange`; the reason, the destination and the
 * second picker then follow from the changed row at the next render.
 */
import { formatBytes } from '../../../core/base/text'
import {
  DOCUMENT_KIND,
  DOCUMENT_KINDS,
  type DocumentKind,
} from '../../../core/documents/model/document-kinds'
import type { DropKind } from '../../../core/documents/model/drop'
import { Select } from '../../kit/fields'
import { Icon } from '../../kit/icons/Icon'
import { DROP_KINDS, type DropRow, destination, isSession, type SurveyMode } from './drop-kinds'

interface DropRowViewProps {
  row: DropRow
  /**
   * 'after-another' is for a questionnaire with another one above it; null adds nothing to the
   * destination.
   */
  survey: SurveyMode | 'after-another' | null
  disabled: boolean
  onChange(patch: Partial<DropRow>): void
}

/** One dropped file: what it is taken for, why, and where it goes. */
export function DropRowView({ row, survey, disabled, onChange }: DropRowViewProps) {
  // A waiting or failed row shows its pickers, so a failed file can be given another type before
  // the retry. While no type is chosen, the icon is that of a Document.
  const { item, kind, status } = row
  return (
    <li className={kind === 'skip' ? 'qm-drop-row qm-drop-skipped' : 'qm-drop-row'}>
      <Icon name={DROP_KINDS[kind ?? 'source'].icon} size={16} />
      <div>
        <strong title={item.path}>{item.name}</strong>
        <p className="qm-quiet-text">{`${formatBytes(item.size)} · ${reasonOf(row)}`}</p>
        <p className="qm-quiet-text">{destination(row, survey)}</p>
        {typeof status === 'object' && (
          <p className="qm-field-error" role="alert">
            {status.failed}
          </p>
        )}
      </div>
      {status === 'done' ? (
        <span className="qm-drop-done">
          <Icon name="check" size={14} /> Imported
        </span>
      ) : status === 'working' ? (
        <span className="qm-quiet-text">Importing…</span>
      ) : (
        <Choices row={row} disabled={disabled} onChange={onChange} />
      )}
    </li>
  )
}

/**
 * The detected reason explains only the detected type. A file found to be a transcript but set to
 * Document therefore reads "Detected as transcript". Where the type had to be asked for, the guess
 * stays in sight whatever is picked; a guess of 'skip' resembles nothing, so its reason stands
 * alone.
 */
function reasonOf({ item, kind }: DropRow): string {
  const { label } = DROP_KINDS[item.kind]
  if (item.ask) return item.kind === 'skip' ? item.reason : `Looks like a ${label} · ${item.reason}`
  return kind === item.kind ? item.reason : `Detected as ${label.toLowerCase()}`
}

/**
 * An empty value stands for a type not chosen yet. Its option must stay disabled: the dialog finds
 * the first untyped row by a selected, disabled option. It disappears with the first choice, so a
 * row can't become untyped again. Changing the type patches only `kind`, so the document kind and
 * the stakeholder choice survive a switch to another type and back.
 */
const Choices = ({
  row: { item, kind, document, stakeholder },
  disabled,
  onChange,
}: Pick<DropRowViewProps, 'row' | 'disabled' | 'onChange'>) => (
  <div className="qm-drop-choices">
    <Select
      aria-label={`Type of ${item.name}`}
      value={kind ?? ''}
      disabled={disabled || item.options.length < 2}
      onChange={({ target }) => onChange({ kind: target.value as DropKind })}
    >
      {kind === null && (
        <option value="" disabled>
          Choose a type…
        </option>
      )}
      {item.options.map((option) => (
        <option key={option} value={option}>
          {DROP_KINDS[option].label}
        </option>
      ))}
    </Select>
    {kind === 'source' && (
      <Select
        aria-label={`Kind of ${item.name}`}
        title={document === item.document ? item.documentReason : undefined}
        value={document}
        disabled={disabled}
        onChange={({ target }) => onChange({ document: target.value as DocumentKind })}
      >
        {DOCUMENT_KINDS.map((each) => (
          <option key={each} value={each}>
            {DOCUMENT_KIND[each].label}
          </option>
        ))}
      </Select>
    )}
    {isSession(kind) && (
      <Select
        aria-label={`Kind of Session ${item.name}`}
        value={stakeholder ? 'stakeholder' : 'research'}
        disabled={disabled}
        onChange={({ target }) => onChange({ stakeholder: target.value === 'stakeholder' })}
      >
        <option value="research">Research session</option>
        <option value="stakeholder">Stakeholder (not counted)</option>
      </Select>
    )}
  </div>
)
