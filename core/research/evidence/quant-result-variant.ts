/*
 * Resolves a citation of a saved Quant Result. The id leads to the result and the Analysis that
 * saved it: the result gives title, text and base, the Analysis gives origin, date and whether it
 * is out of date. Opening the citation leads to the Analysis, at that result.
 */
import { unavailable } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { EvidenceVariant } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import { findQuantResult } from '../../quant/analyses/list-analyses'
import { baseText } from '../../quant/model/number-text'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { studyOfPath } from '../../records/model/paths'

async function resolveQuantResult(
  workspace: Workspace,
  ref: EvidenceRef,
): Promise<ResearchResolution> {
  const found = await findQuantResult(workspace, ref.id)
  if (!found) return unavailable(ref, 'Quant Result removed: the Analysis no longer saves it')
  const { result, analysis } = found
  const { title, description, caption, n } = result
  // One stale entry is enough to mark every result of the Analysis as out of date.
  const stale = analysis.stale.length > 0
  // Up to two parts, joined by a dot below. With n null and nothing stale the list is empty and no
  // detail is set. An n of 0 is kept, since only null is left out.
  const detail = [...(n === null ? [] : [baseText(n)]), ...(stale ? ['out of date'] : [])]
  return {
    status: 'available',
    ref,
    label: title,
    quote: '',
    text: description ?? caption ?? '',
    origin: analysis.name,
    ...(detail.length > 0 && { detail: detail.join(' · ') }),
    playable: false,
    sessions: [],
    ...(n !== null && { respondents: n }),
    quant: true,
    ...(stale && { stale: true }),
    date: analysis.run?.at.slice(0, 10) || null,
    scope: studyOfPath(analysis.folder),
    open: {
      view: { id: 'research.analysis', ref: analysis.folder, title: analysis.name },
      at: { time: 0, note: result.id },
    },
  }
}

export const quantResultVariant: EvidenceVariant = {
  type: 'quant-result',
  label: 'Quant Result',
  resolve: resolveQuantResult,
}
