import type { DropKind } from '../../core/documents/model/drop'
import { useKnownFiles } from './use-known-files'

interface AlreadyInProps {
  study: string
  /** Null until it has been read. */
  file: { path: string; name: string; size: number } | null
  kind: DropKind
}

/** Says that a file would be in the Study twice. */
export function AlreadyIn({ study, file, kind }: AlreadyInProps) {
  const known = useKnownFiles(study, file ? [{ ...file, kind }] : undefined)
  const found = file && known[file.path]
  if (!found?.isSame) return null
  return (
    <p className="qm-quiet-text" role="status">
      In this Study already, as “{found.as}”: it would be there twice.
    </p>
  )
}
