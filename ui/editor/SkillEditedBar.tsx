/*
 * Warns above a built-in skill that its text was edited, and offers to compare it with the app's
 * version or to go back to that. Comparing fetches the app's text and keeps it in state with the
 * editor's, which is what opens the dialog. The bar and the dialog share one reset, and failures
 * of either action go to `onError`.
 */
import { useState } from 'react'
import type { SkillInfo } from '../../core/kernel/model/skills'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { Notice } from '../kit/states'
import { CompareDialog } from './CompareDialog'

const TEXTS = {
  update:
    "You've edited this built-in skill, and Quillmoor has a newer version. Your edit is kept and gets no updates.",
  edited:
    "You've edited this built-in skill. It no longer gets Quillmoor's updates, and the research journey leaves its checks to it.",
}

interface SkillEditedBarProps {
  /** `skills/<name>/SKILL.md`. */
  path: string
  edited: NonNullable<SkillInfo['edited']>
  /** The editor's text now. */
  current(): string
  /** Saves what is typed, as an entry of the History of its own. */
  beforeReset(): Promise<void>
  onReset(): Promise<void>
  onError(problem: unknown): void
}

/** Over a built-in skill that the researcher has edited: the way back to the app's own text. */
export function SkillEditedBar(props: SkillEditedBarProps) {
  const { path, edited, current, onError } = props
  const [compared, setCompared] = useState<{ base: string; mine: string } | null>(null)

  const trying = (work: () => Promise<void>) => () => {
    work().catch(onError)
  }
  const compare = trying(async () => {
    const base = await quillmoor.workspace.builtInSkill(path)
    // Null leaves the dialog shut. `current()` is read after the wait, so the dialog gets what
    // stands in the editor by then.
    if (base !== null) setCompared({ base, mine: current() })
  })
  const reset = trying(async () => {
    setCompared(null)
    // What is typed has to be saved before the file is replaced, or the latest words would have no
    // entry to come back from. The editor reloads last, once the new text is there. If a step
    // rejects, those after it don't run.
    await props.beforeReset()
    await quillmoor.workspace.resetSkill(path)
    await props.onReset()
  })

  return (
    <>
      <Notice tone="warning">
        <span>{TEXTS[edited]}</span>
        <Button small onClick={compare}>
          Compare
        </Button>
        <Button
          small
          title="Replace this file with Quillmoor's version; Undo brings your edit back"
          onClick={reset}
        >
          Use Quillmoor's version
        </Button>
      </Notice>
      {compared && (
        <CompareDialog
          {...compared}
          title="Compare with Quillmoor's version"
          baseKey="Only in Quillmoor's version"
          same="Your text matches Quillmoor's version."
          use="Use Quillmoor's version"
          onUse={reset}
          onClose={() => setCompared(null)}
        />
      )}
    </>
  )
}
