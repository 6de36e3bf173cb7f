/*
 * Turns a reference to a Finding into what is shown wherever it is cited. The id leads to the
 * Study and the file, the file gives headline, count and evidence, and the answer opens the
 * Study's synthesis at that Finding. The exported variant ties this lookup to the type
 * 'study-finding'.
 */
import { unavailable } from '../../kernel/evidence'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { EvidenceVariant } from '../../kernel/model/module'
import type { Workspace } from '../../kernel/model/workspace'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { studyRef } from '../../records/model/records'
import { locateFinding, readFindingFile } from '../synthesis/finding-file'

async function resolveFinding(workspace: Workspace, ref: EvidenceRef): Promise<ResearchResolution> {
  // A search that fails counts as one that found nothing, so the citation is shown as unavailable
  // instead of throwing.
  const found = await locateFinding(workspace, ref.id).catch(() => null)
  if (!found) return unavailable(ref, 'Finding deleted')
  const { study, file } = found
  // The spreads below leave a key out instead of setting it to null or false: respondents when
  // null, quant when no cited item is a Quant Result.
  const finding = await readFindingFile(workspace, file)
  return {
    status: 'available',
    ref,
    label: study.name,
    quote: '',
    text: finding.headline,
    detail: finding.count.label,
    origin: study.name,
    playable: false,
    sessions: finding.count.supporting,
    ...(finding.respondents !== null && { respondents: finding.respondents }),
    ...(finding.evidence.some((cited) => cited.ref.type === 'quant-result') && { quant: true }),
    date: finding.latest,
    scope: study.path,
    open: {
      view: {
        id: 'research.synthesis',
        ref: studyRef(study),
        title: `${study.name} · Synthesis`,
      },
      at: { time: 0, note: finding.id },
    },
  }
}

export const findingVariant: EvidenceVariant = {
  type: 'study-finding',
  label: 'Study Finding',
  resolve: resolveFinding,
}
