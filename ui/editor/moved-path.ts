import type { ChangeEvent } from '../../core/kernel/model/files'

/** Where a path leads once the changes have moved a folder above it. */
export const movedPath = (path: string, changes: readonly ChangeEvent[]): string =>
  changes.reduce(
    (now, { path: to, from }) =>
      from !== undefined && now.startsWith(`${from}/`) ? to + now.slice(from.length) : now,
    path,
  )
