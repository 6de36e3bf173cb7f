/*
 * Shows the dialog that makes a Session of one recording or transcript. `usePickedFile` holds the
 * path and its probe, and the probe decides the form: a transcript gets a note, everything else
 * the recording choices. On submit, `start` hands the input to `useImport`, which settles the
 * Study and runs the import; the new Session is then opened and reported. Several files, or one
 * that is rather a document, are passed on to the parent with the Study.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react'
import type { ImportInput } from '../../core/sessions/model/import'
import { sessionView } from '../../core/sessions/model/session'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import { ErrorLine, Labelled, Select } from '../kit/fields'
import type { FileRequest, ImportDialogsInput } from '../shell/slots'
import { FileWell } from './FileWell'
import { goOnAt } from './go-on-at'
import './import.css'
import { fileFacts, mayBeDocument, nameFrom, transcriptNote } from './import-words'
import {
  RecordingChoices,
  type RecordingOptions,
  USUAL_RECORDING_OPTIONS,
} from './RecordingChoices'
import { useImport } from './use-import'
import { usePickedFile } from './use-picked-file'
import { useStudyChoice } from './use-study-choice'

interface ImportSessionDialogProps
  extends Pick<ImportDialogsInput, 'shared' | 'onOpen' | 'onAdded' | 'onError'> {
  request: FileRequest
  onClose(): void
  /**
   * For a file that is to be added as a document instead; nothing has been imported by then.
   */
  onAsSource(source: string, study: string | undefined): void
  onMany(paths: string[], study: string | undefined): void
}

/** Makes a Session of one recording or transcript. */
export function ImportSessionDialog({
  request,
  shared,
  onClose,
  onOpen,
  onAdded,
  onError,
  onAsSource,
  onMany,
}: ImportSessionDialogProps) {
  /** For the file it was typed for: another one brings its own name. */
  const [typed, setTyped] = useState<{ path: string; name: string } | null>(null)
  // Not tied to a file, unlike the name: it stays as picked when another file is chosen.
  const [stakeholder, setStakeholder] = useState(false)
  const [chosen, setOptions] = useState(USUAL_RECORDING_OPTIONS)
  // Overrides the mode without touching `chosen`, so the mode that was picked counts again once
  // `shared` is false.
  const options: RecordingOptions = shared ? { ...chosen, mode: 'copy' } : chosen
  const { busy, refusal, start } = useImport({
    run: async (input: Omit<ImportInput, 'study'>) => {
      // `choice` is declared further down. That works because this function runs after the render
      // has passed the declaration; calling it during the render would throw.
      const { ref: study } = await choice.settle()
      return quillmoor.run('research', 'importSession', { ...input, study })
    },
    quickFailureMs: 1500,
    // The same view is opened and reported, so both point to one place.
    onImported: (session) => {
      const show = sessionView(session)
      onOpen(show)
      onAdded({ count: 1, study: session.study.name, show })
    },
    onClose,
    onError,
  })

  // Stands before `usePickedFile`, whose `onMany` passes the chosen Study on.
  const choice = useStudyChoice(request.study)
  const { study } = choice
  const file = usePickedFile(request.source, {
    read: (path) => quillmoor.run('research', 'probeRecording', path),
    pick: () => quillmoor.media.pickMany(),
    // Falls back to the requested Study while none is chosen.
    onMany: (paths) => onMany(paths, study || request.study),
    onNone: onClose,
  })
  const { source, probe } = file
  // Undefined for a recording and also before the file has been read, so the dialog starts out as
  // one for recordings.
  const transcript = probe?.transcript
  // Tests whose name it is and not whether there is one: a name that was cleared stays empty
  // instead of jumping back to the file's.
  const name = typed && typed.path === source ? typed.name : nameFrom(probe)

  const nameField = useRef<HTMLInputElement>(null)
  // Effects run after the input has been updated. Its value thus equals the probe's name unless
  // something else was typed for this file, and only then does the focus move.
  useEffect(() => {
    const field = nameField.current
    // Not what was typed while the file was read.
    if (probe && field?.value === nameFrom(probe)) goOnAt(field)
  }, [probe])

  const submit = (event: FormEvent) => {
    event.preventDefault()
    // Guards as the Import button does, and lets the lines below rely on `probe`.
    if (!probe || !choice.isReady || busy) return
    const session = { source: probe.path, name, stakeholder }
    // A transcript is sent without mode, transcription or speakers, since their choices aren't
    // shown for it.
    if (transcript) return start(session)
    const { mode, transcribe, speakers } = options
    // The options outlive a change of file, so they are checked against this one. With
    // `transcribe` on and `probe.audio` false, the import gets false for transcription and null
    // for the speakers.
    start({
      ...session,
      mode,
      transcribe: transcribe && probe.audio,
      speakers: (probe.audio && speakers) || null,
    })
  }

  const title = transcript ? 'Import transcript' : 'Import recording'
  // A reading error goes first, and a refusal disappears as soon as another file is chosen.
  const problem = file.error ?? (refusal?.source === source ? refusal?.reason : null)
  return (
    <Dialog label={title} className="qm-import" onClose={onClose}>
      <form onSubmit={submit}>
        <FileWell
          icon={transcript ? 'file' : probe?.kind === 'audio' ? 'play' : 'video'}
          name={probe?.name}
          source={source}
          facts={probe && fileFacts(probe)}
          failed={file.error !== null}
          onChoose={file.choose}
        />
        {choice.field}
        <Labelled label="Session name">
          <input
            ref={nameField}
            className="qm-field"
            placeholder={probe?.name}
            value={name}
            onChange={({ target }) => setTyped({ path: source ?? '', name: target.value })}
          />
        </Labelled>
        <Labelled label="Kind">
          <Select
            aria-label="Kind of Session"
            value={stakeholder ? 'stakeholder' : 'research'}
            onChange={({ target }) => setStakeholder(target.value === 'stakeholder')}
          >
            <option value="research">Research session (counted in Findings)</option>
            <option value="stakeholder">Stakeholder interview (cited apart, not counted)</option>
          </Select>
        </Labelled>
        {transcript ? (
          <p className="qm-quiet-text">{transcriptNote(transcript)}</p>
        ) : (
          <RecordingChoices
            probe={probe}
            shared={shared}
            options={options}
            onChange={(change) => setOptions((last) => ({ ...last, ...change }))}
          />
        )}
        <DialogButtons>
          <ErrorLine>{problem}</ErrorLine>
          {source !== undefined && mayBeDocument(source) && (
            <Button
              kind="quiet"
              className="qm-apart"
              title="Not a transcript? Add it as a document: its passages take notes."
              onClick={() => onAsSource(source, study || request.study)}
            >
              Add as a document instead
            </Button>
          )}
          <Button kind="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button kind="primary" type="submit" disabled={!probe || !choice.isReady || busy}>
            {busy ? 'Importing…' : 'Import'}
          </Button>
        </DialogButtons>
      </form>
    </Dialog>
  )
}
