/*
 * Draws a warning for each text in the left-words store and turns an editor's clash signal into an
 * onInfo message. Discard also drops the words from kept edits.
 */
import { useEffect } from 'react'
import { Button } from '../Button'
import { Notice } from '../states'
import { discardWords, onQuestion, useLeftWords } from './left-words'

/** Above all views: what was written in an editor that is closed, and isn't saved. */
export function LeftWords({ onInfo }: { onInfo(text: string): void }) {
  const words = useLeftWords()
  // onQuestion returns its unsubscribe, so a new onInfo replaces the old listener.
  useEffect(
    () =>
      onQuestion(() =>
        onInfo('Not saved yet: somebody else changed the same words. Choose there what stays.'),
      ),
    [onInfo],
  )
  // The store holds no text twice, so the text can be the key.
  return words.map((text) => (
    <Notice key={text} tone="warning">
      <span className="qm-selectable">What you wrote couldn't be saved: “{text}”</span>
      <Button small onClick={() => navigator.clipboard.writeText(text)}>
        Copy
      </Button>
      <Button kind="quiet" small onClick={() => discardWords(text)}>
        Discard
      </Button>
    </Notice>
  ))
}
