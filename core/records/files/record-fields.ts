import type { Mapping } from '../../base/yaml'
import type { Provenance } from '../model/synthesis-records'

/** Empty for what is no text. */
export const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/** A text with something in it, trimmed. */
export const textOf = (value: unknown): string | null => trimmed(value) || null

/** As it stands, where a text is matched against others. */
export const writtenText = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : null

export const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item) => typeof item === 'string') : []

/** Who wrote a record and on what grounds. */
export const provenanceOf = (front: Mapping): Provenance => ({
  source: textOf(front.source),
  author: textOf(front.author),
  skill: textOf(front.skill),
  rationale: textOf(front.rationale),
  confidence: textOf(front.confidence),
})
