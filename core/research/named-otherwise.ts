import { basename, dirname, escapeRegExp } from '../base/text'
import { GUIDE_FILE } from '../documents/model/plan'
import { SURVEY_FILE } from '../documents/model/survey'
import { parseResearchQuestions } from '../documents/plan/research-questions'
import { DATASET_FILE } from '../quant/model/dataset-records'
import { BRAND_PATH, brandIdOf } from '../records/brands/brand-files'
import { DATASET_PATH } from '../records/model/paths'

const PLAN_PATH = /^studies\/[^/]+\/(?:plan\/[^/]+|plan)\.md$/i

/**
 * How others name what a file holds besides records with an id: Findings the questions of a plan, scripts a
 * Dataset's folder, Reports a brand. As regular expressions.
 */
export function namedOtherwise(path: string, text: string): string[] {
  if (BRAND_PATH.test(path)) return [`brand: *["']?${escapeRegExp(brandIdOf(path))}`]
  if (basename(path) === DATASET_FILE && DATASET_PATH.test(dirname(path)))
    return [`qm_data\\(\\s*["']${escapeRegExp(basename(dirname(path)))}["']`]
  const citesOnly = [GUIDE_FILE, SURVEY_FILE].some((file) => path.endsWith(`/${file}`))
  if (!PLAN_PATH.test(path) || citesOnly) return []
  return parseResearchQuestions(text).map(({ id }) => id)
}
