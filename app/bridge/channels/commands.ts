import type { StandardItem } from './desktop'

/** The areas of the window in their order, which is also that of their keys. */
export const SECTIONS = [
  { id: 'home', label: 'Home' },
  { id: 'studies', label: 'Studies' },
  { id: 'insights', label: 'Insights' },
  { id: 'skills', label: 'Skills' },
  { id: 'files', label: 'Files' },
  { id: 'library', label: 'Machine Room' },
] as const

type Section = (typeof SECTIONS)[number]
export type SectionId = Section['id']

/** Rows of a table of commands: one for each section, which its command leads to. */
export const forSections = <Row>(row: (section: Section, index: number) => Row) =>
  Object.fromEntries(
    SECTIONS.map((section, index) => [`section.${section.id}`, row(section, index)]),
  ) as Record<`section.${SectionId}`, Row>

interface CommandText {
  /** As the menu bar has it; the palette words some in its own way. */
  label: string
  /** As in `Cmd+Shift+N`: Cmd is Ctrl where there is no command key. */
  key?: string
}

interface StandardText extends CommandText {
  /** Where people of a Mac know another one. */
  macKey?: string
  native?: true
}

const table = <Id extends string>(rows: Record<Id, CommandText>) => rows

/**
 * What the menu bar, the palette and tooltips say of the window's commands. What each
 * does stands in `ui/shell/commands/menu-commands.ts`.
 */
export const COMMANDS = table({
  'updates.open': { label: 'Check for Updates…' },
  'settings.open': { label: 'Settings…', key: 'Cmd+,' },
  'workspace.new': { label: 'New Workspace…', key: 'Cmd+Shift+N' },
  'folder.open': { label: 'Open Folder…', key: 'Cmd+O' },
  'study.new': { label: 'New Study…' },
  'session.import': { label: 'Import Recording…', key: 'Cmd+I' },
  'session.copyAllIn': { label: 'Copy Linked Recordings into the Workspace' },
  'workspace.share': { label: 'Share this Workspace…' },
  'source.add': { label: 'Add document…' },
  'file.save': { label: 'Save', key: 'Cmd+S' },
  'tab.close': { label: 'Close Tab', key: 'Cmd+W' },
  'edit.undo': { label: 'Undo', key: 'Cmd+Z' },
  'history.open': { label: 'History', key: 'Cmd+Y' },
  'palette.open': { label: 'Command Palette…', key: 'Cmd+K' },
  ...forSections(({ label }, index) => ({ label, key: `Cmd+${index + 1}` })),
  'explorer.toggle': { label: 'Toggle Sidebar', key: 'Cmd+B' },
  'terminal.toggle': { label: 'Toggle Terminal', key: 'Ctrl+`' },
  'nav.back': { label: 'Back', key: 'Cmd+[' },
  'nav.forward': { label: 'Forward', key: 'Cmd+]' },
  'help.howItWorks': { label: 'How Quillmoor works' },
  'help.team': { label: 'Working in a Team' },
})

export type CommandId = keyof typeof COMMANDS

/** What every desktop's menus have. The page or the browser acts on the native keys. */
export const STANDARD_COMMANDS: Record<StandardItem, StandardText> = {
  about: { label: 'About Quillmoor' },
  quit: { label: 'Quit Quillmoor', key: 'Cmd+Q' },
  undo: { label: 'Undo', key: 'Cmd+Z', native: true },
  redo: { label: 'Redo', key: 'Cmd+Shift+Z', native: true },
  cut: { label: 'Cut', key: 'Cmd+X', native: true },
  copy: { label: 'Copy', key: 'Cmd+C', native: true },
  paste: { label: 'Paste', key: 'Cmd+V', native: true },
  pasteAndMatchStyle: { label: 'Paste and Match Style', key: 'Cmd+Shift+V', native: true },
  delete: { label: 'Delete' },
  selectAll: { label: 'Select All', key: 'Cmd+A', native: true },
  reload: { label: 'Reload', key: 'Cmd+R' },
  developerTools: { label: 'Toggle Developer Tools', key: 'Cmd+Alt+I' },
  fullScreen: { label: 'Toggle Full Screen', key: 'F11', macKey: 'Ctrl+Cmd+F' },
  minimise: { label: 'Minimise', key: 'Cmd+M' },
  zoom: { label: 'Zoom' },
  close: { label: 'Close Window', key: 'Cmd+Shift+W' },
}
