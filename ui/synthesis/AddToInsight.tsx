/*
 * Offers a menu on a Finding that either makes a new Insight from it or links it to one that
 * exists. Opening the menu reads the Insights afresh, and the search field narrows them by
 * statement. Either choice closes the menu and then does its work, whose failure goes to
 * `onError`. A new Insight is opened in its own view, while a link leaves the reader in place with
 * a brief confirmation.
 */
import { useState } from 'react'
import { clip, searchKey } from '../../core/base/text'
import type { InsightRecord } from '../../core/records/model/insight-records'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { quillmoor } from '../bridge/quillmoor'
import { useBriefNotice } from '../kit/BriefNotice'
import { Button } from '../kit/Button'
import { Popover } from '../kit/Popover'
import { takeFocus } from '../kit/take-focus'
import type { ViewProps } from '../kit/view'

/** How much of a statement the confirmation shows. */
const CONFIRMED_LENGTH = 40

interface AddToInsightProps extends Pick<ViewProps, 'onOpenView' | 'onError'> {
  /** The id of the Finding's heading. */
  describedBy: string
  /** A Finding's id. */
  finding: string
}

/** From a Study's Finding to what the whole company knows. */
export function AddToInsight({ finding, describedBy, onOpenView, onError }: AddToInsightProps) {
  const [open, setOpen] = useState(false)
  // Empty until the read is through and also after it failed. In both cases the menu has no search
  // field and offers only the new Insight.
  const [insights, setInsights] = useState<readonly InsightRecord[]>([])
  const [search, setSearch] = useState('')
  const [notice, say] = useBriefNotice()

  const toggle = () => {
    setOpen(!open)
    // `open` is still the value this draw began with, so true means that the press closes the menu
    // and there is nothing to load.
    if (open) return
    setSearch('')
    // Those of the last time would move under the pointer.
    setInsights([])
    // A failed read ends in an empty list instead of `onError`, since a new Insight can be made
    // without it.
    quillmoor.run('research', 'listInsights').then(setInsights, () => setInsights([]))
  }
  // Takes a function, so the menu is told to close before the work starts. Both kinds of work are
  // async, so whatever they throw arrives at this catch.
  const choose = (work: () => Promise<void>) => {
    setOpen(false)
    work().catch(onError)
  }
  const promote = async () => {
    // If this is rejected, no view is opened.
    const { id, statement } = await quillmoor.run('research', 'promoteFinding', finding)
    onOpenView({ id: 'research.insight', ref: id, title: statement })
  }
  const link = async ({ id, statement }: InsightRecord) => {
    // Awaited first, so that the confirmation appears only for a link that was made.
    await quillmoor.run('research', 'linkFinding', id, finding)
    say(`Added to “${clip(statement, CONFIRMED_LENGTH)}”.`)
  }

  // The search and the statements go through the same `searchKey`, so they are compared in one
  // form.
  const wanted = searchKey(search.trim())
  const found = insights.filter(({ statement }) => searchKey(statement).includes(wanted))
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Add to insight"
      className="qm-menu-captioned qm-add-to-insight"
      trigger={
        <>
          <Button
            kind="quiet"
            small
            title="Link this Finding to a Workspace Insight"
            aria-describedby={describedBy}
            aria-expanded={open}
            onClick={toggle}
          >
            Add to insight…
          </Button>
          {notice}
        </>
      }
    >
      <button type="button" className="qm-menu-item" onClick={() => choose(promote)}>
        <span>
          New insight from this finding
          <small>Starts as Draft</small>
        </span>
      </button>
      {insights.length > 0 && (
        <>
          <input
            ref={takeFocus}
            type="search"
            className="qm-field"
            aria-label="Find an insight"
            placeholder="Find an insight…"
            value={search}
            onChange={({ target }) => setSearch(target.value)}
          />
          {found.map((insight) => {
            // The type is compared as well as the id, because an Insight's evidence can be of
            // other kinds. A match disables the row, so the Finding isn't linked twice from here.
            const cites = insight.evidence.some(
              ({ type, id }) => type === 'study-finding' && id === finding,
            )
            return (
              <button
                key={insight.id}
                type="button"
                className="qm-menu-item"
                disabled={cites}
                onClick={() => choose(() => link(insight))}
              >
                <span>
                  {insight.statement}
                  <small>{cites ? 'Already cites it' : STATUS_LABELS[insight.status]}</small>
                </span>
              </button>
            )
          })}
          {found.length === 0 && <p className="qm-quiet-text">No insight matches.</p>}
        </>
      )}
    </Popover>
  )
}
