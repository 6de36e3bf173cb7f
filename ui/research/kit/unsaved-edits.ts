import { workspaceNow } from '../../bridge/transport'

/** What in-place editors held when they were taken away and couldn't save it. */
const unsaved = new Map<string, unknown>()

/** Stays with its Workspace: the next one has Sessions of the same numbers. */
export interface UnsavedEdit {
  keep(text: unknown): void
  forget(): void
}

const keyOf = (id: string): string => `${workspaceNow()} ${id}`

export function unsavedEditOf(id: string): UnsavedEdit {
  const key = keyOf(id)
  return {
    keep: (text) => void unsaved.set(key, text),
    forget: () => void unsaved.delete(key),
  }
}

/** What the next editor of the same begins with. */
export const unsavedText = <Text>(id: string): Text | undefined =>
  unsaved.get(keyOf(id)) as Text | undefined
