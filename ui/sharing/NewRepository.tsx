import { quillmoor } from '../bridge/quillmoor'

/** How a team gets an empty repository, with the way to the page that makes one. */
export const NewRepository = () => (
  <>
    Make an empty private repository on your host, with no README, and paste its address here. On
    GitHub that is{' '}
    <button
      type="button"
      className="qm-link"
      onClick={() => quillmoor.app.openLink('github-new').catch(() => {})}
    >
      github.com/new
    </button>
    ; GitLab, Bitbucket and others work the same.
  </>
)
