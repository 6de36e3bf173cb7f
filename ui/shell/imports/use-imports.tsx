/*
 * Holds what each import dialog is being asked, and turns the ways of starting an import into such
 * requests. Recording, document and dropped files each have a state of their own: a request mounts
 * the dialog, null takes it away. Survey tables go to the chain of useTableImports instead. The
 * dialogs hand over to each other: several files go on to drop, and the drop dialog passes a
 * single file to importRecording and tables to the chain. What was added is announced in a notice
 * that can open it, and the arrival it came from is dismissed.
 */
import { type ReactNode, useState } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import { basename, dirname } from '../../../core/base/text'
import type { View } from '../../../core/kernel/model/navigation'
import { type SessionRecord, sessionRef } from '../../../core/sessions/model/session'
import { sharedWhere } from '../../../core/sharing/model/sharing'
import { quillmoor } from '../../bridge/quillmoor'
import { useStable } from '../../kit/use-stable'
import type { PlacedView, PromptRequest } from '../../kit/view'
import { isTyping } from '../history/use-undo'
import type { AddedReport, DropRequest, ImportRequest, Slots } from '../slots'
import type { Notices } from '../state/use-notices'
import { useTableImports } from './use-table-imports'
import { copiedInText, importedText } from './words'

export interface Imports {
  /** An import is being asked about. */
  busy: boolean
  /**
   * Without a study the one in front is taken; without a source the dialog opens with no file
   * chosen yet.
   */
  importRecording(study?: string, source?: string): void
  addSource(study?: string, source?: string): void
  importTable(study: string): void
  /** Sorts a file or folder that turned up in the Workspace into a Study. */
  sortArrival(path: string): void
  /** Absolute paths of files dropped on the window. */
  drop(paths: string[], study?: string): void
  /** Asks for a name and makes a Session of a recording that lies loose in a Study. */
  makeSession(file: string): void
  copyLinkedIn(): void
  dialogs: ReactNode
}

interface ImportsInput {
  workspace: WorkspaceInfo | null
  /** The Study whose overview is in front: files go there unless somebody says otherwise. */
  frontStudy: string | undefined
  slots: Slots
  notices: Notices
  onOpen(what: PlacedView | { file: string }): void
  onPrompt(request: PromptRequest): void
}

const sessionView = (session: SessionRecord): View => ({
  id: 'research.session',
  ref: sessionRef(session),
  title: session.name,
})

/** A long import can end while somebody writes elsewhere: no other view may take those words. */
const isWritingInView = (): boolean => {
  const { activeElement } = document
  // A field within a dialog doesn't count, or focus left in the import dialog itself would keep
  // the new Session from opening.
  return isTyping(activeElement) && !activeElement?.closest('dialog')
}

/** Which dialog opens for which files, and what happens when it ends. */
export function useImports(input: ImportsInput): Imports {
  const { workspace, frontStudy, slots, notices, onOpen, onPrompt } = input
  const { ImportSessionDialog, AddSourceDialog, DropImportDialog } = slots
  const [recording, askRecording] = useState<ImportRequest | null>(null)
  const [document, askDocument] = useState<ImportRequest | null>(null)
  const [dropped, askDropped] = useState<DropRequest | null>(null)
  // Also false while there is no Workspace; most ways to import then return without a word.
  const ready = workspace?.scaffolded ?? false
  const shared = workspace?.shared ? sharedWhere(workspace.shared) : null

  // Keys without a value are left out, not set to undefined. With ‘studies/a’ in front,
  // request(undefined, ‘/x.m4a’) gives that source and ‘studies/a’; with none in front, it gives
  // the source alone.
  const request = (study = frontStudy, source?: string): ImportRequest => ({
    ...(source !== undefined && { source }),
    ...(study !== undefined && { study }),
  })
  const announce = (added: AddedReport) =>
    notices.showInfo(importedText(added), () => onOpen(added.show))
  const sorted = (path: string | undefined) => {
    // A failure stays silent, as the files are in by then. Imports that didn't begin with an
    // arrival have no path and skip this.
    if (path) quillmoor.workspace.dismissArrival(path, true).catch(() => {})
  }

  const tables = useTableImports({
    slots,
    notices,
    onOpen,
    // This isn't called when no table went in, so an arrival whose tables were all skipped isn't
    // dismissed.
    onEnded: (added, sort) => {
      sorted(sort)
      announce(added)
    },
  })

  const importRecording = useStable((study?: string, source?: string) => {
    if (ready) askRecording(request(study, source))
  })
  const addSource = useStable((study?: string, source?: string) => {
    if (ready) askDocument(request(study, source))
  })
  const drop = useStable((paths: string[], onto?: string) => {
    if (!ready || paths.length === 0) return
    // The Study under the pointer goes before the one in front. With neither, the request has no
    // study.
    const study = onto ?? frontStudy
    askDropped({ paths, ...(study && { study }) })
  })
  const sortArrival = useStable((path: string) => {
    if (!workspace) return
    // The dialog gets an absolute path, as for files dropped on the window, while sort keeps the
    // path within the Workspace that dismissArrival needs later. With the root ‘/w’, ‘a.csv’ gives
    // the paths [‘/w/a.csv’] and the sort ‘a.csv’.
    const request = { paths: [`${workspace.root}/${path}`], sort: path }
    askDropped(frontStudy ? { ...request, study: frontStudy } : request)
  })
  const importTable = useStable(async (study: string) => {
    try {
      const path = await quillmoor.media.pick('dataset')
      // A chain of one table. It has no sort, so the table dialog is asked with move false and the
      // picked file isn't treated as an arrival.
      if (path) tables.start({ study, items: [{ kind: 'dataset', path }], added: [] })
    } catch (problem) {
      notices.failed(problem)
    }
  })

  const makeSession = useStable(async (file: string) => {
    try {
      // Two levels up from the file: ‘studies/a/sessions/x.m4a’ gives ‘studies/a’.
      const study = dirname(dirname(file))
      const loose = await quillmoor.run('research', 'looseFiles', study)
      // The loose files are listed afresh, so one that has gone in the meantime ends in a notice
      // instead of a prompt for its name.
      const found = loose.find(({ path }) => path === file)
      if (!found) {
        notices.failed(`${basename(file)} isn't in the sessions folder any more.`)
        return
      }
      onPrompt({
        title: 'Make Session',
        label: `The Session for ${found.name}`,
        initial: found.sessionName,
        confirm: 'Make Session',
        working: found.downloading ? 'Downloading the recording…' : 'Checking the recording…',
        // This runs after the try block has ended: when makeSession fails, the rejection goes to
        // the caller of onSubmit, not to the catch below.
        onSubmit: async (name) =>
          onOpen(sessionView(await quillmoor.run('research', 'makeSession', file, name))),
      })
    } catch (problem) {
      notices.failed(problem)
    }
  })
  const copyLinkedIn = useStable(async () => {
    if (!ready) return
    try {
      notices.showInfo(copiedInText(await quillmoor.run('research', 'copyLinkedRecordingsIn')))
    } catch (problem) {
      notices.failed(problem)
    }
  })

  const dialogs = (
    <>
      {recording && (
        <ImportSessionDialog
          // Another file dropped on the dialog takes the place of the first.
          key={recording.source}
          request={recording}
          shared={shared}
          onClose={() => askRecording(null)}
          onImported={(session) => {
            const show = sessionView(session)
            // If somebody is writing, the Session stays closed, but the notice still leads to it.
            if (!isWritingInView()) onOpen(show)
            announce({ count: 1, study: session.study.name, show })
          }}
          onAsSource={(source, study) => {
            // The dialog names the source first, addSource the study first: keep the swap.
            askRecording(null)
            addSource(study, source)
          }}
          onMany={(paths, study) => {
            askRecording(null)
            drop(paths, study)
          }}
        />
      )}
      {document && (
        <AddSourceDialog
          request={document}
          onClose={() => askDocument(null)}
          onAdded={(added) => {
            onOpen(added.show)
            announce(added)
          }}
          onMany={(paths, study) => {
            askDocument(null)
            drop(paths, study)
          }}
        />
      )}
      {dropped && (
        <DropImportDialog
          request={dropped}
          shared={shared}
          onClose={() => askDropped(null)}
          onSingle={(path, study) => {
            askDropped(null)
            importRecording(study, path)
          }}
          onTables={(items, study, added) => {
            askDropped(null)
            // What the drop dialog already added goes along, so the chain announces one total: 2
            // added here and 3 tables imported make 5. The sort is passed on for the chain to hand
            // back when it ends.
            tables.start({ study, items, added, ...(dropped.sort && { sort: dropped.sort }) })
          }}
          onDone={(open, added) => {
            askDropped(null)
            if (open) onOpen(open)
            // With nothing added there is no notice, and the arrival isn't dismissed.
            if (!added) return
            announce(added)
            sorted(dropped.sort)
          }}
        />
      )}
      {tables.dialog}
    </>
  )
  return {
    busy: Boolean(recording || document || dropped) || tables.busy,
    importRecording,
    addSource,
    importTable,
    sortArrival,
    drop,
    makeSession,
    copyLinkedIn,
    dialogs,
  }
}
