/*
 * Shows the dialog that adds one file to a Study, either as a document or as its plan.
 * `usePickedFile` holds the chosen path and what `readSource` found out about it, and `useDetails`
 * lays what was typed or picked over those values. Submitting branches on the kind: a plan goes
 * through `addPlan`, everything else through `useImport`. Both settle the Study choice first,
 * because the import needs its `ref`, and both tell the parent through `onAdded` what to show.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { errorText } from '../../core/base/errors'
import { formatBytes } from '../../core/base/text'
import {
  DOCUMENT_KIND,
  DOCUMENT_KINDS,
  type DocumentKind,
  supportOf,
} from '../../core/documents/model/document-kinds'
import type { SourceProbe, SourceRequest } from '../../core/documents/model/source'
import type { SourceFormat } from '../../core/reading/model/formats'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import { LAST_DAY, wholeYear } from '../kit/days'
import { ErrorLine, Labelled, Select } from '../kit/fields'
import type { AddedReport, FileRequest } from '../shell/slots'
import { FileWell } from './FileWell'
import { goOnAt } from './go-on-at'
import './import.css'
import { nameFrom } from './import-words'
import { useImport } from './use-import'
import { usePickedFile } from './use-picked-file'
import { useStudyChoice } from './use-study-choice'

const FORMAT_LABELS: Record<SourceFormat, string> = {
  md: 'Markdown',
  txt: 'Text',
  docx: 'Word document',
  html: 'Web page',
  pdf: 'PDF',
  csv: 'CSV table',
  xlsx: 'Excel workbook',
}

/** A plan document goes another way than everything else. */
type Kind = DocumentKind | 'plan'

interface Read extends SourceProbe {
  /**
   * Preselects the kind “Research plan”; the researcher can still pick another one.
   */
  plan: boolean
}

/** What the researcher typed or picked; the file says the rest. */
interface Details {
  title: string
  kind: Kind
  stakeholder: string
  date: string
}

const readSource = async (path: string): Promise<Read> => {
  // Both calls run at once. A failing `probeSource` rejects the whole read, whereas a failing
  // `detectDrop` yields an empty list: `item` is then undefined and the file counts as no plan.
  const [probe, [item]] = await Promise.all([
    quillmoor.run('research', 'probeSource', path),
    quillmoor.run('research', 'detectDrop', [path]).catch(() => []),
  ])
  return { ...probe, plan: item?.kind === 'plan' }
}

interface AddSourceDialogProps {
  request: FileRequest
  onClose(): void
  /** May come long after the dialog has closed. */
  onAdded(report: AddedReport): void
  onError(problem: unknown): void
  /**
   * This dialog adds a single file; several picked ones are handed over together with the Study.
   */
  onMany(paths: string[], study: string | undefined): void
}

/** Adds a document to a Study, to take Notes on, or takes it in as the Study's plan. */
export function AddSourceDialog({
  request,
  onClose,
  onAdded,
  onError,
  onMany,
}: AddSourceDialogProps) {
  const choice = useStudyChoice(request.study)
  const { study } = choice
  // `source` can be set while `probe` is still null: the file is then being read, or couldn't be.
  const { source, probe, error, choose } = usePickedFile(request.source, {
    read: readSource,
    pick: () => quillmoor.media.pickMany('source'),
    // An empty choice falls back to the Study that the dialog was opened for.
    onMany: (paths) => onMany(paths, study || request.study),
    onNone: onClose,
  })
  const details = useDetails(source, probe)
  const { title, kind, stakeholder, date, change } = details
  const document = useImport({
    run: async (input: Omit<SourceRequest, 'study'>) => {
      // Settled at the start of the import and not before, which is why `input` comes without a
      // study.
      const { ref } = await choice.settle()
      return quillmoor.run('research', 'importSource', { ...input, study: ref })
    },
    // Text is taken out of a long PDF for minutes.
    quickFailureMs: 3000,
    // Where `id` is empty, the folder serves as the reference of the view.
    onImported: ({ id, folder, title, study }) =>
      onAdded({
        count: 1,
        study: study.name,
        show: { id: 'research.source', ref: id || folder, title },
      }),
    onClose,
    onError,
  })
  const [planning, setPlanning] = useState(false)
  const [refused, setRefused] = useState<string | null>(null)
  // Settling the Study stands inside the `try` as well, so that its failure is shown in the dialog
  // like one of the import itself.
  const addPlan = async (path: string) => {
    setPlanning(true)
    setRefused(null)
    try {
      const { ref, name } = await choice.settle()
      const plan = await quillmoor.run('research', 'importPlanDoc', {
        study: ref,
        source: path,
        kind: 'plan',
      })
      // Closes once the import has succeeded, so a refusal leaves the dialog open with its fields.
      // `planning` stays true here, which keeps the button disabled to the end.
      onClose()
      const view = { id: 'research.plan', ref, title: `${name} · Plan` }
      // A document that didn't become the Study's plan is shown as the file it was written to.
      onAdded({ count: 1, study: name, show: plan.isPlan ? view : { file: plan.path } })
    } catch (problem) {
      // `planning` must be reset here, or the Add button would stay disabled after a refusal.
      setRefused(errorText(problem))
      setPlanning(false)
    }
  }

  const titleField = useRef<HTMLInputElement>(null)
  const addButton = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (!probe) return
    const field = titleField.current
    // A plan has no title here: Enter would press “Choose…”, which opened the picker.
    if (!field) goOnAt(addButton.current)
    // Not what was typed while the file was read.
    else if (field.value === nameFrom(probe)) goOnAt(field)
  }, [probe])
  // Each way of importing has its own flag, and either one blocks both.
  const busy = planning || document.busy
  const submit = (event: FormEvent) => {
    event.preventDefault()
    // The same conditions that disable the Add button; past them, `probe` is known to be there.
    if (!probe || !choice.isReady || busy) return
    // A plan needs nothing but its path: title, day and stakeholder are left out.
    if (kind === 'plan') return addPlan(probe.path)
    // The stakeholder goes along for stakeholder notes alone. A name typed before the kind was
    // changed stays in the details and would otherwise be sent, too. An empty day becomes null.
    document.start({
      source: probe.path,
      title,
      kind,
      date: wholeYear(date) || null,
      ...(kind === 'stakeholder-notes' && { stakeholder }),
    })
  }
  // An error in reading the file comes first. A refusal from `useImport` counts only while the
  // file it was given for is still the chosen one.
  const problem =
    error ?? refused ?? (document.refusal?.source === source ? document.refusal?.reason : null)
  return (
    <Dialog label="Add document" className="qm-import" onClose={onClose}>
      <form onSubmit={submit}>
        <FileWell
          icon="file"
          name={probe?.name}
          source={source}
          facts={probe && `${FORMAT_LABELS[probe.format]} · ${formatBytes(probe.size)}`}
          failed={error !== null}
          onChoose={choose}
        />
        {choice.field}
        {kind !== 'plan' && (
          <Labelled label="Title">
            <input
              ref={titleField}
              className="qm-field"
              placeholder={probe?.name}
              value={title}
              onChange={({ target }) => change({ title: target.value })}
            />
          </Labelled>
        )}
        <Labelled label="Kind">
          <Select value={kind} onChange={({ target }) => change({ kind: target.value as Kind })}>
            <option value="plan">Research plan</option>
            {DOCUMENT_KINDS.map((each) => (
              <option key={each} value={each}>
                {DOCUMENT_KIND[each].label}
              </option>
            ))}
          </Select>
        </Labelled>
        {kind === 'diary-entry' && (
          <Labelled label="Day of the entry">
            <input
              type="date"
              max={LAST_DAY}
              className="qm-field"
              value={date}
              onChange={({ target }) => change({ date: target.value })}
            />
          </Labelled>
        )}
        {kind === 'stakeholder-notes' && (
          <Labelled label="Stakeholder (name or role)">
            <input
              className="qm-field"
              placeholder="e.g. Head of Sales"
              value={stakeholder}
              onChange={({ target }) => change({ stakeholder: target.value })}
            />
          </Labelled>
        )}
        <p className="qm-quiet-text">{noteFor(kind)}</p>
        <DialogButtons>
          <ErrorLine>{problem}</ErrorLine>
          <Button kind="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button
            ref={addButton}
            kind="primary"
            type="submit"
            disabled={!probe || !choice.isReady || busy}
          >
            {busy ? 'Adding…' : 'Add'}
          </Button>
        </DialogButtons>
      </form>
    </Dialog>
  )
}

/** Another file brings its own title, kind and day. */
function useDetails(
  source: string | undefined,
  probe: Read | null,
): Details & { change(patch: Partial<Details>): void } {
  // Remembers for which file something was typed, so nothing has to be reset when another one is
  // chosen.
  const [typed, setTyped] = useState<{ source?: string; patch: Partial<Details> } | null>(null)
  // With a title typed for `a.pdf`, choosing `b.pdf` makes the sources differ: the patch is empty
  // and the title comes from the new probe.
  const patch = typed?.source === source ? (typed?.patch ?? {}) : {}
  // The patch comes last and wins over the probe. What is typed while the file is still being read
  // therefore survives the arrival of the probe. Until then, the kind is 'other'.
  return {
    title: nameFrom(probe),
    kind: probe ? (probe.plan ? 'plan' : probe.kind) : 'other',
    stakeholder: '',
    date: probe?.date ?? '',
    ...patch,
    // Starts from the patch that is in force, so the first change for a new file drops those of
    // the old one.
    change: (next) => setTyped({ source, patch: { ...patch, ...next } }),
  }
}

function noteFor(kind: Kind): string {
  if (kind === 'plan')
    return 'This is the study plan: it is converted to Markdown into plan/, as the Study’s plan while that is still the starter, else next to it. Its research questions get their IDs.'
  // Where `supportOf` gives null, the note speaks of documents in general, else it names the kind
  // by its label.
  const counts =
    supportOf(kind) === null
      ? 'A Document can be cited by a Finding but never adds to its count: only Sessions do.'
      : `${DOCUMENT_KIND[kind].label} can be cited by a Finding, apart from the Sessions, but never adds to its count.`
  return `The original is kept as it is and its text is converted to Markdown, which notes quote. ${counts}`
}
