import type { ReactNode } from 'react'
import { withKeys } from '../desktop/keys'
import { Button } from './Button'
import { GoneNote } from './draft/GoneNote'
import { SameWords } from './draft/SameWords'
import type { Draft } from './draft/use-draft'
import './editor-footer.css'
import type { EditMode } from './use-edit-mode'

interface EditorFooterProps<T extends object> {
  mode: EditMode
  draft: Draft<T>
  /** What to know while writing. */
  hint: string
  saving?: boolean
  /** For a record that somebody may delete or merge meanwhile. */
  gone?: { what: string; onKeepAsNew?(): unknown }
  /** Stands before all that. */
  children?: ReactNode
}

/** What there is to decide before an editor can close, and the ways out of it. */
export const EditorFooter = <T extends object>({
  mode,
  draft,
  hint,
  saving = false,
  gone,
  children,
}: EditorFooterProps<T>) =>
  gone && draft.isGone ? (
    <footer className="qm-editor-footer">
      <GoneNote what={gone.what} canKeep={gone.onKeepAsNew !== undefined} />
      <Button kind="quiet" onClick={mode.cancel}>
        Discard
      </Button>
      {gone.onKeepAsNew && (
        <Button kind="primary" disabled={saving} onClick={() => mode.save(gone.onKeepAsNew)}>
          {`Keep as a new ${gone.what}`}
        </Button>
      )}
    </footer>
  ) : (
    <>
      <SameWords draft={draft} />
      <footer className="qm-editor-footer">
        {children}
        <span className="qm-quiet-text">{hint}</span>
        <span>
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
        </span>
      </footer>
    </>
  )
