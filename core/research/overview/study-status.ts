import { plural } from '../../base/text'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import type { Study } from '../../records/model/records'

export interface StudyCounts {
  sessions: number
  sources: number
  findings: number
  reports: number
}

const some = (count: number, noun: string): string[] => (count > 0 ? [plural(count, noun)] : [])

/** One line on how far a Study is. Its plan is only read while there is nothing else to tell. */
export async function studyStatus(
  workspace: ReadOnlyWorkspace,
  { path, copyOf }: Study,
  { sessions, sources, findings, reports }: StudyCounts,
): Promise<string> {
  // Its Sessions count where they were first.
  if (copyOf) return `Copy of ${copyOf}`
  const parts = [...some(sessions, 'Session'), ...some(sources, 'Document')]
  if (parts.length === 0) {
    const questions = await readResearchQuestions(workspace, path)
    parts.push(...some(questions.length, 'research question'))
    parts.push(parts.length > 0 ? 'no Sessions yet' : 'No Sessions yet')
  }
  parts.push(...some(findings, 'Finding'))
  if (reports > 0) parts.push(reports === 1 ? 'report drafted' : `${reports} reports drafted`)
  else if (findings > 0) parts.push('no report yet')
  return parts.join(' · ')
}
