/*
 * Draws a piece of cited evidence as a chip in one of three states: still loading, unavailable
 * with its reason, or available. An available chip opens its source when pressed and shows a
 * preview once the pointer or the focus has rested on it. One timer and one `shown` flag serve
 * both pointer and focus, so either one leaving closes the preview.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { clock } from '../../../core/base/time'
import type { EvidenceRef } from '../../../core/kernel/model/evidence'
import type {
  ResearchEvidence,
  ResearchResolution,
} from '../../../core/records/model/evidence-records'
import { Chip } from '../../kit/Chip'
import { Icon } from '../../kit/icons/Icon'
import { placedView, type ViewProps } from '../../kit/view'
import './evidence-chip.css'
import { type EvidenceWords, evidenceWords } from './evidence-words'

interface EvidenceChipProps extends Pick<ViewProps, 'onOpenView'> {
  reference: EvidenceRef
  /** From `useEvidence`; absent while it loads. */
  resolved: ResearchResolution | undefined
  /** The small one stands inside texts. */
  size?: 'sm' | 'md'
}

/** Cited evidence: what it is, its words on a look, its source on a press. */
export function EvidenceChip({ reference, resolved, size = 'md', onOpenView }: EvidenceChipProps) {
  const small = size === 'sm' ? 'qm-chip-small' : ''
  // No resolution yet means loading, so the bare id stands in and the chip is marked busy.
  if (!resolved) {
    return (
      <Chip look="missing" className={small} aria-busy title={reference.id}>
        {reference.id}
      </Chip>
    )
  }
  if (resolved.status === 'unavailable') {
    const { reason } = resolved
    return (
      <Chip look="missing" icon="lock" className={small} title={`${reference.id}: ${reason}`}>
        {reason}
      </Chip>
    )
  }
  return <Available evidence={resolved} className={small} onOpenView={onOpenView} />
}

/** How long the pointer rests on a chip before it shows more. */
const REST_MS = 250

function Available({
  evidence,
  className,
  onOpenView,
}: Pick<EvidenceChipProps, 'onOpenView'> & { evidence: ResearchEvidence; className: string }) {
  const [shown, setShown] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  // A chip can go away while its timer runs; without this, the timer would still fire afterwards.
  useEffect(() => () => clearTimeout(timer.current), [])
  const rest = () => {
    // Pointer and focus can both arrive for one chip. Dropping the earlier timer keeps a single
    // one pending, which `leave` can then cancel.
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setShown(true), REST_MS)
  }
  const leave = () => {
    clearTimeout(timer.current)
    setShown(false)
  }

  const { open } = evidence
  const words = evidenceWords(evidence)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button in it is what acts
    <span
      className="qm-popover-anchor qm-evidence"
      onPointerEnter={rest}
      onPointerLeave={leave}
      onFocus={rest}
      onBlur={leave}
    >
      <Chip
        look="evidence"
        {...(words.icon && { icon: words.icon })}
        className={className}
        aria-label={words.name}
        disabled={!open}
        onClick={() => {
          // Stops the wait that hovering or focusing began, so that no preview opens over the view
          // that the press leads to.
          leave()
          if (open) onOpenView(placedView(open))
        }}
      >
        {words.icon === null && <i>◆</i>}
        {[words.label, ...words.tail].join(' ')}
      </Chip>
      {shown && <Preview evidence={evidence} words={words} />}
    </span>
  )
}

function Preview({ evidence, words }: { evidence: ResearchEvidence; words: EvidenceWords }) {
  // With a quote, `text` moves below it as a further line; without one, it is the bold heading. An
  // origin equal to the label is left out, so that it isn't printed twice.
  const { time, quote, text, detail, label, origin, playable, open } = evidence
  const { range, hint } = words
  const box = useRef<HTMLSpanElement>(null)
  // A manual popover stays hidden until it is asked to show. The layout effect does so before the
  // browser paints, and unmounting is what closes it.
  useLayoutEffect(() => box.current?.showPopover(), [])
  return (
    <span ref={box} popover="manual" role="tooltip" className="qm-popover qm-evidence-preview">
      {playable && (
        <span className="qm-evidence-still">
          <Icon name="play" size={16} />
          {time && <small>{clock(time.end - time.start)}</small>}
        </span>
      )}
      <span>
        {quote ? <q>{quote}</q> : <strong>{text}</strong>}
        {detail && <span>{detail}</span>}
        {quote && text && <span>{text}</span>}
        <small>{[label, origin === label ? '' : origin, range].filter(Boolean).join(' · ')}</small>
        {open && hint && <small>{hint}</small>}
      </span>
    </span>
  )
}
