import type { Code } from '../../../core/records/model/records'
import { Chip } from '../../kit/Chip'

/** A topic code on a Note; `undefined` for an id that is no longer in the Codebook. */
export const TagChip = ({ code, onRemove }: { code: Code | undefined; onRemove?(): void }) => (
  <Chip
    look="code"
    colour={code?.colour}
    title={code?.definition || code?.name}
    {...(onRemove && {
      onRemove,
      removeLabel: code ? `Remove ${code.name}` : 'Remove tag',
      removeTitle: 'Remove this tag',
    })}
  >
    {code?.name ?? 'Unknown code'}
  </Chip>
)

/** A general tag's value, such as "Pain point", with the name of its dimension. */
export const GeneralChip = ({
  code,
  dimension = 'General tag',
}: {
  code: (Pick<Code, 'name'> & Partial<Pick<Code, 'colour' | 'definition'>>) | undefined
  dimension?: string | undefined
}) => (
  <Chip
    look="tag"
    colour={code?.colour}
    title={code ? generalTip(code, dimension) : 'Unknown general tag'}
  >
    {code?.name ?? 'Unknown'}
  </Chip>
)

export const generalTip = (
  { name, definition }: Pick<Code, 'name'> & Partial<Pick<Code, 'definition'>>,
  dimension: string,
): string => `${dimension}: ${name}${definition ? `. ${definition}` : ''}`
