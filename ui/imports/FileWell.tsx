/*
 * Shows which file an import dialog is about, with a button to choose another.
 */
import { basename } from '../../core/base/text'
import { Button } from '../kit/Button'
import { Icon } from '../kit/icons/Icon'

/** The file that an import dialog is about. */
export const FileWell = ({
  icon,
  name,
  source,
  facts,
  failed,
  onChoose,
}: {
  icon: string
  /** Undefined until it is read. */
  name: string | undefined
  /**
   * Its base name stands in until `name` is there.
   */
  source: string | undefined
  /**
   * Null shows “Reading…”, provided that there is a source and it hasn't failed.
   */
  facts: string | null
  failed: boolean
  onChoose(): void
}) => (
  <div className="qm-import-file">
    <Icon name={icon} size={20} />
    <div>
      <strong>{name ?? (source ? basename(source) : 'No file chosen')}</strong>
      <p className="qm-quiet-text">{facts ?? (source && !failed && 'Reading…')}</p>
    </div>
    <Button small onClick={onChoose}>
      Choose…
    </Button>
  </div>
)
