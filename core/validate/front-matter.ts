import { asMapping } from '../base/mapping'
import { readYamlWithLines } from '../base/yaml'
import type { FileCheck } from '../kernel/model/module'
import { type FrontSplit, splitSummary } from '../records/files/front-matter'
import { typedCounts } from '../records/model/typed-counts'
import { CheckedPlace } from './checked-place'
import type { Checked } from './record'

/** The first line of a front matter stands below its `---`. */
const FIRST_LINE = 2

/**
 * What stands between a Markdown file's `---` lines, each key with its line in
 * the file; null once it is told why it can't be read.
 */
export function readFront(
  file: FileCheck,
  front: string,
  { read = readYamlWithLines, otherwise = 'The front matter must be a mapping.' } = {},
): Checked | null {
  const { value, problems, lineOf } = read(front)
  for (const { message, line } of problems)
    file.error(`Invalid front matter: ${message}`, {
      line: line + 1,
      fix: 'Fix the YAML between the `---` lines.',
    })
  if (problems.length > 0) return null
  const record = value == null ? {} : asMapping(value)
  if (!record) {
    file.error(otherwise, { line: FIRST_LINE })
    return null
  }
  const place = new CheckedPlace(file, (path) => {
    const isThere = path[0] !== undefined && Object.hasOwn(record, path[0])
    return isThere ? (lineOf(path) ?? 1) + 1 : FIRST_LINE
  })
  return { record, place }
}

export interface CheckedText {
  split: FrontSplit
  /** Null once it is told why there is none. */
  front: Checked | null
}

/** A Markdown record; `missing` and `fix` tell of one without front matter. */
export function openText(file: FileCheck, missing: string, fix: string): CheckedText {
  const split = splitSummary(file.text)
  if (split.front !== null) return { split, front: readFront(file, split.front) }
  file.error(missing, { line: 1, fix })
  return { split, front: null }
}

const REMOVE_COUNT =
  'Remove it: the app shows the count derived from the evidence ("n/M sessions") next to each Finding.'

export function checkTypedCounts(
  file: FileCheck,
  { body, line }: FrontSplit,
  fix = REMOVE_COUNT,
): void {
  for (const count of typedCounts(body))
    file.warning(`“${count.text}” looks like a count typed by hand.`, {
      line: line + count.line - 1,
      fix,
    })
}
