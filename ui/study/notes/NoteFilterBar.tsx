/*
 * Draws the search field and five selects over a `NoteFilters` value that the caller owns. Nothing
 * is kept here: each change sends a complete new set of filters through `onChange`, and the
 * controls follow once it comes back as `filters`.
 */
import { Button } from '../../kit/Button'
import { Select } from '../../kit/fields'
import { Icon } from '../../kit/icons/Icon'
import { isFiltered, NO_NOTE_FILTERS, type NoteFilters, type Option } from './note-filters'

interface NoteFilterBarProps {
  filters: NoteFilters
  /**
   * Keyed by every filter but the search, so a filter added to `NoteFilters` has to get options as
   * well.
   */
  options: Record<Exclude<keyof NoteFilters, 'search'>, readonly Option[]>
  onChange(filters: NoteFilters): void
}

export function NoteFilterBar({ filters, options, onChange }: NoteFilterBarProps) {
  // Copies the other filters and replaces one, which is how filters add up rather than supplant
  // each other.
  const pick = (key: Exclude<keyof NoteFilters, 'search'>, label: string, any?: string) => (
    <FilterSelect
      label={label}
      any={any}
      value={filters[key]}
      options={options[key]}
      onChange={(value) => onChange({ ...filters, [key]: value })}
    />
  )
  return (
    <fieldset className="qm-filters" aria-label="Filters">
      <Icon name="filter" />
      <input
        className="qm-field"
        type="search"
        aria-label="Search notes and quotes"
        placeholder="Search notes and quotes"
        value={filters.search}
        onChange={({ target }) => onChange({ ...filters, search: target.value })}
      />
      {pick('code', 'Code')}
      {pick('owner', 'Session, Document or Dataset', 'Any source')}
      {pick('kind', 'Kind')}
      {pick('author', 'Author')}
      {pick('cited', 'Citation', 'Cited or not')}
      {isFiltered(filters) && (
        <Button kind="quiet" onClick={() => onChange(NO_NOTE_FILTERS)}>
          Clear filters
        </Button>
      )}
    </fieldset>
  )
}

/** A filter stands out while it holds something back. */
const FilterSelect = ({
  label,
  any = `Any ${label.toLowerCase()}`,
  value,
  options,
  onChange,
}: {
  label: string
  /**
   * Text of the choice that lifts the filter. Left out, it is made from the label: “Code” gives
   * “Any code”.
   */
  any?: string
  /**
   * Empty when nothing is chosen, which selects the first option below.
   */
  value: string
  /**
   * With no options the select is disabled, unless a value is still set: then it must stay usable,
   * or that value couldn't be cleared here.
   */
  options: readonly Option[]
  onChange(value: string): void
}) => (
  <Select
    aria-label={label}
    className={value ? 'qm-filter-on' : undefined}
    disabled={options.length === 0 && !value}
    value={value}
    onChange={({ target }) => onChange(target.value)}
  >
    <option value="">{any}</option>
    {options.map(({ value, label }) => (
      <option key={value} value={value}>
        {label}
      </option>
    ))}
    {/* An id leads here too, and a code can go while it is chosen. */}
    {value && !options.some((option) => option.value === value) && (
      <option value={value}>{value}</option>
    )}
  </Select>
)
