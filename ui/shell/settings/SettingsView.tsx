import { type ReactNode, useState } from 'react'
import { Checkbox } from '../../kit/fields'
import { readPref, writePref } from '../../kit/preferences'
import { ViewPage, ViewSection } from '../../kit/ViewPage'
import type { ViewProps } from '../../kit/view'
import { AUTO_START_PREF } from '../agents/automatic-start'
import type { Slots } from '../slots'
import { LfsSection } from './LfsSection'
import { MeForm } from './MeForm'
import './settings.css'
import { UpdatesSection } from './UpdatesSection'

/** The choices that hold for the whole app. `RSetup` comes from the analyses' area. */
export const settingsView =
  ({ RSetup }: Pick<Slots, 'RSetup'>) =>
  ({ visible }: ViewProps): ReactNode => (
    <ViewPage visible={visible} caption="Quillmoor" title="Settings" className="qm-settings">
      <ViewSection label="Your name" id="settings-you">
        <p>
          What you make in Quillmoor carries this name as its author, and teammates in a shared
          Workspace see it where you are working. It is kept on this Mac.
        </p>
        <MeForm submit="Save" />
      </ViewSection>
      <AgentSection />
      <ViewSection label="R for Quantitative Analyses" id="settings-r">
        <p>
          Quantitative Analyses run with the R installed on this computer. Quillmoor never installs
          anything without asking.
        </p>
        <RSetup />
      </ViewSection>
      <LfsSection visible={visible} />
      <UpdatesSection />
    </ViewPage>
  )

function AgentSection() {
  const [on, setOn] = useState(() => readPref(AUTO_START_PREF) !== 'off')
  return (
    <ViewSection label="Agent" id="settings-agent">
      <Checkbox
        checked={on}
        onChange={(event) => {
          setOn(event.target.checked)
          writePref(AUTO_START_PREF, event.target.checked ? null : 'off')
        }}
      >
        Start the agent when a Workspace opens
      </Checkbox>
      <p>
        Your agent starts in the first terminal tab, in the Workspace's folder, and waits for you.
        Turned off, the terminal opens a shell and Start agent starts it. Switch agent is in the
        terminal's header.
      </p>
    </ViewSection>
  )
}
