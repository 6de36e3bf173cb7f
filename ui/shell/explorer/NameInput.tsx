import { useLayoutEffect, useRef } from 'react'
import { Icon } from '../../kit/icons/Icon'

/** A name typed where its row stands or will stand. */
export function NameInput({
  kind,
  initial,
  depth,
  onCommit,
  onCancel,
}: {
  kind: 'file' | 'dir'
  /** The old name; absent for a new entry. */
  initial?: string
  depth: number
  onCommit(name: string): void
  onCancel(): void
}) {
  const input = useRef<HTMLInputElement>(null)
  // Whatever ends it first counts: taking the field away makes it lose the focus.
  const over = useRef(false)
  const end = (how: () => void) => {
    if (over.current) return
    over.current = true
    how()
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is selected at first
  useLayoutEffect(() => {
    const dot = kind === 'file' ? (initial?.lastIndexOf('.') ?? 0) : 0
    input.current?.focus()
    input.current?.setSelectionRange(0, dot > 0 ? dot : (initial?.length ?? 0))
  }, [])

  return (
    <div className="qm-row qm-row-naming" style={{ '--depth': depth } as React.CSSProperties}>
      <Icon name={kind === 'dir' ? 'folder' : 'file'} size={14} />
      <input
        ref={input}
        className="qm-field"
        aria-label={
          initial !== undefined ? 'New name' : kind === 'dir' ? 'Folder name' : 'File name'
        }
        spellCheck={false}
        defaultValue={initial}
        onBlur={(event) => {
          const { value } = event.target
          end(() => onCommit(value))
        }}
        onKeyDown={(event) => {
          if (event.nativeEvent.isComposing) return
          event.stopPropagation()
          const { value } = event.currentTarget
          if (event.key === 'Enter') end(() => onCommit(value))
          else if (event.key === 'Escape') end(onCancel)
        }}
      />
    </div>
  )
}
