/*
 * Offers the other Insights in a menu, asks for confirmation of the one picked, and passes its id
 * to the caller, who does the merging. The list is read anew at each opening, and the Insight that
 * the menu belongs to is left out. One popover shows both steps: the list while nothing is picked,
 * the question once something is.
 */
import { useState } from 'react'
import type { InsightRecord } from '../../core/records/model/insight-records'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { Icon } from '../kit/icons/Icon'
import { Popover } from '../kit/Popover'
import { takeFocus } from '../kit/take-focus'

/** Takes a duplicate Insight into this one. */
export function MergeMenu({ insight, onMerge }: { insight: string; onMerge(id: string): void }) {
  const [open, setOpen] = useState(false)
  /** Null until they are read: those of the last time would move under the pointer. */
  const [others, setOthers] = useState<readonly InsightRecord[] | null>(null)
  // Null shows the list, an Insight shows the question about it. Back only clears this, so the
  // list returns without another read.
  const [picked, pick] = useState<InsightRecord | null>(null)
  // The pick is cleared too, or the next opening would start at the old question instead of the
  // list.
  const close = () => {
    setOpen(false)
    pick(null)
  }
  const toggle = () => {
    if (open) return close()
    setOpen(true)
    setOthers(null)
    // Both outcomes replace the null, a failed read with an empty list.
    quillmoor.run('research', 'listInsights').then(
      (all) => setOthers(all.filter(({ id }) => id !== insight)),
      () => setOthers([]),
    )
  }
  return (
    <Popover
      open={open}
      onClose={close}
      label="Merge"
      className="qm-menu-captioned qm-merge-menu"
      trigger={
        <Button
          small
          title="Merge a duplicate Insight into this one"
          aria-expanded={open}
          onClick={toggle}
        >
          Merge… <Icon name="chevron-down" size={12} />
        </Button>
      }
    >
      {picked ? (
        <>
          <p>
            {`Merge “${picked.statement}” into this Insight? Its evidence, tags and narrative move here, and it is deleted.`}
          </p>
          <footer>
            <Button kind="quiet" onClick={() => pick(null)}>
              Back
            </Button>
            <Button
              ref={takeFocus}
              kind="primary"
              onClick={() => {
                // Closing clears the pick only for the next render. This handler still holds the
                // Insight it was drawn with, so its id is there for the line below.
                close()
                onMerge(picked.id)
              }}
            >
              Merge
            </Button>
          </footer>
        </>
      ) : (
        others?.map((other) => (
          <button key={other.id} type="button" className="qm-menu-item" onClick={() => pick(other)}>
            <span>
              {other.statement}
              <small>{STATUS_LABELS[other.status]}</small>
            </span>
          </button>
        ))
      )}
      {!picked && others?.length === 0 && (
        <p className="qm-quiet-text">No other Insights to merge.</p>
      )}
    </Popover>
  )
}
