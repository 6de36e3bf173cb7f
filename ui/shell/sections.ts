/** The areas of the window, as the rail lists them; ⌘1 to ⌘6 lead to them in this order. */
export const SECTIONS = [
  {
    id: 'home',
    label: 'Home',
    icon: 'home',
    title: 'Home: the Workspace overview (⌘1)',
  },
  { id: 'studies', label: 'Studies', icon: 'research', title: 'Studies (⌘2)' },
  {
    id: 'insights',
    label: 'Insights',
    icon: 'insight',
    title: 'Insights: the board and saved views (⌘3)',
  },
  { id: 'skills', label: 'Skills', icon: 'skill', title: 'Skills: type one into the agent (⌘4)' },
  { id: 'files', label: 'Files', icon: 'folder', title: 'Files: the Workspace folder (⌘5)' },
  {
    id: 'library',
    label: 'Machine Room',
    icon: 'library',
    title: 'Machine Room: Context, Codebook, Skills, Report brands (⌘6)',
  },
] as const

export type SectionId = (typeof SECTIONS)[number]['id']
/** Every section but Home has a pane in the sidebar. */
export type SidebarId = Exclude<SectionId, 'home'>

export const isSection = (id: string | null): id is SectionId =>
  SECTIONS.some((section) => section.id === id)

export const isSidebar = (id: string | null): id is SidebarId => isSection(id) && id !== 'home'
