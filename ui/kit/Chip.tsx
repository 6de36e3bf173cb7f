import type { ButtonHTMLAttributes, CSSProperties, MouseEvent, ReactNode } from 'react'
import { Icon } from './icons/Icon'
import './chip.css'
import { isPressedAgain } from './second-press'

/** Gives an element and what is in it a code's colours: `--qm-chip`, `…-fg` and `…-tint`. */
export const codeColours = (colour: string | null | undefined): CSSProperties | undefined =>
  colour
    ? ({
        '--qm-chip': `var(--qm-${colour})`,
        '--qm-chip-fg': `var(--qm-${colour}-fg)`,
        '--qm-chip-tint': `var(--qm-${colour}-tint)`,
      } as CSSProperties)
    : undefined

export const Swatch = ({ colour }: { colour?: string | null }) => (
  <i className="qm-swatch" style={codeColours(colour)} aria-hidden="true" />
)

interface ChipProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** `code`: a topic; `tag`: a general tag; `missing`: cited, but gone. */
  look: 'code' | 'tag' | 'evidence' | 'missing'
  /** A code's colour slot, `cat-1` to `cat-6`. */
  colour?: string | null
  icon?: string
  /** Its colour as a mark before the name, which topics always have. */
  swatch?: boolean
  onRemove?(): void
  /** The remove button's name, "Remove" and the chip's text when absent … */
  removeLabel?: string
  /** … and its tooltip, the same as its name when absent. */
  removeTitle?: string
  children: ReactNode
}

/** A button when it can be pressed, else a mark in the text. */
export function Chip({
  look,
  colour,
  icon,
  swatch = look === 'code',
  onRemove,
  removeLabel,
  removeTitle,
  className = '',
  children,
  ...rest
}: ChipProps) {
  const remove = removeLabel ?? `Remove ${typeof children === 'string' ? children : 'this'}`
  const Element = rest.onClick ? 'button' : 'span'
  return (
    <Element
      {...(rest.onClick && { type: 'button' })}
      // A long name is cut.
      {...(typeof children === 'string' && { title: children })}
      {...(rest as object)}
      {...(rest['aria-pressed'] !== undefined && {
        // Of the tags that exclude each other, the second half would leave none.
        onClick: (event: MouseEvent<HTMLButtonElement>) =>
          !isPressedAgain(event) && rest.onClick?.(event),
      })}
      className={`qm-chip qm-chip-${look} ${className}`.trim()}
      style={codeColours(colour)}
    >
      {swatch && <Swatch />}
      {icon && <Icon name={icon} size={12} />}
      <span>{children}</span>
      {onRemove && (
        <button
          type="button"
          className="qm-chip-remove"
          aria-label={remove}
          title={removeTitle ?? remove}
          onClick={(event) => {
            event.stopPropagation()
            onRemove()
          }}
        >
          <Icon name="close" size={10} />
        </button>
      )}
    </Element>
  )
}
