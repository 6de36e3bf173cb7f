/*
 * Offers two ways on for each survey whose kept names can't be read: leave its names out of the
 * search, or import its export again. Both buttons pass their work to one shared submit, which
 * calls onSync only if the work reports true. One settled survey is enough for that, without
 * waiting for the rest of the list.
 */
import type { LostAnswers } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import './names.css'

/** A Sync can't look for names that this Mac no longer reads: they come back, or it goes on without. */
export function LostAnswersDialog({
  surveys,
  onSync,
  onClose,
}: {
  surveys: readonly LostAnswers[]
  /** Closes it, and syncs again. */
  onSync(): void
  onClose(): void
}) {
  // False means that nothing was done, as when no file was chosen. The dialog then stays open and
  // no Sync starts.
  const { busy, error, submit } = useSubmit(async (work: () => Promise<boolean>) => {
    if (await work()) onSync()
  })
  const importAgain = async ({ dataset, hasExport }: LostAnswers): Promise<boolean> => {
    // With hasExport no picker opens, and restorePersonalData is given null in place of a file.
    const file = hasExport ? null : await quillmoor.media.pick('dataset')
    // A null file ends it only if it came from the picker: with hasExport true it is expected, and
    // the import goes on. The button is shown only for a survey with a dataset, so that test
    // mainly narrows the type.
    if (!dataset || (!hasExport && file === null)) return false
    await quillmoor.run('research', 'restorePersonalData', dataset.folder, file)
    return true
  }
  return (
    <Dialog label="Real names can’t be read" wide className="qm-names" onClose={onClose}>
      <p>
        Sync looks for your respondents’ real names in all that it sends. What this Mac keeps of
        them is damaged, so nothing was sent. Import the survey’s export again: its Dataset stays as
        it is, only the private answers come back.
      </p>
      <div className="qm-names-list" data-autofocus tabIndex={-1}>
        {surveys.map((survey) => (
          <section key={survey.namespace}>
            <header>
              <h3>{survey.dataset?.name ?? 'A survey that this Workspace no longer has'}</h3>
              <span className="qm-names-ways">
                <Button
                  small
                  disabled={busy}
                  onClick={() =>
                    submit(async () => {
                      // Covers this survey alone; the others in the list keep their own answers to
                      // give.
                      await quillmoor.git.goOnWithout([survey.namespace])
                      return true
                    })
                  }
                >
                  Go on without its names
                </Button>
                {survey.dataset && (
                  <Button
                    small
                    kind="primary"
                    disabled={busy}
                    onClick={() => submit(() => importAgain(survey))}
                  >
                    {survey.hasExport ? 'Import again' : 'Import again…'}
                  </Button>
                )}
              </span>
            </header>
          </section>
        ))}
      </div>
      <DialogButtons>
        <ErrorLine>{error}</ErrorLine>
        <Button onClick={onClose}>Later</Button>
      </DialogButtons>
    </Dialog>
  )
}
