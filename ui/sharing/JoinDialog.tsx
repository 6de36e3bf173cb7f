import { sharedWhere } from '../../core/sharing/model/sharing'
import { Dialog } from '../kit/Dialog'
import { MeForm } from '../shell/settings/MeForm'
import type { Slots } from '../shell/slots'
import { CliCheck } from './machine/CliCheck'

/** Asks for the name that teammates will see, on the first visit to what they share. */
export const JoinDialog: Slots['JoinDialog'] = ({ workspace: { name, shared }, onClose }) => (
  <Dialog
    label="Joining a shared Workspace"
    heading={`Joining ${name}`}
    wide
    keep
    onClose={onClose}
  >
    <p>
      This Workspace is shared{shared && ` ${sharedWhere(shared)}`}. What you make here carries your
      name, and your teammates see it with your e-mail address{' '}
      {shared?.via === 'git' ? 'on what you send them' : 'where you are working'}. Both are kept on
      this Mac.
    </p>
    <MeForm submit="Continue" focused onSaved={onClose} />
    <CliCheck />
  </Dialog>
)
