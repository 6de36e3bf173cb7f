/*
 * Maps each command id to what it does with the shell, and runs one on request. The record is
 * typed over all ids, so a new command without an action here doesn't compile. Section commands
 * are generated from the section list, and views that open over the page are wrapped so that the
 * keyboard follows them.
 */
import { type CommandId, forSections, type SectionId } from '../../../app/bridge/channels/commands'
import { enterView } from '../navigation/enter-view'
import type { Shell } from './shell'
import { enterSection } from './show-section'

/**
 * Takes the section first and the shell later, as `forSections` builds the entries before there is
 * a shell. Without an open Workspace the command does nothing.
 */
const enter =
  ({ id }: { id: SectionId }) =>
  (shell: Shell) =>
    shell.workspace && enterSection(shell, id)

/** What a key brings to the front gets the keyboard, also when it is there already. */
const into = (show: (shell: Shell) => void) => (shell: Shell) => {
  show(shell)
  // Waits a frame so that the view can be on the page before focus is judged. Focus already within
  // the stage or a dialog is left where it is, so a field in use doesn't lose the keyboard.
  requestAnimationFrame(() => {
    if (!document.activeElement?.closest('.qm-views-stage, dialog')) enterView()
  })
}

/** What the commands of the menu bar and the palette do in the page. */
const ACTIONS: Record<CommandId, (shell: Shell) => void> = {
  'workspace.new': (shell) => shell.newWorkspace(),
  'folder.open': (shell) => shell.openFolder(),
  'palette.open': (shell) => shell.openPalette(),
  'file.save': (shell) => shell.save(),
  'tab.close': ({ tabs }) => tabs.closeFront(),
  'nav.back': ({ tabs }) => tabs.goBack(),
  'nav.forward': ({ tabs }) => tabs.goForward(),
  'edit.undo': ({ undo }) => undo.undo(),
  'history.open': into((shell) => shell.showHistory()),
  'settings.open': into((shell) => shell.showSettings()),
  'updates.open': into((shell) => shell.showUpdates()),
  'terminal.toggle': (shell) => shell.toggleTerminal(),
  'explorer.toggle': (shell) => shell.toggleSidebar(),
  'study.new': (shell) => shell.newStudy(),
  'session.import': ({ imports }) => imports.importRecording(),
  'session.copyAllIn': ({ imports }) => imports.copyLinkedIn(),
  'workspace.share': (shell) => shell.share(),
  'help.team': (shell) => shell.showTeamGuide(),
  'help.howItWorks': ({ desk }) => desk.howItWorks(),
  'source.add': ({ imports }) => imports.addSource(),
  ...forSections(enter),
}

export const runMenuCommand = (shell: Shell, command: CommandId): void => ACTIONS[command](shell)
