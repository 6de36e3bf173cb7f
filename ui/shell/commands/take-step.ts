/*
 * Turns a step of the journey into action. A step of kind agent goes to the desk as a skill with
 * its context; one by hand is looked up by its key in a table that is typed to cover every key.
 * Arguments are passed on as they are where the receiver takes none too, and checked here where an
 * action needs one.
 */
import type { HandKey, HandStep, JourneyStep } from '../../../core/records/model/next-step'
import { quillmoor } from '../../bridge/quillmoor'
import type { Shell } from './shell'

/**
 * Without an argument nothing opens; without a name the ref serves as title.
 */
const openSession = ({ tabs }: Shell, { arg, name }: HandStep) => {
  if (arg) tabs.openView({ id: 'research.session', ref: arg, title: name ?? arg })
}

/** What the researcher's steps do in the app. */
const byHand: Record<HandKey, (shell: Shell, step: HandStep) => void> = {
  'new-study': ({ newStudy }) => newStudy(),
  'import-recording': ({ imports }, { arg }) => imports.importRecording(arg),
  'add-source': ({ imports }, { arg }) => imports.addSource(arg),
  'import-dataset': ({ runCommand }, { arg }) => runCommand('dataset.import', arg),
  'open-session': openSession,
  'sort-arrival': ({ imports }, { arg }) => {
    if (arg) imports.sortArrival(arg)
  },
  // The session opens first and the transcription isn't awaited, so the researcher sees it while
  // the work goes on. A failure shows up as a notice.
  transcribe: (shell, step) => {
    openSession(shell, step)
    if (!step.arg) return
    quillmoor.run('research', 'transcribeSession', step.arg).catch(shell.notices.failed)
  },
}

/** Takes a step of the research journey: the agent's is typed into its input. */
export function takeStep(shell: Shell, step: JourneyStep): void {
  if (step.kind === 'agent') shell.desk.runSkill(step.skill, step.context)
  else byHand[step.hand](shell, step)
}
