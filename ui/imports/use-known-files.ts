import { useEffect, useState } from 'react'
import type { DropItem } from '../../core/documents/model/drop'
import type { KnownFile } from '../../core/records/model/overview-records'
import { quillmoor } from '../bridge/quillmoor'

type File = Pick<DropItem, 'path' | 'name' | 'size' | 'kind'>

const NONE: Record<string, KnownFile> = {}

/** Those of the files that the Study has already, by their paths; none until somebody has looked. */
export function useKnownFiles(
  /** Empty while none is chosen. */
  study: string,
  files: readonly File[] | undefined,
): Record<string, KnownFile> {
  const [found, setFound] = useState<{ of: string; files: Record<string, KnownFile> } | null>(null)
  const of = study && files ? JSON.stringify([study, files.map(({ path }) => path)]) : ''
  // biome-ignore lint/correctness/useExhaustiveDependencies: `of` tells which Study and files
  useEffect(() => {
    if (!of || !files) return
    let gone = false
    const asked = files.map(({ path, name, size, kind }) => ({ path, name, size, kind }))
    quillmoor.run('research', 'knownFiles', study, asked).then(
      (known) => gone || setFound({ of, files: known }),
      () => {}, // they can be imported all the same
    )
    return () => {
      gone = true
    }
  }, [of])
  return found && found.of === of ? found.files : NONE
}
