/*
 * Takes one survey file from reading to import within a single dialog. `useSurveyFile` delivers
 * the preview; until it is there, the dialog shows progress, an error or the offer to install
 * haven, and then `SurveyChoices` takes over and runs the import. Both parts raise the same
 * `busy`, which locks the dialog and disables the checkboxes for the rows to leave out.
 */
import { useState } from 'react'
import { basename } from '../../../core/base/text'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { Checkbox, ErrorLine } from '../../kit/fields'
import './dataset-import.css'
import { InstallHaven } from './InstallHaven'
import { SurveyChoices, type SurveyChoicesProps } from './SurveyChoices'
import { asideLabel, importCaption } from './survey-words'
import { useSurveyFile } from './use-survey-file'

/** Makes a Dataset of a survey export. */
export function DatasetImportDialog({
  request,
  onClose,
  onDone,
}: Pick<SurveyChoicesProps, 'onClose' | 'onDone'> & {
  /**
   * `asAnswers` is left out because the checkboxes here decide it; it is added again on the way to
   * `SurveyChoices`.
   */
  request: Omit<SurveyChoicesProps['request'], 'asAnswers'>
}) {
  const { preview, isReading, asides, asAnswers, error, needsHaven, readAgain } = useSurveyFile(
    request.path,
  )
  /** While something is written or installed, the dialog stays: the next table waits for its answer. */
  const [busy, setBusy] = useState(false)
  /** In place of why the file can't be read; null once an install is under way. */
  const [installError, setInstallError] = useState<string | null | undefined>()
  const size = preview && { respondents: preview.respondents, columns: preview.columns.length }
  // Compares with undefined because `??` would treat null alike: the null that `InstallHaven`
  // sends as it starts has to hide the reading error, not bring it back.
  const message = installError === undefined ? error : installError
  return (
    <Dialog
      label="Import dataset"
      wide
      className="qm-survey-import"
      locked={busy}
      onClose={onClose}
    >
      <p className="qm-quiet-text">{importCaption(basename(request.path), size)}</p>
      {preview?.hasFurtherSheets && (
        <p>Only the first sheet is imported. Save the others as files of their own to add them.</p>
      )}
      {asides.map((aside) => (
        <Checkbox
          key={aside.kind}
          className="qm-survey-aside"
          checked={!asAnswers.includes(aside.kind)}
          disabled={busy}
          onChange={({ target }) => {
            // A tick means left out, so the list holds the kinds that are not ticked. With
            // ['title'] in it, unticking 'notes' reads again with ['title', 'notes'], and ticking
            // it gives ['title'].
            const others = asAnswers.filter((kind) => kind !== aside.kind)
            readAgain(target.checked ? others : [...others, aside.kind])
          }}
        >
          {asideLabel(aside)}
        </Checkbox>
      ))}
      {preview ? (
        <SurveyChoices
          key={preview.columns.length}
          preview={preview}
          isReading={isReading}
          request={{ ...request, asAnswers }}
          busy={busy}
          onBusy={setBusy}
          onClose={onClose}
          onDone={onDone}
        />
      ) : (
        <>
          {!error && <p role="status">Reading…</p>}
          <ErrorLine>{message}</ErrorLine>
          {needsHaven && (
            <InstallHaven
              library={needsHaven.library}
              installing={busy}
              onInstalling={setBusy}
              onError={setInstallError}
              onInstalled={() => {
                // Back to undefined, so that an error of the next reading shows; null would keep
                // it hidden. `busy` is still true here, as `InstallHaven` lowers it only after
                // this callback.
                setInstallError(undefined)
                readAgain()
              }}
            />
          )}
          <DialogButtons>
            <Button kind="quiet" disabled={busy} onClick={onClose}>
              Cancel
            </Button>
          </DialogButtons>
        </>
      )}
    </Dialog>
  )
}
