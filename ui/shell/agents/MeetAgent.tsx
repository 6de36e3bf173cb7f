/*
 * Explains working with an agent, and remembers per Workspace that it has done so. useIntroduction
 * decides when the section shows, and MeetAgent draws it with one button that greets the agent or
 * leads to the set-up.
 */
import { useEffect, useState } from 'react'
import { Button, IconButton } from '../../kit/Button'
import { readPref, writePref } from '../../kit/preferences'
import type { Agents } from './agent-desk'

const AGENT_INTRO_TITLE = 'How you work with your agent'

/**
 * The titles serve as React keys, so no two may be the same.
 */
const AGENT_INTRO: readonly { title: string; text: string }[] = [
  {
    title: 'Your agent runs skills.',
    text: 'A skill is a written recipe for one research step: take notes, summarise a Session, draft Findings, write the report. Skills, on the left, lists them all: click one to type it here, then add what you want and press Return. You can also just ask in the terminal.',
  },
  {
    title: 'It drafts, you decide.',
    text: "Quillmoor takes the painful part (transcripts, first notes, drafts). You read, correct, add your own observations and decide what's true and what goes in the report.",
  },
  {
    title: 'You work on the same files.',
    text: "What it writes shows up in these views at once, marked as the agent's, and you can undo it in History.",
  },
  {
    title: 'The skills are yours.',
    text: "They're in the Machine Room; change one and the agent works your way.",
  },
]

/** On a Workspace's first opening: what the agent is for. */
export function MeetAgent({
  agents: { all, installed },
  onHello,
  onSetup,
  onClose,
}: {
  agents: Agents
  onHello(): void
  onSetup(): void
  onClose(): void
}) {
  // Null means that the agents aren't known yet, which isn't the same as none: the button then
  // reads "Say hello" but is disabled, and changes to the set-up once the list is there and
  // nothing is installed.
  const missing = all !== null && installed.length === 0
  return (
    <section className="qm-meet-agent" aria-label={AGENT_INTRO_TITLE}>
      <header>
        <h2>{AGENT_INTRO_TITLE}</h2>
        <IconButton icon="close" size={14} label="Close" onClick={onClose} />
      </header>
      <ol>
        {AGENT_INTRO.map(({ title, text }) => (
          <li key={title}>
            <strong>{title}</strong> {text}
          </li>
        ))}
      </ol>
      <Button kind="primary" disabled={all === null} onClick={missing ? onSetup : onHello}>
        {missing ? 'Set up an agent' : 'Say hello'}
      </Button>
    </section>
  )
}

/** Shows by itself on a Workspace's first opening on this machine, and when asked for. */
export function useIntroduction(root: string | undefined) {
  const [shows, setShows] = useState(false)
  useEffect(() => {
    // The root is part of the key, so each folder has its own first opening.
    const key = `agent.ran:${root}`
    const first = root !== undefined && readPref(key) !== '1'
    // Also set when false, which hides the section on a switch to a Workspace that has had it.
    setShows(first)
    // Written when it shows, not when it is closed, so it doesn't return by itself after a
    // restart.
    if (first) writePref(key, '1')
  }, [root])
  // `open` shows it whatever the preference says, and leaves that as it is.
  return { shows, open: () => setShows(true), close: () => setShows(false) }
}
