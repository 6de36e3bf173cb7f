import { type ReactNode, useState } from 'react'
import { type Study, studyRef } from '../../core/records/model/records'
import { quillmoor } from '../bridge/quillmoor'
import { Labelled, Select } from '../kit/fields'
import { useWorkspaceData } from '../kit/use-workspace-data'

interface StudyChoice {
  /** Null until they are listed. */
  studies: readonly Study[] | null
  /** A Study's reference; empty while none is chosen. */
  study: string
  choose(study: string): void
  field: ReactNode
}

/** The Study that an import goes to; the only one there is needs no choosing. */
export function useStudyChoice(
  /** A Study's id or folder. */
  asked: string | undefined,
  {
    disabled = false,
    more,
    otherwise = '',
  }: {
    disabled?: boolean
    /** Choices beside the Studies. */
    more?: ReactNode
    /** Chosen while the Workspace has no Studies. */
    otherwise?: string
  } = {},
): StudyChoice {
  const [chosen, choose] = useState<string | null>(null)
  const { data } = useWorkspaceData(() => quillmoor.run('research', 'listStudies'), [])
  const studies = data?.filter(({ archived }) => !archived) ?? null
  const preselected =
    studies?.find(({ id, path }) => id === asked || path === asked) ??
    (studies?.length === 1 ? studies[0] : undefined)
  const fallback = studies?.length === 0 ? otherwise : ''
  const study = chosen ?? (preselected ? studyRef(preselected) : fallback)
  const isEmpty = !studies?.length
  return {
    studies,
    study,
    choose,
    field: (
      <Labelled label="Study">
        <Select
          value={study}
          disabled={disabled || (isEmpty && !more)}
          onChange={({ target }) => choose(target.value)}
        >
          {!study && (
            <option value="">{isEmpty ? 'Create a Study first' : 'Choose a Study…'}</option>
          )}
          {studies?.map((each) => (
            <option key={each.path} value={studyRef(each)}>
              {each.name}
            </option>
          ))}
          {more}
        </Select>
      </Labelled>
    ),
  }
}
