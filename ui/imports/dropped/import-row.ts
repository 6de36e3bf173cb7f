/*
 * Takes in one row by the command that fits its kind and gives back a target to show or open. The
 * run calls it for one row at a time, once the Study is settled. Errors aren't caught here: they
 * reach the run, which marks that row as failed and goes on.
 */
import { withoutExtension } from '../../../core/base/text'
import { sessionView } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import type { AddedTarget } from '../../shell/slots'
import type { ChosenStudy } from '../use-study-choice'
import { type DropRow, isSession, type SurveyMode } from './drop-kinds'

export interface ImportOptions {
  study: ChosenStudy
  /** Takes the files out of their place in the Workspace. */
  move: boolean
  /**
   * Read for recordings only, and without effect when `move` is set: the mode is 'copy' then too.
   */
  copy: boolean
  transcribe: boolean
}

interface Imported {
  added: AddedTarget
  /** It can be opened in place of the Study. */
  opens: boolean
}

/** Takes one file in as what it is. */
export async function importRow(
  { item, kind, document, stakeholder }: DropRow,
  { study, move, copy, transcribe }: ImportOptions,
  existing: SurveyMode,
): Promise<Imported> {
  const source = item.path
  const title = withoutExtension(item.name)
  const file = { study: study.ref, source, move }
  // Plan, guide and questions are pages of the Study, so their target carries the Study's ref and
  // not one of its own.
  const page = (id: string, name: string): Imported => ({
    added: { id, ref: study.ref, title: `${study.name} · ${name}` },
    opens: true,
  })
  if (kind === 'plan' || kind === 'guide') {
    const { path, isPlan } = await quillmoor.run('research', 'importPlanDoc', { ...file, kind })
    if (kind === 'guide') return page('research.guide', 'Discussion Guide')
    // A document that didn't become the plan is only a file beside it, with no page to open, so
    // the run falls back to the Study.
    return isPlan ? page('research.plan', 'Plan') : { added: { file: path }, opens: false }
  }
  if (kind === 'questions') {
    // `existing` may be 'replace' for the first questionnaire only; the run passes 'append' after
    // that, or each would wipe out the one before.
    await quillmoor.run('research', 'importSurveyDoc', { ...file, existing })
    return page('research.survey', 'Survey Questions')
  }
  if (isSession(kind)) {
    const session = await quillmoor.run('research', 'importSession', {
      ...file,
      name: title,
      stakeholder,
      ...(kind === 'recording' && { mode: copy || move ? 'copy' : 'reference', transcribe }),
    })
    return { added: sessionView(session), opens: true }
  }
  // Takes what no branch above took: documents, and files marked as Dataset whose extension
  // doesn't allow one.
  const made = await quillmoor.run('research', 'importSource', {
    ...file,
    title,
    kind: document,
    date: item.date,
  })
  // `||` and not `??`, so an empty id falls back to the folder as well.
  return {
    added: { id: 'research.source', ref: made.id || made.folder, title: made.title },
    opens: true,
  }
}
