/** Whether a path is a folder or lies in it. */
export const isWithin = (folder: string, path: string): boolean =>
  path === folder || path.startsWith(`${folder}/`)

/** The path after a folder above it, or the file itself, was renamed. */
export const movedPath = (path: string, { from, to }: { from: string; to: string }): string =>
  isWithin(from, path) ? to + path.slice(from.length) : path
