import { useState } from 'react'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import { useSyncView } from '../../shell/state/use-sync-view'
import { GitQuestionDialog, whyGitWaits } from './GitQuestionDialog'

/** Over the view, until the researcher has decided what a folder may have git do. */
export function GitQuestionBar() {
  const question = useSyncView(true)?.question
  const [open, setOpen] = useState(false)
  if (!question) return null
  return (
    <Notice tone="warning">
      <span>{whyGitWaits(question)}</span>
      <Button small onClick={() => setOpen(true)}>
        Look and decide…
      </Button>
      {open && <GitQuestionDialog question={question} onClose={() => setOpen(false)} />}
    </Notice>
  )
}
