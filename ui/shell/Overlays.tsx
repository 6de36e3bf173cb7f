/*
 * Draws what can lie over the window, each part on its own condition. `overlay` holds one name at
 * a time, so the share dialog, the team guide and the set-up exclude each other, while prompt,
 * palette and the dialogs of desk, imports and undo come and go by themselves. useFirstVisit asks
 * the bridge what should open unasked: it sets the overlay for the set-up, or reports `joining`
 * for the name.
 */
import { useEffect, useState } from 'react'
import { quillmoor } from '../bridge/quillmoor'
import { paletteCommands } from './commands/palette-commands'
import type { Shell } from './commands/shell'
import { enterView } from './navigation/enter-view'
import { PromptDialog } from './PromptDialog'
import { CommandPalette } from './palette/CommandPalette'
import type { ShellState } from './state/use-shell'

/** Everything that stands over the window, in the order in which it lies there. */
export function Overlays({
  shell,
  state,
  onRunSkill,
  onOnboarded,
}: {
  shell: Shell
  state: ShellState
  onRunSkill(path: string): void
  onOnboarded(): void
}) {
  const { workspace, slots, desk, imports, undo, tabs } = shell
  const { open, overlay, setOverlay, prompt, palette, closePalette } = state
  const { JoinDialog, Onboarding, ShareDialog, TeamGuide } = slots
  const close = () => setOverlay(null)
  // Two places to start in the same set-up, which gets the value as `start`.
  const onboarding = overlay === 'welcome' || overlay === 'privacy'
  const { joining, endVisit } = useFirstVisit(shell, state, onboarding)

  // What came up by itself has nothing to give the keyboard back to.
  const cameByItself = onboarding || joining
  // Runs when such a dialog comes or goes. Focus on the body means that nothing holds the
  // keyboard, so the view takes it; focus that is already elsewhere is left alone.
  useEffect(() => {
    if (!cameByItself && document.activeElement === document.body) enterView()
  }, [cameByItself])

  return (
    <>
      {desk.dialogs}
      {joining && workspace && overlay !== 'share' && (
        <JoinDialog workspace={workspace} onClose={endVisit} />
      )}
      {overlay === 'team-guide' && <TeamGuide onClose={close} />}
      {overlay === 'share' && workspace && (
        <ShareDialog workspace={workspace} onClose={close} onTerminal={desk.prepareInstall} />
      )}
      {imports.dialogs}
      {prompt && (
        <PromptDialog key={prompt.title} request={prompt} onClose={() => state.endPrompt(prompt)} />
      )}
      {undo.dialog}
      {onboarding && (
        <Onboarding
          start={overlay}
          onDone={() => {
            close()
            // Not awaited: onOnboarded runs before the new look for agents has an answer.
            desk.agents.recheck()
            onOnboarded()
          }}
        />
      )}
      {palette && (
        <CommandPalette
          commands={paletteCommands(shell, {
            recent: open.recent,
            skills: open.skills ?? [],
            tabs: state.tabs,
            onRunSkill,
          })}
          files={palette}
          onOpenFile={tabs.openFile}
          onClose={closePalette}
        />
      )}
    </>
  )
}

/**
 * A first start opens the set-up. The first visit to a shared Workspace asks
 * for the name that teammates will see.
 */
function useFirstVisit({ workspace }: Shell, { setOverlay }: ShellState, onboarding: boolean) {
  // `visiting` says that a shared Workspace is open and this isn't the first start; `joining` adds
  // that no name is set yet. The second follows from the first.
  const [visiting, setVisiting] = useState(false)
  const [joining, setJoining] = useState(false)
  const root = workspace?.root
  const shared = workspace?.shared != null

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once, when the window opens
  useEffect(() => {
    quillmoor.app
      .firstRun()
      .then((first) => {
        if (first) setOverlay('welcome')
      })
      .catch(() => {})
  }, [])

  // The reset comes first, so the answer for the last Workspace doesn't hold for the next. `gone`
  // drops an answer that arrives after the switch.
  useEffect(() => {
    setVisiting(false)
    if (root === undefined || !shared) return
    let gone = false
    quillmoor.app
      .firstRun()
      .then((first) => {
        if (!gone) setVisiting(!first)
      })
      .catch(() => {})
    return () => {
      gone = true
    }
  }, [root, shared])

  // Asks again when the set-up closes, so a name given there is already counted and the dialog
  // stays away.
  useEffect(() => {
    setJoining(false)
    // The set-up may be asking for the name itself.
    if (!visiting || onboarding) return
    let gone = false
    quillmoor.app
      .me()
      .then((me) => {
        if (!gone) setJoining(!me.set)
      })
      .catch(() => {})
    return () => {
      gone = true
    }
  }, [visiting, onboarding])
  // Clearing `visiting` is enough: the effect above then clears `joining`. The visit stays ended
  // until root or shared changes.
  return { joining, endVisit: () => setVisiting(false) }
}
