import { type Colour, PALETTE } from '../../../core/records/model/code-colours'
import { type Code, type Study, studyRef } from '../../../core/records/model/records'
import { Chip } from '../../kit/Chip'
import { DraftPanel } from '../../kit/draft/DraftPanel'
import { useDraft } from '../../kit/draft/use-draft'
import { Labelled, Select } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'
import './code-form.css'

export interface CodeDraft {
  name: string
  definition: string
  /** Null until one is chosen: then the command picks. */
  colour: Colour | null
  parent: string | null
  /** The Study whose Codebook it goes into; null for shared codes. */
  study: string | null
}

const EMPTY: CodeDraft = { name: '', definition: '', colour: null, parent: null, study: null }

/** What there is to edit of a code. */
export const codeDraftOf = ({ name, definition, colour, parent }: Code): Partial<CodeDraft> => ({
  name,
  definition,
  colour,
  parent,
})

/** As commands take it: a colour that nobody chose is left to them. */
export const codeInput = ({ colour, study: _, ...draft }: Partial<CodeDraft>) => ({
  ...draft,
  ...(colour && { colour }),
})

interface CodeFormProps {
  /** Of what: a code's or a value's, or which new one it is. */
  id: string
  title: string
  confirm: string
  /** The code as it is now; null once somebody deleted it. */
  saved?: Partial<CodeDraft> | null
  /** Without them there is no choice of a parent. */
  parents?: readonly Pick<Code, 'id' | 'name'>[]
  /** Without them there is no choice of a Codebook. */
  studies?: readonly Study[]
  /** Gets what was changed, and what that was before; a new one is changed from nothing. */
  onSave(changes: Partial<CodeDraft>, from: Partial<CodeDraft>): Promise<unknown>
  onKeepAsNew?(draft: CodeDraft): Promise<unknown>
  onClose(): void
}

/** A code, or a value of a general tag. */
export function CodeForm({
  id,
  title,
  confirm,
  saved = EMPTY,
  parents,
  studies = [],
  onSave,
  onKeepAsNew,
  onClose,
}: CodeFormProps) {
  const draft = useDraft<CodeDraft>({
    id,
    saved: saved && { ...EMPTY, ...saved },
    texts: { name: 'line', definition: 'text' },
  })
  const { change } = draft
  const { name, definition, colour, parent, study } = draft.value
  return (
    <DraftPanel
      draft={draft}
      what="code"
      title={title}
      confirm={confirm}
      disabled={!name.trim()}
      onSave={onSave}
      onKeepAsNew={onKeepAsNew}
      onClose={onClose}
    >
      <Labelled label="Name">
        <input
          ref={takeFocus}
          className="qm-field"
          required
          value={name}
          onChange={({ target }) => change({ name: target.value })}
        />
      </Labelled>
      {studies.length > 0 && (
        <Labelled label="Codebook">
          <Select
            value={study ?? ''}
            onChange={({ target }) => change({ study: target.value || null })}
          >
            <option value="">Shared</option>
            {studies.map((each) => (
              <option key={each.path} value={studyRef(each)}>
                {`${each.name} only`}
              </option>
            ))}
          </Select>
        </Labelled>
      )}
      {parents && (
        <Labelled label="Parent">
          <Select
            value={parent ?? ''}
            onChange={({ target }) => change({ parent: target.value || null })}
          >
            <option value="">None (top level)</option>
            {parents.map((each) => (
              <option key={each.id} value={each.id}>
                {each.name}
              </option>
            ))}
          </Select>
        </Labelled>
      )}
      <Labelled label="Definition">
        <textarea
          className="qm-field"
          rows={2}
          placeholder="When to apply this code"
          value={definition}
          onChange={({ target }) => change({ definition: target.value })}
        />
      </Labelled>
      <Colours name={name.trim()} value={colour} onChange={(next) => change({ colour: next })} />
    </DraftPanel>
  )
}

const Colours = ({
  name,
  value,
  onChange,
}: {
  name: string
  value: Colour | null
  onChange(colour: Colour): void
}) => (
  <fieldset className="qm-colours">
    <legend>Colour</legend>
    {PALETTE.map((colour, index) => (
      <label key={colour}>
        <input
          type="radio"
          name="colour"
          checked={colour === value}
          aria-label={`Colour ${index + 1}`}
          onChange={() => onChange(colour)}
        />
        <Chip
          look="tag"
          colour={colour}
          swatch={colour !== value}
          icon={colour === value ? 'check' : undefined}
          className={colour === value ? 'qm-chosen' : ''}
        >
          {name || `Colour ${index + 1}`}
        </Chip>
      </label>
    ))}
    {!value && <p className="qm-quiet-text">Picked for you if you leave it.</p>}
  </fieldset>
)
