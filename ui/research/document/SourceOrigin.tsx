import { capitalise } from '../../../core/base/text'
import type { SourceRecord } from '../../../core/documents/model/source'
import { spelledDay } from '../../kit/days'
import { Icon } from '../../kit/icons/Icon'
import { FORMATS } from '../kit/format-names'
import '../session/recording/recording.css'

/** The file that a Document was made from, and how to take Notes on it. */
export const SourceOrigin = ({ source: { original, format, date } }: { source: SourceRecord }) => (
  <div className="qm-text-banner">
    <Icon name="file" size={16} />
    <div>
      <strong>{original ? `${FORMATS[format]} · ${original.name}` : 'Markdown'}</strong>
      <p className="qm-quiet-text">
        {capitalise(
          [
            date && `Added ${spelledDay(date)}`,
            original?.missing && 'the original is missing',
            'select words to quote them, or click a paragraph to note it',
          ]
            .filter(Boolean)
            .join(' · '),
        )}
        .
      </p>
    </div>
  </div>
)
