import type { ReactNode } from 'react'
import { ActionPanel } from '../ActionPanel'
import { GoneNote } from './GoneNote'
import { SameWords } from './SameWords'
import { useCloseWhenGone } from './use-close-when-gone'
import type { Draft } from './use-draft'

/** A form whose fields are a draft: what somebody typed is there again until they confirm or cancel. */
export function DraftPanel<T extends object>({
  draft,
  what,
  title,
  confirm,
  disabled,
  onSave,
  onKeepAsNew,
  onClose,
  children,
}: {
  draft: Draft<T>
  /** What it is about, in one word. */
  what: string
  title: string
  confirm: string
  disabled: boolean
  /** Closes the form once it is saved. */
  onSave(changes: Partial<T>, from: Partial<T>): Promise<unknown>
  /** For a record that somebody may delete or merge meanwhile. */
  onKeepAsNew?(value: T): Promise<unknown>
  onClose(): void
  children: ReactNode
}) {
  useCloseWhenGone(draft, onClose)
  const submit = async () => {
    if (draft.isGone) {
      await onKeepAsNew?.(draft.value)
      draft.drop()
    } else if (Object.keys(draft.changes).length === 0) onClose()
    else await draft.save(onSave)
  }
  return (
    <ActionPanel
      title={title}
      confirm={draft.isGone ? `Keep as a new ${what}` : confirm}
      disabled={disabled}
      onConfirm={submit}
      onCancel={() => {
        draft.drop()
        onClose()
      }}
    >
      {children}
      {draft.isGone ? <GoneNote what={what} /> : <SameWords draft={draft} />}
    </ActionPanel>
  )
}
