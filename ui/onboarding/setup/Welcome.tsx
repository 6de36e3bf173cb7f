import { useState } from 'react'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import { Logo } from '../../shell/Logo'
import { DriveLogos } from '../DriveLogos'
import { FOLDER_LINE, WAYS_IN, type WayIn, WELCOME } from '../texts'
import { FolderTree } from './FolderTree'
import { WayCard } from './WayCard'
import './welcome.css'

const ICONS: Record<WayIn, string> = {
  own: 'folder',
  team: 'cloud',
  existing: 'folder-open',
  sample: 'research',
}
const RUNNING: Partial<Record<WayIn, string>> = {
  existing: 'Opening…',
  sample: 'Making the sample…',
}

/** The first thing anybody sees of the app: four ways in. */
export function Welcome({
  version,
  ways,
}: {
  version: string
  ways: Record<WayIn, () => unknown>
}) {
  const [last, setLast] = useState<WayIn | null>(null)
  const { busy, error, submit } = useSubmit((way: WayIn) => {
    setLast(way)
    return ways[way]()
  })
  const card = (way: WayIn) => ({
    icon: ICONS[way],
    title: WAYS_IN[way].title,
    text: (busy && last === way && RUNNING[way]) || WAYS_IN[way].text,
    // Only what takes a while can be under way.
    onPress: () => void (RUNNING[way] ? submit(way) : ways[way]()),
  })
  return (
    <div className="qm-welcome">
      <main tabIndex={-1} data-autofocus>
        <Logo />
        <h1>{WELCOME.title}</h1>
        <p>{WELCOME.lead}</p>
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
        <p className="qm-quiet-text">{FOLDER_LINE}</p>
      </aside>
    </div>
  )
}
