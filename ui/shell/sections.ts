import { SECTIONS, type SectionId } from '../../app/bridge/channels/commands'

/** Every section but Home has a pane in the sidebar. */
export type SidebarId = Exclude<SectionId, 'home'>

export const isSection = (id: string | null): id is SectionId =>
  SECTIONS.some((section) => section.id === id)

export const isSidebar = (id: string | null): id is SidebarId => isSection(id) && id !== 'home'
