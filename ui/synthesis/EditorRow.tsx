/*
 * Lays out a labelled fieldset for one row of the editor, passing other attributes through but
 * putting `title` on the visible label instead of the fieldset.
 */
import type { FieldsetHTMLAttributes } from 'react'

interface EditorRowProps extends FieldsetHTMLAttributes<HTMLFieldSetElement> {
  label: string
}

/** One of the Finding editor's choices, behind its name. */
export const EditorRow = ({ label, title, className = '', children, ...rest }: EditorRowProps) => (
  <fieldset {...rest} className={`qm-finding-row ${className}`.trim()} aria-label={label}>
    <span className="qm-quiet-text" title={title}>
      {label}
    </span>
    <div>{children}</div>
  </fieldset>
)
