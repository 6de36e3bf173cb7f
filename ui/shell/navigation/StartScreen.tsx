/*
 * Draws the page for starting out: buttons for a new Workspace, a folder or the sample Study, and
 * below them the recent Workspaces. It holds no state; clicks go straight to the shell, which is
 * told a recent Workspace by its `root`. The Recent section is left out while the list is empty.
 */
import type { RecentWorkspace } from '../../../app/bridge/channels'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import type { Shell } from '../commands/shell'
import { shortPath } from '../short-path'
import './home.css'

/** What shows until a folder is open. */
export const StartScreen = ({
  shell,
  recent,
}: {
  /**
   * Of the shell, just the ways to open something. A recent Workspace that is `missing` keeps its
   * row, but its button is disabled, so `openRecent` isn't called for it from here.
   */
  shell: Pick<Shell, 'newWorkspace' | 'openFolder' | 'openSample' | 'openRecent'>
  recent: readonly RecentWorkspace[]
}) => (
  <ViewPage
    visible
    title="Start a Workspace"
    facts="A Workspace is a folder of plain files. Your files stay where they are."
    className="qm-home"
  >
    <div className="qm-start-buttons">
      <Button kind="primary" onClick={shell.newWorkspace}>
        New Workspace…
      </Button>
      <Button onClick={shell.openFolder}>Open folder…</Button>
      <Button onClick={shell.openSample}>Try the sample Study</Button>
    </div>
    {recent.length > 0 && (
      <ViewSection label="Recent">
        <ul className="qm-rows">
          {recent.map(({ root, name, missing }) => (
            <li key={root}>
              <button
                type="button"
                title={root}
                disabled={missing}
                onClick={() => shell.openRecent(root)}
              >
                <Icon name="folder" size={14} />
                <strong>{name}</strong>
                <span className="qm-quiet-text">{missing ? 'missing' : shortPath(root)}</span>
              </button>
            </li>
          ))}
        </ul>
      </ViewSection>
    )}
  </ViewPage>
)
