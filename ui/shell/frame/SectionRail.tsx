/*
 * Draws one button for each section and a last one for Settings, all of which act through `shell`.
 * Which section is current and whether the sidebar is hidden comes from the layout in `shell`. The
 * rail itself remembers only the section that the last press opened, to tell a double click from a
 * press meant to fold.
 */
import { useRef } from 'react'
import { SECTIONS, type SectionId } from '../../../app/bridge/channels/commands'
import { useKeys } from '../../desktop/use-desktop'
import { Icon } from '../../kit/icons/Icon'
import { isPressedAgain } from '../../kit/second-press'
import type { Shell } from '../commands/shell'
import { SETTINGS } from '../fixed-views'
import './section-rail.css'

/**
 * Keyed by `SectionId`, so a new section doesn't compile until it has an icon here. Without
 * `about` the tooltip is the label alone.
 */
const LOOKS: Record<SectionId, { icon: string; about?: string }> = {
  home: { icon: 'home', about: 'the Workspace overview' },
  studies: { icon: 'research' },
  insights: { icon: 'insight', about: 'the board and saved views' },
  skills: { icon: 'skill', about: 'type one into the agent' },
  files: { icon: 'folder', about: 'the Workspace folder' },
  library: { icon: 'library', about: 'Context, Codebook, Skills, Report brands' },
}

/** The areas of the Workspace; pressing the current one folds its sidebar. */
export function SectionRail({ shell }: { shell: Shell }) {
  const { layout, workspace, front } = shell
  const { sidebarHidden } = layout
  const { withKeyOf } = useKeys()
  const justOpened = useRef<SectionId | null>(null)
  return (
    <nav className="qm-rail" aria-label="Sections">
      {SECTIONS.map(({ id, label }) => {
        const { icon, about } = LOOKS[id]
        const title = withKeyOf(`section.${id}`, about ? `${label}: ${about}` : label)
        const current = id === layout.section
        // Home is left out: its button promises no folding in its tooltip and reports no expanded
        // state.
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
            onClick={(event) => {
              // A double click that leads to a section doesn't fold it.
              if (isPressedAgain(event) && justOpened.current === id) return
              // Null marks a press on the open section, whose quick second press must count.
              // Coming from Studies, a press on Files stores 'files' and the second press of a
              // double click is dropped. With Files already open, the first press stores null, so
              // the second goes through as well.
              justOpened.current = current && !sidebarHidden ? null : id
              shell.showSection(id)
            }}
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
        title={withKeyOf('settings.open', 'Settings')}
        onClick={shell.showSettings}
      >
        <Icon name="settings" size={20} />
        Settings
      </button>
    </nav>
  )
}
