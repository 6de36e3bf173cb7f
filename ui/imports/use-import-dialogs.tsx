import { useEffect, useRef, useState } from 'react'
import { quillmoor } from '../bridge/quillmoor'
import { isTyping } from '../kit/own-undo'
import { useStable } from '../kit/use-stable'
import type { FileRequest, FilesRequest, ImportRequest, Slots } from '../shell/slots'
import { AddSourceDialog } from './AddSourceDialog'
import { useTableImports } from './dataset/use-table-imports'
import { DropImportDialog } from './dropped/DropImportDialog'
import { ImportSessionDialog } from './ImportSessionDialog'

/** Held with another key, such as to go to another program and back. */
const HELD = /^(?:Meta|Control|Alt|Shift)$/

/**
 * A long import can end while somebody writes elsewhere: no other view may take those words. Its dialog gives
 * the keyboard back to the field that had it, but whoever did nothing since waits for the import.
 */
function useIsWritingInView(): () => boolean {
  const isInView = useRef(false)
  useEffect(() => {
    const act = ({ target, key = '' }: Event & { key?: string }) => {
      if (HELD.test(key)) return
      isInView.current = target instanceof Element && !target.closest('dialog')
    }
    const acts = ['keydown', 'pointerdown'] as const
    for (const type of acts) addEventListener(type, act, { capture: true })
    return () => {
      for (const type of acts) removeEventListener(type, act, { capture: true })
    }
  }, [])
  return () => {
    const { activeElement } = document
    return isInView.current && isTyping(activeElement) && !activeElement?.closest('dialog')
  }
}

/** Which dialog opens for which files, how one hands over to another, and what happens at the end. */
export const useImportDialogs: Slots['useImportDialogs'] = ({
  shared,
  onOpen: open,
  onAdded,
  onError,
}) => {
  const isWritingInView = useIsWritingInView()
  const onOpen: typeof open = (what) => {
    if (!isWritingInView()) open(what)
  }
  const [recording, askRecording] = useState<FileRequest | null>(null)
  const [document, askDocument] = useState<FileRequest | null>(null)
  const [files, askFiles] = useState<FilesRequest | null>(null)
  const sorted = ({ arrival }: Pick<FilesRequest, 'arrival'>) => {
    if (arrival) quillmoor.workspace.dismissArrival(arrival, true).catch(() => {})
  }
  const tables = useTableImports({
    onOpen,
    onEnded: (added, chain) => {
      sorted(chain)
      onAdded(added)
    },
    onError,
  })

  const ask = useStable((request: ImportRequest) => {
    // The button that opened the picker has the keyboard back while its files are looked at: a second Enter
    // there would begin anew.
    if (files && request.kind !== 'files') return
    switch (request.kind) {
      case 'recording':
        return askRecording(request)
      case 'document':
        return askDocument(request)
      case 'files':
        return askFiles(request)
      case 'table':
        return tables.start({ ...request, paths: [request.path], added: [] })
    }
  })

  const dialogs = (
    <>
      {recording && (
        <ImportSessionDialog
          request={recording}
          shared={shared}
          onClose={() => askRecording(null)}
          onOpen={onOpen}
          onAdded={onAdded}
          onError={onError}
          onAsSource={(source, study) => {
            askRecording(null)
            askDocument({ kind: 'document', source, study })
          }}
          onMany={(paths, study) => {
            askRecording(null)
            askFiles({ kind: 'files', paths, study })
          }}
        />
      )}
      {document && (
        <AddSourceDialog
          request={document}
          // A plan may be added when the next dialog is open already.
          onClose={() => askDocument((now) => (now === document ? null : now))}
          onAdded={(added) => {
            onOpen(added.show)
            onAdded(added)
          }}
          onError={onError}
          onMany={(paths, study) => {
            askDocument(null)
            askFiles({ kind: 'files', paths, study })
          }}
        />
      )}
      {files && (
        <DropImportDialog
          request={files}
          shared={shared}
          onClose={() => askFiles(null)}
          onSingle={(source) => {
            askFiles(null)
            askRecording({ kind: 'recording', source, study: files.study })
          }}
          onTables={(paths, study, added) => {
            askFiles(null)
            tables.start({ ...files, study, paths, added })
          }}
          onDone={(open, added) => {
            askFiles(null)
            if (open) onOpen(open)
            if (!added) return
            onAdded(added)
            sorted(files)
          }}
        />
      )}
      {tables.dialog}
    </>
  )
  return {
    ask,
    busy: Boolean(recording || document || files) || tables.busy,
    dialogs,
  }
}
