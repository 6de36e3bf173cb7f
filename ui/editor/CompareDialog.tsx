import { useLayoutEffect, useMemo, useRef } from 'react'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import './compare.css'
import { type DiffLine, lineDiff } from './line-diff'

interface CompareDialogProps {
  title: string
  /** The other version. */
  base: string
  /** The researcher's own text. */
  mine: string
  /** Says what the lines are that only the other version has. */
  baseKey: string
  /** Shown when nothing differs. */
  same: string
  /** The button that takes the other version. */
  use: string
  onUse(): void
  onClose(): void
}

const SIGNS: Record<DiffLine['kind'], string> = { same: ' ', removed: '−', added: '+' }

/** Two versions of a file, line by line in one column. */
export function CompareDialog(props: CompareDialogProps) {
  const { title, base, mine, baseKey, same, use, onUse, onClose } = props
  const lines = useMemo(() => lineDiff(base, mine), [base, mine])
  const differs = lines.some(({ kind }) => kind !== 'same')
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    // In a long text the first difference can be far down.
    const first = box.current?.querySelector('.qm-diff-removed, .qm-diff-added')
    first?.scrollIntoView({ block: 'center', behavior: 'instant' })
  }, [])
  return (
    <Dialog label={title} wide onClose={onClose}>
      <p className="qm-compare-key">
        <span className="qm-diff-removed">{baseKey}</span>
        <span className="qm-diff-added">Only in yours</span>
      </p>
      <div ref={box} className="qm-compare qm-selectable" tabIndex={-1} data-autofocus>
        {differs
          ? lines.map(({ kind, text }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one fixed comparison
              <div key={at} className={`qm-diff-${kind}`}>
                <i>{SIGNS[kind]}</i>
                {text || ' '}
              </div>
            ))
          : same}
      </div>
      <DialogButtons>
        <Button onClick={onClose}>Close</Button>
        <Button kind="primary" onClick={onUse}>
          {use}
        </Button>
      </DialogButtons>
    </Dialog>
  )
}
