import type { ReactNode } from 'react'
import { withKeys } from '../desktop/keys'
import { Button } from './Button'
import './editor-footer.css'
import type { EditMode } from './use-edit-mode'

interface EditorFooterProps {
  mode: EditMode
  /** What to know while writing. */
  hint: string
  saving?: boolean
  /** Stands before all that. */
  children?: ReactNode
}

/** The ways out of an editor. */
export const EditorFooter = ({ mode, hint, saving = false, children }: EditorFooterProps) => (
  <footer className="qm-editor-footer">
    {children}
    <span className="qm-quiet-text">{hint}</span>
    <Button kind="quiet" onClick={mode.cancel}>
      Cancel
    </Button>
    <Button
      kind="primary"
      title={withKeys('Done (⌘↵)')}
      disabled={saving}
      onClick={() => mode.save()}
    >
      {saving ? 'Saving…' : 'Done'}
    </Button>
  </footer>
)
