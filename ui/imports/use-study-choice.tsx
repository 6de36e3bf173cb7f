import { type ReactNode, useState } from 'react'
import { type Study, type StudyName, studyRef } from '../../core/records/model/records'
import { quillmoor } from '../bridge/quillmoor'
import { Labelled, Select } from '../kit/fields'
import { selectAll, takeFocus } from '../kit/take-focus'
import { useWorkspaceData } from '../kit/use-workspace-data'

/** No Study can be called that. */
const NEW_STUDY = '\0new'

/** Typing replaces the name that is suggested. */
const takeOver = (field: HTMLInputElement | null) => {
  takeFocus(field)
  selectAll(field)
}

/** A Study's reference and name. */
export interface ChosenStudy {
  ref: string
  name: StudyName['name']
}

interface StudyChoice {
  /** A Study's reference; empty while none is chosen, or a new one. */
  study: string
  /** A Study is chosen, or the new one has a name. */
  isReady: boolean
  /** The Study that the import goes to: a new one is made now. */
  settle(): Promise<ChosenStudy>
  field: ReactNode
}

/** The Study that an import goes to; the only one there is needs no choosing. */
export function useStudyChoice(
  /** A Study's id or folder. */
  asked: string | undefined,
  { disabled = false, newName = '' }: { disabled?: boolean; newName?: string } = {},
): StudyChoice {
  const [chosen, choose] = useState<string | null>(null)
  const [typed, type] = useState<string | null>(null)
  const [made, setMade] = useState<Study | null>(null)
  const { data } = useWorkspaceData((quillmoor) => quillmoor.run('research', 'listStudies'), [])
  const open = data?.filter(({ archived }) => !archived) ?? null
  // The new one is chosen before the list has heard of it.
  const isListed = !made || open?.some(({ path }) => path === made.path)
  const studies = isListed ? open : [...(open ?? []), made]
  const preselected =
    studies?.find(({ id, path }) => id === asked || path === asked) ??
    (studies?.length === 1 ? studies[0] : undefined)
  const otherwise = studies?.length === 0 ? NEW_STUDY : ''
  const value = chosen ?? (preselected ? studyRef(preselected) : otherwise)
  const isNew = value === NEW_STUDY
  const name = typed ?? (newName || (studies?.length ? '' : 'First study'))

  const settle = async (): Promise<ChosenStudy> => {
    if (!isNew)
      return { ref: value, name: studies?.find((each) => studyRef(each) === value)?.name ?? value }
    const study = await quillmoor.run('research', 'createStudy', name)
    setMade(study)
    choose(studyRef(study))
    return { ref: studyRef(study), name: study.name }
  }
  return {
    study: isNew ? '' : value,
    isReady: isNew ? name.trim() !== '' : value !== '',
    settle,
    field: (
      <>
        <Labelled label="Study">
          <Select
            value={value}
            disabled={disabled || !studies}
            onChange={({ target }) => choose(target.value)}
          >
            {!value && <option value="">Choose a Study…</option>}
            {studies?.map((each) => (
              <option key={each.path} value={studyRef(each)}>
                {each.name}
              </option>
            ))}
            <option value={NEW_STUDY}>New Study…</option>
          </Select>
        </Labelled>
        {isNew && (
          <Labelled label="Name of the new Study">
            <input
              ref={takeOver}
              // A dialog that opens with it would give the keyboard to its button.
              data-autofocus
              className="qm-field"
              disabled={disabled}
              value={name}
              onChange={({ target }) => type(target.value)}
            />
          </Labelled>
        )}
      </>
    ),
  }
}
