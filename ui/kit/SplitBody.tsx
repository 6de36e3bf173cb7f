import { Activity, type ReactNode, type Ref, useRef, useState } from 'react'
import { IconButton } from './Button'
import { Icon } from './icons/Icon'
import { readPref, writePref } from './preferences'
import { startResize } from './start-resize'
import './split-body.css'
import { walkTabs } from './walk-tabs'

/** Pixels. */
const SIDE = { min: 300, initial: 420, minStage: 360 }
const SIDE_KEY = 'layout.session.side'

const storedWidth = () => Number(readPref(SIDE_KEY)) || SIDE.initial

interface SplitBodyProps {
  stage: ReactNode
  /** For `usePageFocus`, where the stage is what one reads. */
  stageRef?: Ref<HTMLElement>
  /** Goes with it: a place without a name is read out with all that is in it. */
  stageLabel?: string
  side: ReactNode
  folded?: boolean
  onFold?(folded: boolean): void
  sideLabel?: string
}

/** A stage, and a sidebar whose width the researcher drags; it folds into a strip. */
export function SplitBody({
  stage,
  stageRef,
  stageLabel,
  side,
  folded = false,
  onFold,
  sideLabel = 'Notes · Transcript',
}: SplitBodyProps) {
  const body = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(storedWidth)
  const keep = (next: number) => {
    setWidth(next)
    writePref(SIDE_KEY, String(next))
  }
  const limit = (wanted: number) => {
    const room = (body.current?.clientWidth ?? Number.POSITIVE_INFINITY) - SIDE.minStage
    return Math.round(Math.max(SIDE.min, Math.min(wanted, room)))
  }

  return (
    <div ref={body} className="qm-split">
      <section
        ref={stageRef}
        className="qm-split-stage"
        aria-label={stageLabel}
        tabIndex={stageRef ? -1 : undefined}
      >
        {stage}
      </section>
      {folded ? (
        <button
          type="button"
          className="qm-split-folded"
          aria-label={`Show ${sideLabel}`}
          title={`Show ${sideLabel}`}
          onClick={() => onFold?.(false)}
        >
          <Icon name="chevron-left" size={14} />
          <span>{sideLabel}</span>
        </button>
      ) : (
        // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged or focused
        <div
          role="separator"
          aria-orientation="vertical"
          aria-label="Resize the sidebar"
          aria-valuenow={width}
          tabIndex={0}
          className="qm-split-border"
          title="Drag to resize; double-click to reset"
          onPointerDown={(event) => {
            let last = width
            startResize(
              event,
              'x',
              (moved) => {
                last = limit(width - moved)
                setWidth(last)
              },
              () => {
                if (last !== width) keep(last)
              },
            )
          }}
          onDoubleClick={() => keep(SIDE.initial)}
          onKeyDown={(event) => {
            const way = { ArrowLeft: 16, ArrowRight: -16 }[event.key]
            if (way === undefined) return
            event.preventDefault()
            keep(limit(width + way))
          }}
        />
      )}
      {/* Folded, it stays as it is: what was half written there, and where it was scrolled to. */}
      <Activity mode={folded ? 'hidden' : 'visible'}>
        <aside className="qm-split-side" style={{ width }}>
          {side}
        </aside>
      </Activity>
    </div>
  )
}

export const FoldButton = ({ onFold }: { onFold(): void }) => (
  <IconButton
    icon="chevron-right"
    size={14}
    label="Hide the sidebar"
    title="Hide the sidebar: the recording or transcript takes the full width"
    onClick={onFold}
  />
)

interface SideTab<Id extends string> {
  id: Id
  label: string
  /** A count or a progress beside the label. */
  detail?: ReactNode
}

/** The tabs over a sidebar; what else stands in their row comes after them. */
export const SideTabs = <Id extends string>({
  tabs,
  value,
  onChange,
  children,
}: {
  tabs: readonly SideTab<Id>[]
  value: Id
  onChange?(id: Id): void
  children?: ReactNode
}) => (
  <div className="qm-side-tabs">
    <div role="tablist" onKeyDown={walkTabs}>
      {tabs.map(({ id, label, detail }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === value}
          tabIndex={id === value ? 0 : -1}
          onClick={() => onChange?.(id)}
        >
          {label}
          {detail && <small>{detail}</small>}
        </button>
      ))}
    </div>
    {children}
  </div>
)
