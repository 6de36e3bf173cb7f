import { Swatch } from '../../kit/Chip'
import { Icon } from '../../kit/icons/Icon'
import '../../kit/popover.css'
import type { CodeOption } from './code-options'

interface CodeOptionsProps {
  id: string
  options: readonly CodeOption[]
  active: number
  onChoose(index: number): void
  onHover(index: number): void
  above?: boolean
}

/** Above what scrolls around the field, which would cut it off. */
const float = (list: HTMLElement | null) => list?.showPopover()

/** The codes that fit what is being typed into the field beside it, which keeps the focus. */
export const CodeOptions = ({
  id,
  options,
  active,
  onChoose,
  onHover,
  above = false,
}: CodeOptionsProps) => (
  <div
    ref={float}
    popover="manual"
    id={id}
    role="listbox"
    aria-label="Codes"
    className={`qm-popover qm-code-options${above ? ' qm-above' : ''}`}
  >
    {options.map((option, index) => (
      // biome-ignore lint/a11y/useFocusableInteractive: the field beside it has the focus
      <div
        key={'code' in option ? option.code.id : ' new'}
        id={optionId(id, index)}
        role="option"
        aria-selected={index === active}
        onMouseDown={(event) => {
          event.preventDefault()
          onChoose(index)
        }}
        onMouseMove={() => onHover(index)}
      >
        {'code' in option ? (
          <>
            <Swatch colour={option.code.colour} />
            <span className="qm-cut">{option.code.name}</span>
            {option.code.reserved && <small>task</small>}
          </>
        ) : (
          <>
            <Icon name="plus" size={12} />
            <span className="qm-cut">{`Create code “${option.create}”`}</span>
          </>
        )}
      </div>
    ))}
  </div>
)

export const optionId = (list: string, index: number): string => `${list}-${index}`
