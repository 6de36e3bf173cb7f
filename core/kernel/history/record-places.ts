export interface RecordPlace {
  folder: string
  /** What makes it a record. */
  file: string
}

/**
 * The records that a path lies in, the outermost first. `recordFiles` says what makes a folder one:
 * a `study.yaml` in each folder of `studies`.
 */
export function recordsAbove(path: string, recordFiles: readonly string[]): RecordPlace[] {
  const names = path.split('/')
  return recordFiles.flatMap((form) => {
    const parts = form.split('/')
    const file = parts.pop()!
    const isIn = names.length > parts.length
    if (!isIn || !parts.every((part, at) => part === '*' || part === names[at])) return []
    const folder = names.slice(0, parts.length).join('/')
    return { folder, file: `${folder}/${file}` }
  })
}
