import { quillmoor } from '../bridge/quillmoor'

/** Leads to the page where a new repository is made. */
export const GitHubNew = () => (
  <button
    type="button"
    className="qm-link"
    onClick={() => quillmoor.app.openLink('github-new').catch(() => {})}
  >
    github.com/new
  </button>
)
