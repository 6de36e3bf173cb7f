/*
 * Tells in a dialog which data stays on the Mac and what goes online. The texts are a fixed list;
 * two answers from the bridge complete it once the list is mounted: the private store's path, and
 * the update server, which adds a row. Until they come, or if they fail, the list shows without
 * them.
 */
import { useEffect, useState } from 'react'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog } from '../../kit/Dialog'
import { Icon } from '../../kit/icons/Icon'
import { homePath } from '../../shell/short-path'
import './privacy.css'

interface PrivacyItem {
  /**
   * Becomes the end of the badge's class, as in `qm-place-local`. The first `hosted` item also
   * marks where the row on updates goes in.
   */
  place: 'local' | 'hosted' | 'shared'
  /**
   * `lock` does more than draw: the item with it shows the private store's path below its text.
   */
  icon: string
  badge: string
  /**
   * Also the React key of the row, so no two items may share it.
   */
  lead: string
  /**
   * Begins with a space, because it follows the bold lead directly.
   */
  rest: string
}

/**
 * The order here is the order on the page. Keep the local items ahead of the hosted ones, so that
 * the row on updates lands between the two groups.
 */
const ITEMS: readonly PrivacyItem[] = [
  {
    place: 'local',
    icon: 'locality-local',
    badge: 'Local',
    lead: 'Your Workspace',
    rest: ' is a folder on this Mac, or in a drive you chose. Quillmoor sends nothing from it anywhere, unless you share it through git. Use codes like S01 instead of real names in your files.',
  },
  {
    place: 'local',
    icon: 'lock',
    badge: 'Private',
    lead: 'Real names and other personal data',
    rest: ' go to a private store in Quillmoor’s own folder, outside every Workspace, so they never travel with it to your agent, a Git commit or a synced folder.',
  },
  {
    place: 'local',
    icon: 'locality-local',
    badge: 'Local',
    lead: 'Transcription',
    rest: ' runs on this Mac. Its speech models download once, the first time you transcribe.',
  },
  {
    place: 'hosted',
    icon: 'locality-hosted',
    badge: 'By itself',
    lead: 'A Workspace shared through git',
    rest: ' asks its repository for your team’s changes when it opens and every 5 minutes. Yours go there when you press Sync.',
  },
  {
    place: 'hosted',
    icon: 'locality-hosted',
    badge: 'Only on request',
    lead: 'Otherwise Quillmoor goes online only when you ask:',
    rest: ' to download those speech models, to copy or share a Workspace through git, or to install R packages. No telemetry.',
  },
  {
    place: 'shared',
    icon: 'terminal',
    badge: 'Your agent',
    lead: 'Your agent',
    rest: ' reads the Workspace files you work on together. What it sends to its model provider is up to the agent and its own settings.',
  },
]

/** Only packages that were signed ask for it. */
const updatesFrom = (server: string): PrivacyItem => ({
  place: 'hosted',
  icon: 'locality-hosted',
  badge: 'By itself',
  lead: 'Quillmoor asks for its newest version',
  rest: ` at ${server} when it starts and every 4 hours, and downloads it. It tells nothing of you or your research.`,
})

/** Covers the window until it has been read: Done or Escape. */
export const PrivacyOverlay = ({ onDone }: { onDone(): void }) => (
  <Dialog
    label="What stays where"
    heading={null}
    keep
    className="qm-privacy-overlay"
    onClose={onDone}
  >
    <div className="qm-privacy">
      <h1>What stays where</h1>
      <p>Your research stays on this Mac or in your own drive.</p>
      <PrivacyList />
      <footer>
        <Button kind="primary" data-autofocus onClick={onDone}>
          Done
        </Button>
      </footer>
    </div>
  </Dialog>
)

/**
 * Both questions are asked once, on mounting, and answered independently: either may arrive first
 * or not at all.
 */
function PrivacyList() {
  const [store, setStore] = useState<string | null>(null)
  useEffect(() => {
    // The empty handler keeps a refusal from becoming an unhandled rejection; `store` then stays
    // null and no path is shown.
    quillmoor.app.privateStorePath().then(setStore, () => {})
  }, [])
  // Null until a server is known, and then no row on updates appears.
  const [server, setServer] = useState<string | null>(null)
  useEffect(() => {
    quillmoor.updates.server().then(setServer, () => {})
  }, [])
  // This is 3 now, after three local items. Without any hosted item it would be -1, and the row
  // would go in before the last one.
  const firstOnline = ITEMS.findIndex(({ place }) => place === 'hosted')
  // `toSpliced` gives a new array, so the shared `ITEMS` never gains the row, however often this
  // renders.
  const items = server ? ITEMS.toSpliced(firstOnline, 0, updatesFrom(server)) : ITEMS
  return (
    <ul>
      {items.map(({ place, icon, badge, lead, rest }) => (
        <li key={lead}>
          <span className={`qm-place-badge qm-place-${place}`}>
            <Icon name={icon} size={12} />
            {badge}
          </span>
          <div>
            <strong>{lead}</strong>
            {rest}
            {icon === 'lock' && store && (
              <p className="qm-mono qm-quiet-text qm-selectable" title={store}>
                {homePath(store)}
              </p>
            )}
          </div>
        </li>
      ))}
    </ul>
  )
}
