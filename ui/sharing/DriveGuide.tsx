/*
 * Shows what is left to do once a Workspace lies in a drive: invite colleagues, have the folder
 * sync to their Macs, open it there. The drive's name picks the wording of the first two steps,
 * and the props say how far the copying of recordings has come. The component keeps no state: its
 * owner renders it again with new numbers as the copying goes on. The warnings list and the button
 * row are exported, because the dialog before the move and the git guide show them too.
 */
import type { ReactNode } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import { plural } from '../../core/base/text'
import type { SharingWarning } from '../../core/sharing/model/sharing'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { DialogButtons } from '../kit/Dialog'
import { ErrorLine } from '../kit/fields'
import { Notice } from '../kit/states'
import { takeFocus } from '../kit/take-focus'

/** How each drive invites colleagues, by the drive's name. */
interface InviteGuide {
  /**
   * The first step, done by whoever shares the folder.
   */
  invite: string
  /**
   * The second step, on the colleague's side: how the folder gets to their Mac.
   */
  sync: string
}

/**
 * The keys are matched exactly against the drive's name, capitals and spaces included: 'Google
 * Drive' finds its guide, 'google drive' gets the general one.
 */
const GUIDES: Record<string, InviteGuide> = {
  OneDrive: {
    invite:
      'In the Finder, Control-click the folder and choose OneDrive › Share, or share it in OneDrive or SharePoint on the web. Let your colleagues edit.',
    sync: 'Each colleague opens it in OneDrive on the web and chooses Add shortcut to My files, so it syncs to their Mac.',
  },
  'Google Drive': {
    invite: 'On drive.google.com, share the folder with your colleagues as Editors.',
    sync: 'Each colleague adds a shortcut to it in My Drive (Organise › Add shortcut), so it syncs to their Mac.',
  },
  Dropbox: {
    invite:
      'In the Finder, Control-click the folder, choose Share… and invite your colleagues with Can edit.',
    sync: 'It appears in their Dropbox once they accept.',
  },
  'iCloud Drive': {
    invite:
      'In the Finder, Control-click the folder, choose Share › Share Folder… and invite your colleagues with Can make changes.',
    sync: 'It appears in their iCloud Drive once they accept.',
  },
}

/**
 * Names no menus, so it fits a drive without an entry of its own, and also the wording 'the drive'
 * that ShareDialog passes when it has no name.
 */
const OTHER_GUIDE: InviteGuide = {
  invite: 'Share the folder in your drive with your colleagues, letting them edit.',
  sync: 'Each colleague makes it sync to their Mac.',
}

/**
 * hasOwn is needed because a plain object also answers to inherited names: GUIDES['constructor']
 * would give a function instead of a guide. The inner ?? gives a possibly undefined entry the same
 * fallback.
 */
const inviteGuide = (drive: string): InviteGuide =>
  Object.hasOwn(GUIDES, drive) ? (GUIDES[drive] ?? OTHER_GUIDE) : OTHER_GUIDE

/** Recordings that only another Mac can bring into the Workspace. */
export const elsewhereText = (count: number): string =>
  count === 1
    ? 'One recording is linked on another Mac: whoever has it can copy it in.'
    : `${count} recordings are linked on another Mac: whoever has them can copy them in.`

/** What comes after sharing through a drive: colleagues are invited there. */
export function DriveGuide({
  drive,
  copied,
  elsewhere,
  workspace,
  error,
  onClose,
}: {
  /**
   * Picks the guide and is also shown as it is in the heading and the text, so it has to read well
   * in 'Shared in …'.
   */
  drive: string
  /** Recordings copied into the Workspace so far; `copying` while that runs. */
  copied: number | 'copying'
  /** Recordings that only another Mac can copy in. */
  elsewhere: number
  workspace: WorkspaceInfo
  /**
   * Shown above the buttons while the steps stay readable: a failed copy doesn't undo the sharing.
   */
  error: string | null
  onClose(): void
}) {
  // Below the steps, `copied` has three outcomes: 'copying' shows that it is running, a number
  // above 0 tells how many came in, and 0 shows nothing. `elsewhere` adds its line on its own, so
  // 2 copied and 1 elsewhere gives both lines.
  const { invite, sync } = inviteGuide(drive)
  return (
    <>
      <h2>Shared in {drive}</h2>
      <p>
        <strong>{workspace.name}</strong> is in {drive}. To work on it with your colleagues:
      </p>
      <ol className="qm-guide-steps">
        <li>{invite}</li>
        <li>{sync}</li>
        <li>
          They open the folder in Quillmoor (File › Open Folder…). Quillmoor asks their name and
          checks the <code>quillmoor</code> command the agent's hooks need.
        </li>
      </ol>
      <p className="qm-quiet-text">
        Recordings you import from now on are copied into the Workspace, so everyone can play them.
      </p>
      {copied === 'copying' ? (
        <p>Copying the linked recordings into the Workspace (see the tray)…</p>
      ) : (
        copied > 0 && <p>Copied {plural(copied, 'linked recording')} into the Workspace.</p>
      )}
      {elsewhere > 0 && <p>{elsewhereText(elsewhere)}</p>}
      <Warnings warnings={workspace.shared?.warnings ?? []} />
      <details className="qm-guide-more">
        <summary>Share it via git instead?</summary>
        <p className="qm-quiet-text">
          A Workspace is shared through a drive or through git, never both: the drive would sync
          git’s own files from every Mac and can break the repository. Quit Quillmoor’s agents, move
          the folder out of {drive} in the Finder, into Documents for instance, and open it there
          with File › Open Folder…. Then choose Share this Workspace… › Use a git repository…, after
          which your colleagues join with git instead of the drive.
        </p>
      </details>
      <ErrorLine>{error}</ErrorLine>
      <GuideButtons onClose={onClose} />
    </>
  )
}

/**
 * Each warning is an alert of its own, so a screen reader announces it when it appears. An empty
 * list renders nothing, which lets callers pass [] without a check.
 */
export const Warnings = ({ warnings }: { warnings: readonly SharingWarning[] }) =>
  warnings.map(({ id, text }) => (
    <div key={id} role="alert">
      <Notice tone="warning">
        <span>{text}</span>
      </Notice>
    </div>
  ))

/**
 * A caller's own buttons come first in the row. Done takes the focus, so Return closes the guide.
 * If the Finder can't be opened, the rejection is swallowed and the guide stays as it was.
 */
export const GuideButtons = ({ onClose, children }: { onClose(): void; children?: ReactNode }) => (
  <DialogButtons>
    {children}
    <Button className="qm-apart" onClick={() => quillmoor.workspace.showInFinder().catch(() => {})}>
      Show in Finder
    </Button>
    <Button kind="primary" data-autofocus ref={takeFocus} onClick={onClose}>
      Done
    </Button>
  </DialogButtons>
)
