/*
 * Draws one group of Notes as a headed section of cards. The Notes are cut into blocks, and each
 * `NearBlock` gets a function that makes its cards instead of the cards themselves, along with a
 * guessed height. Both the section and its cards are memoized, so a change of filter needs to
 * redraw only what it touches, provided the caller keeps unchanged props identical.
 */
import { memo } from 'react'
import { figure } from '../../../core/base/text'
import type { Dimension, Note } from '../../../core/records/model/records'
import { Icon, isIconName } from '../../kit/icons/Icon'
import type { ViewProps } from '../../kit/view'
import { inBlocks, NearBlock } from '../../research/kit/NearBlock'
import { NoteSummary } from '../../research/notes/NoteSummary'
import type { CodesById } from '../../research/notes/tags'
import type { NoteGroup } from './note-groups'

/**
 * What the section and each card both need; the section passes it on whole as `cards`.
 */
interface CardsProps {
  group: NoteGroup
  codes: CodesById
  dimensions: readonly Dimension[]
  onOpen(group: NoteGroup, note: Note): void
}

/** Whole rows, with up to six cards in each. */
const BLOCK = 60

/** A group's Notes under its name. */
export const NoteCards = memo(function NoteCards({
  first,
  onOpenView,
  ...cards
}: CardsProps &
  Pick<ViewProps, 'onOpenView'> & {
    /** It may stand on the first screen: nobody should see its cards appear. */
    first: boolean
  }) {
  // `notes` is what the filters left, so the figure in the header counts those. A full block of 60
  // cards is guessed at 20 rows, or 2800 pixels, and one of 7 cards at 3 rows, or 420.
  const { name, icon, detail, view, notes } = cards.group
  return (
    <section aria-label={name}>
      <header>
        <h2>
          <button type="button" onClick={() => onOpenView(view)}>
            <Icon name={isIconName(icon) ? icon : 'file'} size={14} />
            {name}
          </button>
        </h2>
        {detail && (
          <span className="qm-quiet-text qm-cut" title={detail}>
            {detail}
          </span>
        )}
        <span className="qm-quiet-text">{figure(notes.length)}</span>
      </header>
      {inBlocks(notes, BLOCK).map((block, at) => (
        <NearBlock
          // biome-ignore lint/suspicious/noArrayIndexKey: a block is its place
          key={at}
          className="qm-note-grid"
          needed={first && at === 0}
          height={guessHeight(block.length)}
        >
          {() => block.map((note) => <Card key={note.id} note={note} {...cards} />)}
        </NearBlock>
      ))}
    </section>
  )
})

/** Pixels, roughly: three in a row. */
const guessHeight = (cards: number): number => Math.ceil(cards / 3) * 140

/**
 * `onOpen` isn't compared below, so a card may keep an earlier one, along with an earlier `group`.
 * `StudyNotes` gets along with that: its handler takes only `view` from the group, and the view is
 * compared. A new prop that changes what a card shows must join the comparison, or cards go stale.
 */
const Card = memo(
  function Card({ note, group, codes, dimensions, onOpen }: CardsProps & { note: Note }) {
    return (
      <button
        type="button"
        className="qm-note-card"
        title={group.opens}
        onClick={() => onOpen(group, note)}
      >
        <NoteSummary
          note={note}
          codes={codes}
          dimensions={dimensions}
          timed={group.timed}
          unplaced={group.unplaced.includes(note.id)}
          variables={group.variables}
        />
      </button>
    )
  },
  // Each filtering makes the group anew; only its Notes differ.
  (a, b) =>
    a.note === b.note &&
    a.codes === b.codes &&
    a.dimensions === b.dimensions &&
    a.group.view === b.group.view &&
    a.group.unplaced === b.group.unplaced,
)
