import { useCallback, useEffect, useState } from 'react'
import type { StartChoice } from '../../../app/bridge/channels'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { useStable } from '../../kit/use-stable'
import type { Shell } from '../commands/shell'

/**
 * Carries out what the researcher chose to start with at the end of the
 * first-run set-up, once all that it needs is there. Gives the way to ask for
 * that choice again.
 */
export function useStartChoice(shell: Shell, skillsKnown: boolean): () => void {
  const [choice, setChoice] = useState<StartChoice | null>(null)
  const ask = useCallback(() => {
    quillmoor.app
      .takeStart()
      // It is handed out once: a second answer of null must not drop it.
      .then((next) => next && setChoice(next))
      .catch(() => {})
  }, [])
  useEffect(ask, [ask])

  const start = useStable(async (choice: StartChoice) => {
    if (choice === 'plan') return shell.desk.sayHello()
    try {
      const studies = await quillmoor.run('research', 'listStudies')
      const first = studies.find(({ archived }) => !archived)
      const study = first && studyRef(first)
      if (choice === 'recording') shell.imports.importRecording(study)
      else if (study) shell.runCommand('dataset.import', study)
      else shell.newStudy()
    } catch (problem) {
      shell.notices.failed(problem)
    }
  })

  const can = shell.ready && shell.desk.agents.all !== null && (choice !== 'plan' || skillsKnown)
  useEffect(() => {
    if (!choice || !can) return
    setChoice(null)
    start(choice)
  }, [choice, can, start])
  return ask
}
