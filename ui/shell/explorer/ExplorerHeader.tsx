/*
 * Draws the sidebar's top bar in one of two forms. When a Study with a view is given, it shows a
 * way back to the list and the Study's name as a button; otherwise it shows a heading with the
 * section's label, or "Explorer" where none matches. The buttons for a new file and folder depend
 * on the section alone, so they can stand beside either form. No state is kept here: presses go
 * out through the callbacks, save that the name of a Study already in front calls enterView
 * itself.
 */
import { SECTIONS } from '../../../app/bridge/channels/commands'
import type { ExplorerItem } from '../../../core/kernel/model/explorer'
import { viewKey } from '../../../core/kernel/model/navigation'
import { useKeys } from '../../desktop/use-desktop'
import { IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import type { PlacedView } from '../../kit/view'
import { enterView } from '../navigation/enter-view'
import type { SidebarId } from '../sections'

/** What the sidebar shows, and the way out of it. */
export function ExplorerHeader({
  section,
  study,
  front,
  onAllStudies,
  onOpenView,
  onNew,
  onHide,
}: {
  /** Null without a Workspace. */
  section: SidebarId | null
  /** The Study shown from inside. */
  study: ExplorerItem | undefined
  /**
   * Key of the tab in front, in the form viewKey gives; null equals no view's key.
   */
  front: string | null
  onAllStudies(): void
  onOpenView(view: PlacedView): void
  onNew(kind: 'new-file' | 'new-folder'): void
  onHide(): void
}) {
  const { withKeyOf } = useKeys()
  // A Study without a view has nothing to open, so it gets the plain heading too.
  const view = study?.view
  // The undefined check comes first because viewKey needs a view.
  const isInFront = view !== undefined && viewKey(view) === front
  return (
    <header className="qm-explorer-header">
      {study && view ? (
        <>
          <button
            type="button"
            className="qm-explorer-back"
            title="Back to the list of Studies"
            onClick={onAllStudies}
          >
            <Icon name="chevron-left" size={12} />
            All studies
          </button>
          <span>·</span>
          <button
            type="button"
            className="qm-explorer-title qm-cut"
            title={`Open ${study.label}`}
            data-path={study.path}
            aria-current={isInFront ? 'page' : undefined}
            onClick={() => (isInFront ? enterView() : onOpenView(view))}
          >
            {study.label}
          </button>
        </>
      ) : (
        <h2 className="qm-explorer-title">
          {SECTIONS.find(({ id }) => id === section)?.label ?? 'Explorer'}
        </h2>
      )}
      {section === 'files' && (
        <>
          <IconButton icon="file" size={14} label="New file" onClick={() => onNew('new-file')} />
          <IconButton
            icon="folder"
            size={14}
            label="New folder"
            onClick={() => onNew('new-folder')}
          />
        </>
      )}
      <IconButton
        icon="chevron-left"
        size={12}
        label="Hide sidebar"
        title={withKeyOf('explorer.toggle', 'Hide sidebar')}
        onClick={onHide}
      />
    </header>
  )
}
