/*
 * Shows four cards and turns a press on one into a call of the function of the same key in `ways`.
 * A card that has a `running` text goes through useSubmit, which supplies the busy flag and the
 * error line under the cards; the other cards call their function directly. The way last submitted
 * is kept in state, so that while something is busy just that card changes its words.
 */
import { useState } from 'react'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import { Logo } from '../../shell/Logo'
import { DriveLogos } from '../DriveLogos'
import { FolderTree } from './FolderTree'
import type { WayIn } from './steps'
import { WayCard } from './WayCard'
import './welcome.css'

/**
 * `running` does two jobs: it is the text shown while the way is under way, and its presence sends
 * the press through submit. Adding or removing it therefore changes how the card behaves.
 */
const WAYS: Record<WayIn, { icon: string; title: string; text: string; running?: string }> = {
  own: {
    icon: 'folder',
    title: 'Create a workspace',
    text: 'Start fresh in a new folder on this Mac',
  },
  team: {
    icon: 'cloud',
    title: 'Work in a team space',
    text: 'A workspace in your team’s shared drive or git repository',
  },
  existing: {
    icon: 'folder-open',
    title: 'Open an existing workspace',
    text: 'A workspace folder you already have, here or in a shared drive',
    running: 'Opening…',
  },
  sample: {
    icon: 'research',
    title: 'Explore a sample study',
    text: 'Three made-up interviews to try tagging and synthesis',
    running: 'Making the sample…',
  },
}

/** The first thing anybody sees of the app: four ways in. */
export function Welcome({
  version,
  ways,
}: {
  /**
   * An empty string leaves the version line out.
   */
  version: string
  ways: Record<WayIn, () => unknown>
}) {
  const [last, setLast] = useState<WayIn | null>(null)
  const { busy, error, submit } = useSubmit((way: WayIn) => {
    // Set before the call, so the card can already show its running text while the work goes on.
    setLast(way)
    return ways[way]()
  })
  // Pressing `existing` turns its text into "Opening…" while `sample` keeps its own, because
  // `last` matches one way only. For `own` there is no running text, so the normal text always
  // stands.
  const card = (way: WayIn) => {
    const { icon, title, text, running } = WAYS[way]
    return {
      icon,
      title,
      text: (busy && last === way && running) || text,
      // Only what takes a while can be under way.
      onPress: () => void (running ? submit(way) : ways[way]()),
    }
  }
  return (
    <div className="qm-welcome">
      <main tabIndex={-1} data-autofocus>
        <Logo />
        <h1>Welcome to Quillmoor</h1>
        <p>From interviews and surveys to Findings with their evidence, and the report.</p>
        <div className="qm-setup-cards">
          <WayCard {...card('own')} />
          <WayCard {...card('team')}>
            <DriveLogos />
          </WayCard>
          <WayCard {...card('existing')} />
          <WayCard {...card('sample')} />
        </div>
        <ErrorLine>{error}</ErrorLine>
        {version && <p className="qm-quiet-text">Version {version}</p>}
      </main>
      <aside className="qm-setup-side">
        <h2>A workspace is a folder</h2>
        <FolderTree root="my-research" study="2026-onboarding" />
        <p className="qm-quiet-text">
          Markdown, CSV and video. Every file opens without Quillmoor, and the folder can live in a
          synced drive or a git repository.
        </p>
      </aside>
    </div>
  )
}
