import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import type { DropRow, SurveyMode } from './drop-kinds'
import { hasSurveyIn } from './use-drop-run'

interface SurveyPlace {
  /** A questionnaire would come in where somebody wrote questions already. */
  isAsked: boolean
  /** Where the questions of a dropped questionnaire go; null into a Study without any. */
  placeOf(row: DropRow): SurveyMode | 'after-another' | null
}

/** What dropped questionnaires do to each other, and to the questions that the Study has. */
export function useSurveyPlace(
  study: string,
  rows: readonly DropRow[] | null,
  mode: SurveyMode,
): SurveyPlace {
  const hasSurvey = useHasSurvey(study)
  const questionnaires = rows?.filter(({ kind }) => kind === 'questions') ?? []
  const isOneIn = hasSurveyIn(questionnaires)
  return {
    isAsked: hasSurvey && !isOneIn && questionnaires.length > 0,
    placeOf: (row) => {
      if (row.kind !== 'questions') return null
      if (row !== questionnaires[0]) return 'after-another'
      // One further down went in before this one, which failed.
      if (isOneIn && row.status !== 'done') return 'append'
      return hasSurvey ? mode : null
    },
  }
}

/** Whether somebody wrote survey questions for the Study. */
function useHasSurvey(study: string): boolean {
  const [found, setFound] = useState<{ study: string } | null>(null)
  useEffect(() => {
    if (!study) return
    let gone = false
    quillmoor.run('research', 'surveyWritten', study).then(
      (written) => gone || setFound(written ? { study } : null),
      () => {},
    )
    return () => {
      gone = true
    }
  }, [study])
  return found?.study === study
}
