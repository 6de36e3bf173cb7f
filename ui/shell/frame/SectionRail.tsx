import { useKeys } from '../../desktop/use-desktop'
import { Icon } from '../../kit/icons/Icon'
import type { Shell } from '../commands/shell'
import { SETTINGS } from '../fixed-views'
import { SECTIONS } from '../sections'
import './section-rail.css'

/** The areas of the Workspace; pressing the current one folds its sidebar. */
export function SectionRail({ shell }: { shell: Shell }) {
  const { layout, workspace, front } = shell
  const { sidebarHidden } = layout
  const { withKeys } = useKeys()
  return (
    <nav className="qm-rail" aria-label="Sections">
      {SECTIONS.map(({ id, label, icon, ...section }) => {
        const title = withKeys(section.title)
        const current = id === layout.section
        const folds = current && id !== 'home'
        return (
          <button
            key={id}
            type="button"
            aria-current={current ? 'page' : undefined}
            aria-expanded={id === 'home' ? undefined : current && !sidebarHidden}
            title={
              folds ? `${title}: click to ${sidebarHidden ? 'show' : 'hide'} the sidebar` : title
            }
            onClick={() => shell.showSection(id)}
          >
            <Icon name={icon} size={20} />
            {label}
          </button>
        )
      })}
      <button
        type="button"
        className="qm-rail-last"
        disabled={!workspace}
        aria-current={front?.view?.id === SETTINGS.id ? 'page' : undefined}
        title={withKeys('Settings (⌘,)')}
        onClick={shell.showSettings}
      >
        <Icon name="settings" size={20} />
        Settings
      </button>
    </nav>
  )
}
