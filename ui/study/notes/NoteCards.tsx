import { memo, useRef } from 'react'
import type { Dimension, Note } from '../../../core/records/model/records'
import { Icon, isIconName } from '../../kit/icons/Icon'
import type { ViewProps } from '../../kit/view'
import { useNear } from '../../research/kit/use-near'
import { NoteSummary } from '../../research/notes/NoteSummary'
import type { CodesById } from '../../research/notes/tags'
import type { NoteGroup } from './note-groups'

interface CardsProps {
  group: NoteGroup
  codes: CodesById
  dimensions: readonly Dimension[]
  onOpen(group: NoteGroup, note: Note): void
}

/** Cards come into the page in blocks, once they are near. Whole rows, with up to six in each. */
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
        {detail && <span className="qm-quiet-text qm-cut">{detail}</span>}
        <span className="qm-quiet-text">{notes.length}</span>
      </header>
      {Array.from({ length: Math.ceil(notes.length / BLOCK) }, (_, block) => (
        <Block
          // biome-ignore lint/suspicious/noArrayIndexKey: a block is its place
          key={block}
          {...cards}
          notes={notes.slice(block * BLOCK, (block + 1) * BLOCK)}
          needed={first && block === 0}
        />
      ))}
    </section>
  )
})

function Block({
  notes,
  needed,
  ...cards
}: CardsProps & { notes: readonly Note[]; needed: boolean }) {
  const element = useRef<HTMLDivElement>(null)
  const near = useNear(element)
  const shown = near || needed
  return (
    <div
      ref={element}
      className="qm-note-grid"
      style={shown ? undefined : { height: guessHeight(notes.length) }}
    >
      {shown && notes.map((note) => <Card key={note.id} note={note} {...cards} />)}
    </div>
  )
}

/** Pixels, roughly: three in a row. */
const guessHeight = (cards: number): number => Math.ceil(cards / 3) * 140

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
