import { type ReactNode, useState } from 'react'
import { studyRef } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import type { PlacedView } from '../../kit/view'
import type { AddedReport, AddedTarget, ImportedDataset, Slots, TableItem } from '../slots'
import type { Notices } from '../state/use-notices'
import { showTarget } from './show-target'

/** Survey tables still to import into a Study, and what went in before them. */
interface TableChain {
  study: string
  items: TableItem[]
  added: AddedTarget[]
  /** The arrival in the Workspace that these came from. */
  sort?: string
}

interface TableImportsInput {
  slots: Slots
  notices: Notices
  onOpen(view: PlacedView): void
  /** Not called when nothing went in. */
  onEnded(added: AddedReport, sort: string | undefined): void
}

/** Tables are imported one by one, each with questions of its own. */
export function useTableImports({ slots, notices, onOpen, onEnded }: TableImportsInput): {
  busy: boolean
  start(chain: TableChain): void
  dialog: ReactNode
} {
  const { DatasetImportDialog } = slots
  const [chain, setChain] = useState<TableChain | null>(null)

  const end = async ({ study, added, sort }: TableChain) => {
    setChain(null)
    if (added.length === 0) return
    try {
      const studies = await quillmoor.run('research', 'listStudies')
      const found = studies.find(({ id, path }) => id === study || path === study)
      if (!found) return
      const show = showTarget({ ref: studyRef(found), name: found.name }, added)
      onEnded({ count: added.length, study: found.name, show }, sort)
    } catch (problem) {
      notices.failed(problem)
    }
  }
  /** Goes on with the next table, whether this one was imported or skipped. */
  const next = (now: TableChain) => {
    const rest = { ...now, items: now.items.slice(1) }
    if (rest.items.length > 0) setChain(rest)
    else void end(rest)
  }
  const imported = (now: TableChain, { folder, name, study }: ImportedDataset) => {
    const added = [...now.added, { id: 'research.dataset', ref: folder, title: name }]
    if (now.items.length === 1)
      onOpen({
        id: 'research.datasets',
        ref: studyRef(study),
        title: `${study.name} · Datasets`,
      })
    next({ ...now, added })
  }

  const table = chain?.items[0]
  return {
    busy: chain !== null,
    start: setChain,
    dialog: chain && table && (
      <DatasetImportDialog
        key={table.path}
        request={{ study: chain.study, path: table.path, move: chain.sort !== undefined }}
        onClose={() => next(chain)}
        onDone={(dataset) => imported(chain, dataset)}
      />
    ),
  }
}
