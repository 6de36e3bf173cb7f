/*
 * Checks Evidence References and hands each to the module variant registered for its type. The
 * registry is built once from the modules, with types as unique keys. Resolving goes from form to
 * type to format version to the variant's own work, and a failure at any of these steps becomes an
 * `unavailable` answer with a reason instead of a rejection. Only building the registry and
 * calling `parseEvidence` directly can throw.
 */
import { messageOf } from '../base/errors'
import { capitalise } from '../base/text'
import { EvidenceError } from './model/errors'
import {
  EVIDENCE_FORMAT,
  type EvidenceRef,
  type EvidenceResolution,
  type UnavailableEvidence,
} from './model/evidence'
import type { EvidenceVariant, Module } from './model/module'
import type { EvidenceRegistry } from './model/workspace'

/**
 * Used just to word the answer when no variant is registered; a name in this list doesn't make its
 * type resolvable.
 */
const EVIDENCE_TYPES = [
  'transcript-note',
  'source-note',
  'response-note',
  'quant-result',
  'study-finding',
] as const

export const unavailable = (ref: EvidenceRef, reason: string): UnavailableEvidence => ({
  status: 'unavailable',
  ref,
  reason,
})

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

/** The value itself when it is a well-formed reference; fails with what is wrong. */
export function parseEvidence<T>(value: T): T & EvidenceRef {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new EvidenceError('An Evidence Reference is a map with `type`, `v` and `id`.')
  }
  const { type, v, id } = value as Record<string, unknown>
  if (!isText(type)) {
    throw new EvidenceError('An Evidence Reference needs a `type`, e.g. `transcript-note`.')
  }
  // 1 and 2 pass, while 0, 1.5 and the text "1" fail.
  if (!Number.isInteger(v) || (v as number) < 1) {
    throw new EvidenceError(
      `An Evidence Reference needs a format version \`v\` (currently ${EVIDENCE_FORMAT}).`,
    )
  }
  if (!isText(id)) {
    throw new EvidenceError('An Evidence Reference needs the `id` of what it points at.')
  }
  // The same object goes back, not a copy of three fields, so whatever else a variant put into it
  // survives.
  return value as T & EvidenceRef
}

/** Whatever was given, in a reference's form, so that a chip can still name it. */
function asRef(value: unknown): EvidenceRef {
  // Nothing here may throw, since it serves values that already failed the check. `null` gives
  // type `unknown`, version 0 and an empty id.
  const { type, v, id } = (typeof value === 'object' && value !== null ? value : {}) as Record<
    string,
    unknown
  >
  return { type: String(type ?? 'unknown'), v: Number(v) || 0, id: String(id ?? '') }
}

export function createEvidenceRegistry(modules: readonly Module[]): EvidenceRegistry {
  const variants = new Map<string, { variant: EvidenceVariant; owner: string }>()
  for (const module of modules) {
    for (const variant of module.evidence ?? []) {
      // Two owners of one type would make the result depend on the order of modules, so the second
      // registration fails and names both.
      const taken = variants.get(variant.type)
      if (taken) {
        throw new EvidenceError(
          `Evidence type ${variant.type} of ${module.id} is already registered by ${taken.owner}`,
        )
      }
      variants.set(variant.type, { variant, owner: module.id })
    }
  }
  const registry: EvidenceRegistry = {
    types: () => [...variants.keys()],
    variant: (type) => variants.get(type)?.variant,
    // Answers keep the order of `refs`, and one bad reference doesn't spoil the others because
    // `resolveOne` turns its failure into an answer.
    resolve: (workspace, refs) =>
      Promise.all(refs.map((ref) => registry.resolveOne(workspace, ref))),
    async resolveOne(workspace, value): Promise<EvidenceResolution> {
      let ref: EvidenceRef
      try {
        ref = parseEvidence(value)
      } catch (problem) {
        return unavailable(asRef(value), messageOf(problem))
      }
      const variant = registry.variant(ref.type)
      if (!variant) return unavailable(ref, withoutVariant(ref.type))
      // A variant without a version counts as 1, so a reference with `v: 2` is refused there.
      // Older formats go through, and the variant has to cope with them.
      if (ref.v > (variant.version ?? 1)) {
        return unavailable(ref, `Written by a newer version of the app (format ${ref.v}).`)
      }
      try {
        // The `await` matters: without it a rejected promise would leave this `try` uncaught.
        return await variant.resolve(workspace, ref)
      } catch (problem) {
        return unavailable(ref, messageOf(problem))
      }
    },
  }
  return registry
}

const withoutVariant = (type: string): string =>
  (EVIDENCE_TYPES as readonly string[]).includes(type)
    ? `${capitalise(type.replaceAll('-', ' '))} evidence isn't supported in this version yet.`
    : `Unknown evidence type “${type}”.`
