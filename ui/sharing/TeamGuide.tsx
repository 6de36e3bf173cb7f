import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import type { Slots } from '../shell/slots'
import {
  type GuidePart,
  TEAM_GUIDE,
  TEAM_GUIDE_DRIVE,
  TEAM_GUIDE_GIT,
  TEAM_GUIDE_LEAD,
} from './team-guide'
import './sharing.css'

export const TeamGuide: Slots['TeamGuide'] = ({ onClose }) => (
  <Dialog label={TEAM_GUIDE} wide onClose={onClose}>
    <p>{TEAM_GUIDE_LEAD}</p>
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
