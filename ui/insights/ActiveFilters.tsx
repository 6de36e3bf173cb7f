/*
 * Shows one removable chip for each filter value in force, plus a button that clears them all.
 * Four kinds of filter are flattened into one list of pills, each carrying its own `remove`, so
 * the rendering below needs to know nothing about the kinds. No state is kept here: changes go out
 * through `onChange` and come back as new `filters`.
 */
import type { Colour } from '../../core/records/model/code-colours'
import { STATUS_LABELS } from '../../core/records/model/insight-status'
import { Button } from '../kit/Button'
import { Chip } from '../kit/Chip'
import { toggled } from '../kit/toggled'
import { isUnfiltered, NO_BOARD_FILTERS, toggledAttribute } from './board-spec'
import type { FiltersProps } from './FilterMenu'

/** The filters in force, each with its way out. */
export function ActiveFilters({ options, filters, onChange }: FiltersProps) {
  if (isUnfiltered(filters)) return null
  const { tags, studies, statuses, attributes } = filters
  // Tags are stored by id alone; name and colour are looked up across the values of all
  // dimensions.
  const values = options.dimensions.flatMap((dimension) => dimension.values)
  const pills: { key: string; label: string; colour?: Colour; remove(): void }[] = [
    ...statuses.map((status) => ({
      key: status,
      label: STATUS_LABELS[status],
      // The status is in the list already, so toggling takes it out. Only the list that changes is
      // handed over.
      remove: () => onChange({ statuses: toggled(statuses, status) }),
    })),
    ...tags.map((tag) => ({
      key: tag,
      label: values.find(({ id }) => id === tag)?.name ?? tag,
      colour: values.find(({ id }) => id === tag)?.colour,
      // A tag that the options don't list is labelled with its id and has no colour, but can still
      // be removed.
      remove: () => onChange({ tags: toggled(tags, tag) }),
    })),
    ...studies.map((study) => ({
      key: study,
      label: options.studies.find(({ folder }) => folder === study)?.name ?? study,
      remove: () => onChange({ studies: toggled(studies, study) }),
    })),
    ...Object.entries(attributes).flatMap(([name, wanted]) =>
      wanted.map((value) => ({
        key: `${name}: ${value}`,
        label: `${name}: ${value}`,
        // Label and key hold the attribute's name too, so "Team: A" and "Role: A" stay two
        // separate pills.
        remove: () => onChange({ attributes: toggledAttribute(attributes, name, value) }),
      })),
    ),
  ]
  return (
    <fieldset className="qm-active-filters" aria-label="Filters in use">
      {pills.map(({ key, label, colour, remove }) => (
        <Chip key={key} look="code" colour={colour} removeLabel="Remove filter" onRemove={remove}>
          {label}
        </Chip>
      ))}
      <Button kind="quiet" small onClick={() => onChange(NO_BOARD_FILTERS)}>
        Clear
      </Button>
    </fieldset>
  )
}
