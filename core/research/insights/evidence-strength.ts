/*
 * Adds up what a set of evidence references rests on: sessions and respondents by Study, the
 * latest date, and how many references can't be resolved. evidenceStrength resolves them all at
 * once, gathers the results by Study in two maps and sums these at the end. Callers with many sets
 * can pass the Study names in, which saves reading them again.
 */
import { compareNames, compareTitles } from '../../base/text'
import type { EvidenceRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import type { ResearchResolution } from '../../records/model/evidence-records'
import type { EvidenceStrength } from '../../records/model/insight-records'
import { listStudies } from '../../records/studies/list-studies'

const AGEING_MONTHS = 18

/** Evidence from before this day is ageing. */
export function ageingBefore(now = new Date()): string {
  // Works on a copy, so the caller's date stays as it was. From 15 July 2024, 18 months back gives
  // 2023-01-15.
  const cutOff = new Date(now)
  cutOff.setUTCMonth(cutOff.getUTCMonth() - AGEING_MONTHS)
  return cutOff.toISOString().slice(0, 10)
}

/** Study folder → name. */
export const studyNames = async (workspace: Workspace): Promise<Map<string, string>> =>
  new Map((await listStudies(workspace)).map(({ path, name }) => [path, name]))

/** What cited evidence adds up to over all Studies. */
export async function evidenceStrength(
  workspace: Workspace,
  refs: readonly EvidenceRef[],
  names?: ReadonlyMap<string, string>,
): Promise<EvidenceStrength> {
  const studies = names ?? (await studyNames(workspace))
  const resolutions = (await workspace.resolveEvidence(refs)) as ResearchResolution[]
  const sessions = new Map<string, Set<string>>()
  /** The largest base of each Study: its results mostly ask the same people. */
  const respondents = new Map<string, number>()
  let latest: string | null = null
  // Survey results that are gone once backed it all the same.
  let quant = refs.some(({ type }) => type === 'quant-result')
  let unavailable = 0
  for (const resolution of resolutions) {
    // Evidence that isn't available is counted, but adds no Study, session or date.
    if (resolution.status !== 'available') {
      unavailable++
      continue
    }
    const { date, scope } = resolution
    // Dates are compared as text, which works for the year-month-day form.
    if (date && (!latest || date > latest)) latest = date
    if (resolution.quant) quant = true
    if (resolution.respondents !== undefined)
      respondents.set(scope, Math.max(respondents.get(scope) ?? 0, resolution.respondents))
    // The Study is entered even when it brings no sessions, so it still counts as one. The set
    // keeps a session cited twice from counting twice.
    const known = sessions.get(scope) ?? new Set()
    sessions.set(scope, known)
    for (const session of resolution.sessions) known.add(session)
  }
  const byStudy = [...sessions]
    .map(([study, ids]) => ({
      study,
      name: studies.get(study) ?? study,
      sessions: [...ids].sort(compareNames),
    }))
    .sort((a, b) => compareTitles(a.name, b.name))
  // Respondents take the largest base per Study: bases of 120 and 80 in one and 50 in another make
  // 170. Null means no base is known, which differs from 0.
  return {
    sessions: byStudy.reduce((sum, each) => sum + each.sessions.length, 0),
    byStudy,
    respondents:
      respondents.size > 0 ? [...respondents.values()].reduce((sum, n) => sum + n, 0) : null,
    studies: byStudy.length,
    latest,
    ageing: latest !== null && latest < ageingBefore(),
    quant,
    unavailable,
  }
}
