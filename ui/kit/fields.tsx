import type { InputHTMLAttributes, ReactNode } from 'react'
import { Icon } from './icons/Icon'
import './field.css'
import { PlainSelect, type SelectProps } from './PlainSelect'

/** A caption over a field (an element with the class `qm-field`), and what is wrong with it. */
export const Labelled = ({
  label,
  error,
  children,
}: {
  label: ReactNode
  error?: string | null
  children: ReactNode
}) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
  <label className="qm-labelled">
    <span>{label}</span>
    {children}
    {error && (
      <span className="qm-field-error" role="alert">
        {error}
      </span>
    )}
  </label>
)

export const Checkbox = ({
  children,
  ...input
}: InputHTMLAttributes<HTMLInputElement> & { children: ReactNode }) => (
  <label className="qm-checkbox">
    <input {...input} type="checkbox" />
    <span>{children}</span>
  </label>
)

/** One of a few; those with the same `name` exclude each other. */
export const Radio = ({
  children,
  ...input
}: InputHTMLAttributes<HTMLInputElement> & { children: ReactNode }) => (
  <label className="qm-checkbox qm-radio">
    <input {...input} type="radio" />
    <span>{children}</span>
  </label>
)

/** A pick from a list, in the look of a button. */
export const Select = (select: SelectProps) => (
  <span className="qm-select">
    <PlainSelect {...select} />
    <Icon name="chevron-down" size={14} />
  </span>
)

/** What went wrong with what was just tried; nothing while all is well. */
export const ErrorLine = ({ children }: { children: ReactNode }) =>
  children ? (
    <p className="qm-field-error" role="alert">
      {children}
    </p>
  ) : null
