import type { ButtonHTMLAttributes, ReactNode, Ref } from 'react'
import { Icon } from './icons/Icon'
import './button.css'
import { isPressedAgain } from './second-press'

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** One `primary` a view; `quiet` has no ground until the pointer is on it. */
  kind?: 'primary' | 'filled' | 'quiet' | 'danger'
  small?: boolean
  icon?: string
  /** The key that does the same. */
  shortcut?: string
  ref?: Ref<HTMLButtonElement>
}

export function Button({
  kind = 'filled',
  small = false,
  icon,
  shortcut,
  className = '',
  children,
  onClick,
  onKeyDown,
  ...rest
}: ButtonProps) {
  const isSwitch = rest['aria-pressed'] !== undefined
  return (
    <button
      type="button"
      {...rest}
      onClick={(event) => {
        // A double click is one press, and doesn't answer what its first half asked in this place.
        if (isSwitch || !isPressedAgain(event)) return onClick?.(event)
        event.preventDefault()
        event.stopPropagation()
      }}
      onKeyDown={(event) => {
        // Held down, Enter would also answer what the first press asks, or do it many times.
        if (event.key === 'Enter' && event.repeat) event.preventDefault()
        onKeyDown?.(event)
      }}
      className={`qm-button qm-button-${kind}${small ? ' qm-button-small' : ''} ${className}`.trim()}
    >
      {icon && <Icon name={icon} size={small ? 14 : 16} />}
      {children}
      {shortcut && <kbd>{shortcut}</kbd>}
    </button>
  )
}

interface IconButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  icon: string
  /** Says what the button does, to everybody: it is its tooltip too unless `title` says more. */
  label: string
  size?: number
  ref?: Ref<HTMLButtonElement>
}

export function IconButton({
  icon,
  label,
  size = 16,
  className = '',
  title = label,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      {...rest}
      className={`qm-icon-button ${className}`.trim()}
    >
      <Icon name={icon} size={size} />
    </button>
  )
}

/** A choice between a few ways to look at the same thing. */
export function Segments<Id extends string>({
  label,
  options,
  value,
  onChange,
}: {
  label: string
  options: readonly { id: Id; label: ReactNode; title?: string }[]
  /** Undefined until one is chosen. */
  value: Id | undefined
  onChange(id: Id): void
}) {
  return (
    <fieldset className="qm-segments" aria-label={label}>
      {options.map((option) => (
        <button
          key={option.id}
          type="button"
          title={option.title}
          aria-pressed={option.id === value}
          onClick={() => onChange(option.id)}
        >
          {option.label}
        </button>
      ))}
    </fieldset>
  )
}
