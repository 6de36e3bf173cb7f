import { useState } from 'react'
import { ActionPanel } from '../../kit/ActionPanel'
import { Labelled, Select } from '../../kit/fields'
import { takeFocus } from '../../kit/take-focus'

interface MergeChooserProps {
  /** What goes. */
  name: string
  /** What it can become part of. */
  choices: readonly { id: string; name: string }[]
  /** Shown when there is nothing to choose. */
  none: string
  /** What a merge into the chosen one does. */
  effect(target: string): string
  onMerge(into: string): unknown
  onCancel(): void
}

export function MergeChooser({
  name,
  choices,
  none,
  effect,
  onMerge,
  onCancel,
}: MergeChooserProps) {
  const [picked, pick] = useState(choices[0]?.id)
  // What was picked may have gone meanwhile, and what moved into its place wasn't meant.
  const target = choices.find(({ id }) => id === picked)
  return (
    <ActionPanel
      confirm="Merge"
      disabled={!target}
      onConfirm={() => target && onMerge(target.id)}
      onCancel={onCancel}
    >
      {choices.length > 0 ? (
        <>
          <Labelled label={`Merge ${name} into`}>
            <Select
              ref={takeFocus}
              value={target?.id ?? ''}
              onChange={(event) => pick(event.target.value)}
            >
              {!target && <option value="">Choose another</option>}
              {choices.map((choice) => (
                <option key={choice.id} value={choice.id}>
                  {choice.name}
                </option>
              ))}
            </Select>
          </Labelled>
          {target && <p className="qm-quiet-text">{effect(target.name)}</p>}
        </>
      ) : (
        <p>{none}</p>
      )}
    </ActionPanel>
  )
}
