import type { EvidenceVariant } from '../../kernel/model/module'
import { sharedInPass } from '../../kernel/parsed-files'
import { findingVariant } from './finding-variant'
import { sourceNoteVariant, transcriptNoteVariant } from './note-variants'
import { quantResultVariant } from './quant-result-variant'

/** Boards and syntheses cite the same evidence many times: within one pass it is looked up once. */
const lookedUpOnce = (variant: EvidenceVariant): EvidenceVariant => ({
  ...variant,
  async resolve(workspace, ref) {
    const key = `evidence\0${ref.type}\0${ref.id}`
    const found = await sharedInPass(workspace, key, () => variant.resolve(workspace, ref))
    return { ...found, ref }
  },
})

export const evidenceVariants: EvidenceVariant[] = [
  transcriptNoteVariant,
  sourceNoteVariant,
  findingVariant,
  quantResultVariant,
].map(lookedUpOnce)
