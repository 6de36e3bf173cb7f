import { type ReactNode, useId } from 'react'
import './clash-sides.css'
import { Radio } from './fields'

type Side = 'ours' | 'theirs'

/** Two versions of the same words side by side, to pick one; the children are other ways out. */
export function ClashSides({
  label,
  name,
  sides,
  prose,
  labels,
  pick,
  onPick,
  children,
}: {
  label: string
  /** Of the group of choices: no other on the page has it. */
  name: string
  sides: Record<Side, string>
  /** Sentences, as opposed to what a file holds. */
  prose: boolean
  labels: Record<Side, ReactNode>
  pick: string | undefined
  onPick(side: Side): void
  children?: ReactNode
}) {
  const texts = useId()
  return (
    <fieldset className="qm-clash" aria-label={label}>
      <p className="qm-quiet-text">{label}</p>
      {(['ours', 'theirs'] as const).map((side) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: a larger target for the choice in it
        // biome-ignore lint/a11y/useKeyWithClickEvents: the choice itself takes the keys
        <div
          key={side}
          className="qm-clash-side"
          data-picked={pick === side}
          onClick={() => onPick(side)}
        >
          <Radio
            name={name}
            checked={pick === side}
            aria-describedby={`${texts}${side}`}
            onChange={() => onPick(side)}
          >
            {labels[side]}
          </Radio>
          <pre id={`${texts}${side}`} className={`qm-selectable${prose ? ' qm-clash-prose' : ''}`}>
            {sides[side] || '(deleted)'}
          </pre>
        </div>
      ))}
      {children}
    </fieldset>
  )
}
