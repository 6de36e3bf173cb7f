import { readInside } from '../inside'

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

/**
 * What the file that makes a folder a record calls it, whatever its name. Two teammates number their
 * Sessions alike, but import them at different times.
 */
export async function ownIdIn(root: string, file: string): Promise<string | undefined> {
  const text = await readInside(root, file, 'utf8').catch(() => '')
  const id = /^id: *(\S+)/m.exec(text)?.[1]
  const imported = /^imported: *(\S+)/m.exec(text)?.[1]
  return id && imported ? `${id} ${imported}` : id
}
