/*
 * Heads the page of a Document with its actions, Study, title and kind. The button in the action
 * bar and the pencil beside the title open the same prompt. A rename runs the command first, then
 * points the view at the renamed Document and at last reloads it.
 */
import { SOURCE_TEXT, type SourceRecord } from '../../../core/documents/model/source'
import { quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../kit/ActionBar'
import { askIfRenamed } from '../../kit/ask-if-renamed'
import { Button, IconButton } from '../../kit/Button'
import type { ViewProps } from '../../kit/view'
import { StudyLink } from '../kit/StudyLink'
import { SourceKind } from './SourceKind'
import { sourceRef } from './source-references'

interface SourceHeaderProps extends ViewProps {
  source: SourceRecord
  reload(): Promise<void>
}

/** Which Document it is, and of what kind. */
export function SourceHeader(props: SourceHeaderProps) {
  const { source, reload, onOpenView, onError } = props
  const { title, folder, study } = source
  const ref = sourceRef(source)
  // askIfRenamed gets the title shown now, the work of renaming and a way to read the stored title
  // afresh, since that may have changed while the prompt was open.
  const rename = () =>
    props.onPrompt({
      title: 'Rename document',
      label: 'Title',
      initial: title,
      confirm: 'Rename',
      onSubmit: askIfRenamed(
        title,
        async (typed, from) => {
          const renamed = await quillmoor.run('research', 'renameSource', ref, typed, from)
          // Ref and title both come from the record that the command returned, not from the typed
          // text or the ref of before.
          props.onRetarget(sourceRef(renamed), renamed.title)
          await reload()
        },
        async () => (await quillmoor.run('research', 'readSource', ref)).title,
      ),
    })

  return (
    <>
      <ActionBar file={`${folder}/${SOURCE_TEXT}`} {...props}>
        <Button small onClick={rename}>
          Rename…
        </Button>
      </ActionBar>
      <header className="qm-view-header qm-source-header">
        <p className="qm-quiet-text">
          Document · <StudyLink study={study} onOpenView={onOpenView} />
        </p>
        <h1 className="qm-selectable">
          {title}{' '}
          <IconButton
            icon="edit"
            size={14}
            label="Rename"
            title="Rename this document"
            onClick={rename}
          />
        </h1>
        <SourceKind source={source} onError={onError} onChanged={reload} />
      </header>
    </>
  )
}
