import { type ReactNode, useState } from 'react'
import type { DatasetRecord } from '../../../core/quant/model/dataset-records'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import type { AddedReport, AddedTarget, ImportDialogsInput } from '../../shell/slots'
import { showTarget } from '../show-target'
import { DatasetImportDialog } from './DatasetImportDialog'

/** Survey tables still to import into a Study, and what went in before them. */
interface TableChain {
  study: string
  paths: readonly string[]
  added: readonly AddedTarget[]
  /** The arrival in the Workspace that these came from: they are moved, not copied. */
  arrival?: string
}

interface TableImportsInput extends Pick<ImportDialogsInput, 'onOpen' | 'onError'> {
  /** Not called when nothing went in. */
  onEnded(added: AddedReport, chain: TableChain): void
}

/** Tables are imported one by one, each with questions of its own. */
export function useTableImports({ onOpen, onEnded, onError }: TableImportsInput): {
  busy: boolean
  start(chain: TableChain): void
  dialog: ReactNode
} {
  const [chain, setChain] = useState<TableChain | null>(null)

  const end = async (ended: TableChain) => {
    setChain(null)
    const { study, added } = ended
    if (added.length === 0) return
    try {
      const studies = await quillmoor.run('research', 'listStudies')
      const found = studies.find(({ id, path }) => id === study || path === study)
      if (!found) return
      const show = showTarget({ ref: studyRef(found), name: found.name }, added)
      onEnded({ count: added.length, study: found.name, show }, ended)
    } catch (problem) {
      onError(problem)
    }
  }
  /** Goes on with the next table, whether this one was imported or skipped. */
  const next = (now: TableChain) => {
    const rest = { ...now, paths: now.paths.slice(1) }
    if (rest.paths.length > 0) setChain(rest)
    else void end(rest)
  }
  const imported = (now: TableChain, { folder, name, study }: DatasetRecord) => {
    const added = [...now.added, { id: 'research.dataset', ref: folder, title: name }]
    if (now.paths.length === 1)
      onOpen({
        id: 'research.datasets',
        ref: studyRef(study),
        title: `${study.name} · Datasets`,
      })
    next({ ...now, added })
  }

  const path = chain?.paths[0]
  return {
    busy: chain !== null,
    start: setChain,
    dialog: chain && path !== undefined && (
      <DatasetImportDialog
        key={path}
        request={{ study: chain.study, path, move: chain.arrival !== undefined }}
        onClose={() => next(chain)}
        onDone={(dataset) => imported(chain, dataset)}
      />
    ),
  }
}
