import { type StudyName, studyRef } from '../../../core/records/model/records'
import type { ViewProps } from '../../kit/view'

/** Leads from what is shown to the Study that it belongs to. */
export const StudyLink = ({
  study,
  onOpenView,
}: { study: StudyName } & Pick<ViewProps, 'onOpenView'>) => (
  <button
    type="button"
    className="qm-link"
    onClick={() => onOpenView({ id: 'research.study', ref: studyRef(study), title: study.name })}
  >
    {study.name}
  </button>
)
