/*
 * Renders the general tags as toggle chips grouped by dimension. It holds no state: a chip is
 * pressed when its id is in the tags passed in, and a click only reports that id to the parent.
 */
import type { Dimension } from '../../../core/records/model/records'
import { Chip } from '../../kit/Chip'
import { quickGeneral } from './note-keys'
import { generalTip } from './TagChip'

/** The general tags to choose from, a line for each dimension. */
export function GeneralTagRow({
  dimensions,
  tags,
  onToggle,
}: {
  dimensions: readonly Dimension[]
  tags: readonly string[]
  onToggle(id: string): void
}) {
  const keys = quickGeneral(dimensions)
  return (
    <fieldset className="qm-general-tags" aria-label="General tags">
      {dimensions.map(({ id, name, values }) => (
        <fieldset key={id} aria-label={name}>
          <span className="qm-quiet-text">{name}</span>
          {values.map((value) => {
            const on = tags.includes(value.id)
            // Position counted from 1 among the tags that have a shortcut: the third gives 3 and
            // the tip "(Shift+3)". One not found gives -1 + 1 = 0, and its tip names no key. The
            // lookup compares objects, not ids.
            const key = keys.indexOf(value) + 1
            const tip = generalTip(
              { ...value, name: key > 0 ? `${value.name} (Shift+${key})` : value.name },
              name,
            )
            return (
              <Chip
                key={value.id}
                look="tag"
                colour={value.colour}
                aria-pressed={on}
                title={`${on ? 'Remove' : 'Add'} ${tip}`}
                onClick={() => onToggle(value.id)}
              >
                {value.name}
              </Chip>
            )
          })}
        </fieldset>
      ))}
    </fieldset>
  )
}
