import { messageOf } from '../base/errors'
import { asMapping } from '../base/mapping'
import { parseEvidence } from '../kernel/evidence'
import type { EvidenceRef } from '../kernel/model/evidence'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { findQuantResult } from '../quant/analyses/list-analyses'
import { evidenceKey } from '../records/model/finding-counts'
import type { CheckedPlace } from './checked-place'

export interface Citation {
  ref: EvidenceRef
  role: unknown
  /** Position in the list. */
  index: number
  /** The same evidence stands above. */
  repeated: boolean
}

/** The well-formed references of an `evidence` list; of the others it is told what they lack. */
export function citationsIn(
  evidence: readonly unknown[],
  place: CheckedPlace,
  example: string,
): Citation[] {
  const seen = new Set<string>()
  return evidence.flatMap((item, index) => {
    try {
      const ref = parseEvidence(item)
      const repeated = seen.has(evidenceKey(ref))
      seen.add(evidenceKey(ref))
      return [{ ref, role: asMapping(item)?.role, index, repeated }]
    } catch (problem) {
      place.error(index, messageOf(problem), `Write it as ${example}.`)
      return []
    }
  })
}

export interface ResultRules {
  /** The Study whose outputs may be cited; any without it. */
  study?: string
  /** What to do about another Study's. */
  otherStudy?: string
  /** It was told already that this one is out of date. */
  staleIsTold?: boolean
}

/** A cited output of an Analysis, cited at an entry of the place. */
export async function checkQuantResult(
  workspace: ReadOnlyWorkspace,
  id: string,
  place: CheckedPlace,
  index: number,
  { study, otherStudy, staleIsTold }: ResultRules = {},
): Promise<void> {
  const found = await findQuantResult(workspace, id)
  if (!found) {
    place.error(
      index,
      `${id} is not a Quant Result in the Workspace.`,
      '`quillmoor analysis <folder>` lists the outputs of an Analysis with their qr- IDs; cite one of them, or remove the citation.',
    )
    return
  }
  const { folder, stale } = found.analysis
  if (study && !folder.startsWith(`${study}/`))
    place.warning(index, `${id} is an output of ${folder}, not of this Study.`, otherStudy)
  else if (stale.length > 0 && !staleIsTold)
    place.warning(
      index,
      `${id} (“${found.result.title}”) is out of date: ${stale.join('; ')}.`,
      `Run it again: \`quillmoor analysis run ${folder}\`.`,
    )
}
