/*
 * Gives the shell one function for each way of starting an import and sends them all as requests
 * to the single ask of slots.useImportDialogs, told apart by their kind. No state is kept here:
 * busy and the dialogs come back from that slot, which reports through onAdded and onError. Two
 * ways need no ask: makeSession prompts for a name and then runs its command, and copyLinkedIn
 * runs its command at once.
 */
import type { ReactNode } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import { basename, dirname, plural } from '../../../core/base/text'
import { studyOf } from '../../../core/records/model/paths'
import { sessionView } from '../../../core/sessions/model/session'
import { sharedWhere } from '../../../core/sharing/model/sharing'
import { quillmoor } from '../../bridge/quillmoor'
import { useStable } from '../../kit/use-stable'
import type { PlacedView, PromptRequest } from '../../kit/view'
import type { AddedReport, Slots } from '../slots'
import type { Notices } from '../state/use-notices'

export interface Imports {
  /** An import is being asked about. */
  busy: boolean
  importRecording(study?: string, source?: string): void
  addSource(study?: string, source?: string): void
  importTable(study: string): void
  /** Sorts a file or folder that turned up in the Workspace into a Study. */
  sortArrival(path: string): void
  /** Makes a Dataset of a table that lies in the Workspace. */
  takeTable(path: string): void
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
  onShowAgain(what: PlacedView | { file: string }): void
  onPrompt(request: PromptRequest): void
}

/** All the ways in which an import begins. */
export function useImports(input: ImportsInput): Imports {
  const { workspace, frontStudy, slots, notices, onOpen, onShowAgain, onPrompt } = input
  const ready = workspace?.scaffolded ?? false
  // This is a hook reached through slots, so it has to run on each render, in the same place,
  // before any early return.
  const { ask, busy, dialogs } = slots.useImportDialogs({
    shared: workspace?.shared ? sharedWhere(workspace.shared) : null,
    onOpen,
    // The notice leads back through onShowAgain, while the dialogs themselves open views through
    // onOpen.
    onAdded: (added) => notices.showInfo(addedText(added), () => onShowAgain(added.show)),
    onError: notices.failed,
  })

  // The default steps in only for undefined. With no Study in front either, the request goes out
  // with study undefined.
  const importRecording = useStable((study: string | undefined = frontStudy, source?: string) => {
    if (ready) ask({ kind: 'recording', source, study })
  })
  const addSource = useStable((study: string | undefined = frontStudy, source?: string) => {
    if (ready) ask({ kind: 'document', source, study })
  })
  const drop = useStable((paths: string[], study: string | undefined = frontStudy) => {
    if (ready && paths.length > 0) ask({ kind: 'files', paths, study })
  })
  const sortArrival = useStable((arrival: string) => {
    if (!workspace) return
    // The dialogs get an absolute path; arrival keeps the one within the Workspace. With the root
    // ‘/w’, ‘a.csv’ becomes ‘/w/a.csv’.
    const paths = [`${workspace.root}/${arrival}`]
    ask({ kind: 'files', paths, study: frontStudy, arrival })
  })
  const takeTable = useStable((arrival: string) => {
    // The Study that the table already lies in goes before the one in front.
    const study = studyOf(arrival) ?? frontStudy
    // A table request needs a Study. Without one the file is sorted like any other arrival, as a
    // files request may leave the Study open; without a Workspace, sortArrival does nothing.
    if (!workspace || !study) return sortArrival(arrival)
    ask({ kind: 'table', path: `${workspace.root}/${arrival}`, study, arrival })
  })
  const importTable = useStable(async (study: string) => {
    try {
      const path = await quillmoor.media.pick('dataset')
      // No arrival is given, as the file was picked by hand. Nothing picked means nothing asked.
      if (path) ask({ kind: 'table', path, study })
    } catch (problem) {
      notices.failed(problem)
    }
  })
  const makeSession = useStable(async (file: string) => {
    try {
      // The Study is two levels up: ‘studies/a/sessions/x.m4a’ gives ‘studies/a’.
      const study = dirname(dirname(file))
      const loose = await quillmoor.run('research', 'looseFiles', study)
      // Listed afresh, so a file that has gone since is told of before anybody types a name.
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
        // By now the try block has ended, so a failure of makeSession reaches the caller of
        // onSubmit and not the catch below.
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

  return {
    busy,
    importRecording,
    addSource,
    importTable,
    sortArrival,
    takeTable,
    drop,
    makeSession,
    copyLinkedIn,
    dialogs,
  }
}

const addedText = ({ count, study }: Pick<AddedReport, 'count' | 'study'>): string =>
  `Added ${plural(count, 'file')} to ${study}`

/**
 * Only the lengths count. None copied and 3 elsewhere gives “No recording here is linked from this
 * Mac. 3 are on another Mac: whoever has them can copy them in.”
 */
function copiedInText({ copied, elsewhere }: { copied: unknown[]; elsewhere: unknown[] }) {
  const here =
    copied.length > 0
      ? `Copied ${plural(copied.length, 'recording')} into the Workspace.`
      : 'No recording here is linked from this Mac.'
  if (elsewhere.length === 0) return here
  return elsewhere.length === 1
    ? `${here} One is on another Mac: whoever has it can copy it in.`
    : `${here} ${elsewhere.length} are on another Mac: whoever has them can copy them in.`
}
