import { SECTIONS } from '../sections'
import { enterSection } from './enter-section'
import type { Shell } from './shell'

/** What the application menu's items do in the page, by the text that the menu sends. */
const COMMANDS: Record<string, (shell: Shell) => void> = {
  'palette.open': (shell) => shell.openPalette(),
  'file.save': (shell) => shell.save(),
  'tab.close': ({ front, tabs }) => front && tabs.close(front.key),
  'nav.back': ({ tabs }) => tabs.goBack(),
  'nav.forward': ({ tabs }) => tabs.goForward(),
  'edit.undo': ({ undo }) => undo.undo(),
  'history.open': (shell) => shell.showHistory(),
  'settings.open': (shell) => shell.showSettings(),
  'updates.open': (shell) => shell.showUpdates(),
  'terminal.toggle': (shell) => shell.toggleTerminal(),
  'explorer.toggle': (shell) => shell.toggleSidebar(),
  'study.new': (shell) => shell.newStudy(),
  'session.import': ({ imports }) => imports.importRecording(),
  'session.copyAllIn': ({ imports }) => imports.copyLinkedIn(),
  'workspace.share': (shell) => shell.share(),
  'help.team': (shell) => shell.showTeamGuide(),
  'help.howItWorks': ({ desk }) => desk.howItWorks(),
  'source.add': ({ imports }) => imports.addSource(),
  ...Object.fromEntries(
    SECTIONS.map(({ id }) => [
      `section.${id}`,
      (shell: Shell) => shell.workspace && enterSection(shell, id),
    ]),
  ),
}

export const runMenuCommand = (shell: Shell, command: string): void => COMMANDS[command]?.(shell)
