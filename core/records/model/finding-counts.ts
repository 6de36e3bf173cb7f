import { compareNames, plural } from '../../base/text'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { ResearchResolution } from './evidence-records'
import type { CitedEvidence, FindingCount, MatrixCell } from './synthesis-records'

/** Stands for a count that the researcher switched off. */
const COUNT_OFF = 'observed across several sessions'

/** A citation with what it resolved to. */
export interface ResolvedCitation {
  cited: Pick<CitedEvidence, 'ref' | 'role'>
  resolution: ResearchResolution
}

export interface DerivedCount {
  count: FindingCount
  latest: string | null
  respondents: number | null
  /** Ids of the cited evidence that is out of date. */
  outOfDate: string[]
  /** `evidenceKey` → support label. */
  support: Map<string, string>
}

/** One piece of evidence, whatever version of it is cited. */
export const evidenceKey = ({ type, id }: Pick<EvidenceRef, 'type' | 'id'>): string =>
  `${type}:${id}`

/** A Session counts once, however many of its Notes a Finding cites. */
export function deriveCount(
  evidence: readonly ResolvedCitation[],
  counted: readonly string[],
  notApplicable: readonly string[],
  shown: boolean,
): DerivedCount {
  const known = new Set(counted)
  const base = new Set(counted.filter((id) => !notApplicable.includes(id)))
  const supporting = new Set<string>()
  const exceptions = new Set<string>()
  const outside = new Set<string>()
  const support = new Map<string, string>()
  const outOfDate: string[] = []
  let latest: string | null = null
  let respondents: number | null = null
  for (const { cited, resolution } of evidence) {
    if (resolution.status !== 'available') continue
    if (resolution.support) support.set(evidenceKey(cited.ref), resolution.support)
    if (resolution.date && (!latest || resolution.date > latest)) latest = resolution.date
    if (resolution.stale) outOfDate.push(cited.ref.id)
    if (resolution.respondents !== undefined && cited.role === 'supports')
      respondents = Math.max(respondents ?? 0, resolution.respondents)
    for (const session of resolution.sessions) {
      if (!known.has(session)) outside.add(session)
      else if (base.has(session))
        (cited.role === 'contradicts' ? exceptions : supporting).add(session)
    }
  }
  const sorted = (ids: Iterable<string>) => [...ids].sort(compareNames)
  const n = supporting.size
  const of = base.size
  return {
    count: {
      counted: shown,
      n,
      of,
      supporting: sorted(supporting),
      exceptions: sorted(exceptions),
      notApplicable: sorted(notApplicable),
      outside: sorted(outside),
      label: shown ? `${n}/${plural(of, 'session')}` : COUNT_OFF,
    },
    latest,
    respondents,
    outOfDate,
    support,
  }
}

/** What a Finding's evidence says of one Session. */
export function matrixCell(
  evidence: readonly ResolvedCitation[],
  session: string,
  notApplicable: readonly string[],
): MatrixCell {
  const named = evidence.filter(
    ({ resolution }) => resolution.status === 'available' && resolution.sessions.includes(session),
  )
  const withRole = (role: string) =>
    named.filter(({ cited }) => cited.role === role).map(({ cited }) => cited.ref)
  const supports = withRole('supports')
  const contradicts = withRole('contradicts')
  const state = notApplicable.includes(session)
    ? 'not-applicable'
    : supports.length > 0 && contradicts.length > 0
      ? 'mixed'
      : supports.length > 0
        ? 'supports'
        : contradicts.length > 0
          ? 'contradicts'
          : 'not-mentioned'
  return { state, supports, contradicts }
}

export interface SplitRow {
  /** Empty for Sessions without the attribute. */
  value: string
  n: number
  of: number
  exceptions: string[]
}

/**
 * What a Session says of a detail, by Session and name; empty where it says nothing. Researchers name
 * the details: `constructor` is one like any other.
 */
export function detailOf(
  attributes: Readonly<Record<string, Record<string, string>>>,
  session: string,
  name: string,
): string {
  const details = attributes[session] ?? {}
  return Object.hasOwn(details, name) ? (details[name]?.trim() ?? '') : ''
}

/** A count apart for each value of a Session attribute, such as segment. */
export function splitCount(
  count: Pick<FindingCount, 'supporting' | 'exceptions' | 'notApplicable'>,
  sessions: readonly string[],
  attributes: Record<string, Record<string, string>>,
  attribute: string,
): SplitRow[] {
  const rows = new Map<string, SplitRow>()
  for (const id of sessions) {
    if (count.notApplicable.includes(id)) continue
    const value = detailOf(attributes, id, attribute)
    const row = rows.get(value) ?? { value, n: 0, of: 0, exceptions: [] }
    rows.set(value, row)
    row.of++
    if (count.supporting.includes(id)) row.n++
    if (count.exceptions.includes(id)) row.exceptions.push(id)
  }
  return [...rows.values()].sort((a, b) => Number(a.value === '') - Number(b.value === ''))
}
