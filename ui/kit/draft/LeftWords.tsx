import { useEffect } from 'react'
import { Button } from '../Button'
import { Notice } from '../states'
import { useLatest } from '../use-latest'
import { forgetWords, onQuestionLeft, useLeftWords } from './left-words'

/** Above all views: what was written in an editor that is closed, and isn't saved. */
export function LeftWords({ onError }: { onError(problem: unknown): void }) {
  const words = useLeftWords()
  const latest = useLatest(onError)
  useEffect(
    () =>
      onQuestionLeft(() =>
        latest.current(
          "What you wrote last isn't saved yet: somebody else changed the same words. Open it again to choose.",
        ),
      ),
    [latest],
  )
  return words.map((text) => (
    <Notice key={text} tone="warning">
      <span className="qm-selectable">What you wrote couldn't be saved: “{text}”</span>
      <Button small onClick={() => navigator.clipboard.writeText(text)}>
        Copy
      </Button>
      <Button kind="quiet" small onClick={() => forgetWords(text)}>
        Discard
      </Button>
    </Notice>
  ))
}
