/*
 * Draws a button that opens a menu of checkboxes for narrowing the board: statuses, the tags of
 * each dimension, studies when there are some, and session attributes. It holds nothing but
 * whether it is open. The ticks are read from the filters passed in, and a click hands the caller
 * a patch with the new selection, so a tick changes only once the caller passes new filters back.
 */
import { type ReactNode, useState } from 'react'
import type { BoardFilters, InsightBoard } from '../../core/records/model/insight-records'
import { STATUS_LABELS, STATUSES } from '../../core/records/model/insight-status'
import { Button } from '../kit/Button'
import { Checkbox } from '../kit/fields'
import { Icon } from '../kit/icons/Icon'
import { Popover } from '../kit/Popover'
import { toggled } from '../kit/toggled'
import { useAsOpened } from '../kit/use-as-opened'
import { GeneralChip } from '../research/notes/TagChip'
import { toggledAttribute, wantedValues } from './board-spec'

export interface FiltersProps {
  options: InsightBoard['options']
  filters: BoardFilters
  /**
   * The patch names one field and holds its whole new value, not the item that was clicked. The
   * receiver has to merge it over the other filters.
   */
  onChange(patch: Partial<BoardFilters>): void
}

/** What the board can be narrowed to. */
export function FilterMenu({ options: now, filters, onChange }: FiltersProps) {
  const [open, setOpen] = useState(false)
  // The hook gets the key 'menu' while the menu is open and null while it is closed.
  const options = useAsOpened(now, open ? 'menu' : null)
  const { tags, studies, statuses, attributes } = filters
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Filters"
      className="qm-filter-menu"
      trigger={
        <Button aria-expanded={open} onClick={() => setOpen(!open)}>
          <Icon name="filter" size={14} /> Filter <Icon name="chevron-down" size={12} />
        </Button>
      }
    >
      <div className="qm-filter-groups">
        <Choices
          heading="Status"
          choices={STATUSES.map((status) => ({
            value: status,
            label: STATUS_LABELS[status],
            on: statuses.includes(status),
            toggle: () => onChange({ statuses: toggled(statuses, status) }),
          }))}
        />
        {options.dimensions.map(({ id, name, values }) => (
          <Choices
            key={id}
            heading={name}
            choices={values.map((code) => ({
              value: code.id,
              label: <GeneralChip code={code} dimension={name} />,
              on: tags.includes(code.id),
              toggle: () => onChange({ tags: toggled(tags, code.id) }),
            }))}
          />
        ))}
        {options.studies.length > 0 && (
          <Choices
            heading="Study"
            choices={options.studies.map(({ folder, name }) => ({
              value: folder,
              label: name,
              on: studies.includes(folder),
              toggle: () => onChange({ studies: toggled(studies, folder) }),
            }))}
          />
        )}
        {options.attributes.map(({ name, values }) => (
          <Choices
            key={name}
            heading={`Session ${name}`}
            choices={values.map((value) => ({
              value,
              label: value,
              on: wantedValues(attributes, name).includes(value),
              // Attributes are chosen per name, so the new value is built from the whole
              // attributes filter. The same value under another name is a separate choice.
              toggle: () => onChange({ attributes: toggledAttribute(attributes, name, value) }),
            }))}
          />
        ))}
      </div>
    </Popover>
  )
}

const Choices = ({
  heading,
  choices,
}: {
  heading: string
  /**
   * The value is the React key and must be unique within its group; the label can't serve, as it
   * may be an element such as a chip.
   */
  choices: readonly { value: string; label: ReactNode; on: boolean; toggle(): void }[]
}) => (
  <fieldset>
    <legend>{heading}</legend>
    {choices.map(({ value, label, on, toggle }) => (
      <Checkbox key={value} checked={on} onChange={toggle}>
        {label}
      </Checkbox>
    ))}
  </fieldset>
)
