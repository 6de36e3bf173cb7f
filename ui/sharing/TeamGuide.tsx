/*
 * Holds the wording of the guide to working in a team and renders it in a dialog. The two constant
 * lists, one for drives and one for git, go through `GuideParts`, which turns each entry into a
 * term with its description. The dialog shows both lists one after the other, whichever way the
 * Workspace is shared, and keeps no state. Several texts quote labels of buttons elsewhere, such
 * as “How to invite…” and “Pick what to keep…”, so renaming one of those means changing the text
 * here too.
 */
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import type { Slots } from '../shell/slots'
import './sharing.css'

/**
 * Both fields are plain strings and are shown as they are, so markup in them would appear
 * literally. The title is also the React key and has to be unique within its list; “Conflicts” may
 * stand in both lists because each is rendered by its own `GuideParts`.
 */
interface GuidePart {
  title: string
  text: string
}

const TEAM_GUIDE_DRIVE: readonly GuidePart[] = [
  {
    title: 'How it syncs',
    text: 'The drive’s app keeps the folder in sync on every Mac like any other folder, and Quillmoor shows who is working where. Share the folder with File › Share this Workspace…; “How to invite…” in the sharing chip tells how each drive invites colleagues.',
  },
  {
    title: 'Conflicts',
    text: 'Two people editing one file at once can leave a conflict copy. Quillmoor merges it item by item, or flags what both changed so that you pick.',
  },
  {
    title: 'What stays on this Mac',
    text: 'Real names and the columns kept private (the private store), the History, and recordings that are linked rather than copied in.',
  },
]

/**
 * Exported, unlike the list for drives, so changes to its shape can reach beyond this dialog. The
 * order told under Sync (check, commit, pull, push, after waiting for the agent) is the order of
 * the step texts in `GitSync`; keep the two in agreement.
 */
export const TEAM_GUIDE_GIT: readonly GuidePart[] = [
  {
    title: 'What goes in the repository',
    text: 'The Studies, Notes, codes, Analyses, Insights, reports and the agent’s instructions. On this Mac only: real names and the columns kept private (the private store), the History, recordings unless they go through LFS, and whatever .gitignore keeps out.',
  },
  {
    title: 'Sync',
    text: 'Press Sync in the sharing chip, or ask your agent to run quillmoor sync. It checks what goes out against the private store, commits, pulls your team’s changes and pushes; it waits until your agent’s current request has ended. Nothing reaches your team until you sync, and Quillmoor never pulls by itself. Your agent is told not to commit or push by itself, so that the check always runs.',
  },
  {
    title: 'Conflicts',
    text: 'Quillmoor merges item by item: Notes that two people added to one Session both stay. Where both changed the same item a bar says so, and “Pick what to keep…” shows your version beside your team’s. “Undo the pull” stops the merge instead, and your changes stay yours.',
  },
  {
    title: 'Recordings and LFS',
    text: 'Recordings stay on the Mac that imported them: teammates get the Session, its transcript and Notes, and see that the recording is on that Mac. To send recordings too, turn on Settings › Recordings in git (LFS). Each Mac then needs git-lfs, and your host may charge for LFS storage.',
  },
  {
    title: 'Signing in',
    text: 'Quillmoor uses this Mac’s git and the sign-in it already has: the Keychain, an SSH key or GitHub’s gh. It is tested with GitHub; GitLab, Bitbucket and Azure DevOps should work the same, but are untested. When Sync says that signing in didn’t work, sign in in the terminal and Sync again.',
  },
  {
    title: 'Git keeps what was pushed',
    text: 'Every version that was pushed stays in the repository’s history for everyone with access, also after it is deleted or changed. Real names and private data belong in the private store, never in the Workspace’s files.',
  },
]

export const TeamGuide: Slots['TeamGuide'] = ({ onClose }) => (
  <Dialog label="Working in a Team" wide onClose={onClose}>
    <p>
      A team shares a Workspace through a drive (OneDrive, Google Drive or Dropbox) or through a git
      repository, such as one on GitHub, never both.
    </p>
    <h3 className="qm-guide-heading">In a shared drive</h3>
    <GuideParts parts={TEAM_GUIDE_DRIVE} />
    <h3 className="qm-guide-heading">In a git repository</h3>
    <GuideParts parts={TEAM_GUIDE_GIT} />
    <DialogButtons>
      <Button kind="primary" data-autofocus onClick={onClose}>
        Done
      </Button>
    </DialogButtons>
  </Dialog>
)

/**
 * Takes the list as a prop, so it can show another selection of parts as well. The `div` around
 * each pair is the one wrapper that HTML allows inside a `dl`, and it gives React a single element
 * to key.
 */
export const GuideParts = ({ parts }: { parts: readonly GuidePart[] }) => (
  <dl className="qm-guide">
    {parts.map(({ title, text }) => (
      <div key={title}>
        <dt>{title}</dt>
        <dd className="qm-quiet-text">{text}</dd>
      </div>
    ))}
  </dl>
)
