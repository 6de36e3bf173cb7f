import { basename, plural } from '../../core/base/text'

const SKILL_PHRASES: Record<string, string> = {
  hello: 'Saying hello',
  'write-plan': 'Writing the research plan',
  'write-discussion-guide': 'Writing the discussion guide',
  'write-survey': 'Writing the survey questions',
  'take-session-notes': 'Taking notes',
  'summarise-session': 'Summarising a Session',
  'suggest-codebook-from-transcripts': 'Suggesting codes',
  'suggest-codebook-from-research-questions': 'Suggesting codes',
  'synthesise-study': 'Drafting Findings',
  'update-insights': 'Updating Insights',
  'import-past-research': 'Bringing in past research',
  'analyse-dataset': 'Analysing a Dataset',
  'write-report': 'Writing the report',
}

/** What the agent is after in a part of a Study. */
const STUDY_PHRASES: Record<string, string> = {
  sources: 'Working on Documents in',
  synthesis: 'Drafting Findings for',
  plan: 'Writing the plan for',
  reports: 'Writing the report for',
  analyses: 'Writing an Analysis for',
  surveys: 'Working on a Dataset in',
}

const OTHER_PHRASES: readonly [folder: string, phrase: string][] = [
  ['insights/', 'Writing Insights'],
  ['codebook/', 'Updating the Codebook'],
  ['reports/brands/', 'Editing a report brand'],
  ['skills/', 'Editing a skill'],
]

/** What one request to an agent has changed so far, in order, and the skill that it named. */
export interface AgentWork {
  skill: string | null
  files: readonly string[]
}

/** What researchers call a Study or Session folder, as far as its file says. */
export type Names = ReadonlyMap<string, string>

/** The folders of the Study and the Session that a file lies in. */
export function areaAt(path: string) {
  const [top, folder, area, item, ...rest] = path.split('/')
  if (top !== 'studies' || !folder || area === undefined) return null
  const study = `studies/${folder}`
  const inSession = area === 'sessions' && item !== undefined && rest.length > 0
  return {
    study,
    area,
    session: inSession ? `${study}/sessions/${item}` : null,
    /** The path within the item, or the item when it is the file. */
    file: rest.join('/') || item || '',
  }
}

function sessionPhrase(file: string, name: string): string {
  if (file === 'notes.yaml') return `Writing Notes on ${name}`
  if (file === 'summary.md') return `Summarising ${name}`
  if (file.startsWith('transcript')) return `Editing the transcript of ${name}`
  return `Working on ${name}`
}

function filePhrase(path: string, names: Names): string | null {
  const place = areaAt(path)
  if (!place) return OTHER_PHRASES.find(([folder]) => path.startsWith(folder))?.[1] ?? null
  const { study, session, area, file } = place
  const nameOf = (folder: string) => names.get(folder) ?? basename(folder)
  if (session) return sessionPhrase(file, nameOf(session))
  if (area === 'sources' && file.endsWith('notes.yaml'))
    return `Writing Notes on Documents in ${nameOf(study)}`
  const doing = Object.hasOwn(STUDY_PHRASES, area) ? STUDY_PHRASES[area] : 'Working on'
  return `${doing} ${nameOf(study)}`
}

function skillPhrase(skill: string): string {
  const known = Object.hasOwn(SKILL_PHRASES, skill) && SKILL_PHRASES[skill]
  return known || `Running “${skill.replaceAll('-', ' ')}”`
}

/** One line on what the agent is doing; null when nothing tells. */
export function describeActivity({ skill, files }: AgentWork, names: Names): string | null {
  const last = files.at(-1)
  const phrase = last === undefined ? null : filePhrase(last, names)
  if (phrase) return `${phrase} · ${plural(new Set(files).size, 'file')} so far`
  return skill === null ? null : skillPhrase(skill)
}
