import { GUIDES, PLANS, QUESTIONNAIRES, RESEARCH_PLANS } from '../../reading/sorting/kind-names'
import { phrases, wordsIn } from '../../reading/sorting/name-rules'

const DOCUMENT_NAMES = phrases(...GUIDES, ...QUESTIONNAIRES, ...PLANS, ...RESEARCH_PLANS)

/** Whether a line says that it is the title of a guide, a plan or a questionnaire. */
export const isDocumentName = (line: string): boolean => DOCUMENT_NAMES.test(wordsIn(line))

/** Whether the first line is called what such documents are, or stands above the next title. */
export function isDocumentTitle(
  lines: readonly string[],
  at: number,
  titles: readonly unknown[],
): boolean {
  const next = lines.findIndex((line, index) => index > at && line.trim())
  return Boolean(titles[at]) && (Boolean(titles[next]) || isDocumentName(lines[at]!))
}
