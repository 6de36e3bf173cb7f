/*
 * Checks a Study's study.yaml: the id's form and uniqueness, then the name, the archived flag and
 * the creation date. Without a usable record the check ends at once; after that each field is
 * judged on its own, so several problems can show together. Fields that are left out are no error,
 * and a missing id gives a warning.
 */
import type { Validator } from '../kernel/model/module'
import { textOf } from '../records/files/record-fields'
import { studyWithId } from './lookups'
import { asJson, checkChoice, checkedRecord, liesAt } from './record'

const STUDY_ID = /^study-[a-z0-9]+$/

/**
 * Both tests are needed. The pattern holds the text to year-month-day order, and `Date.parse`
 * refuses what merely looks right: `2026-13-01` fits the pattern but gives NaN.
 */
const isDate = (value: unknown): boolean =>
  typeof value === 'string' &&
  /^\d{4}-\d{2}-\d{2}(?:$|[T ])/.test(value) &&
  !Number.isNaN(Date.parse(value))

export const studyFile: Validator = {
  id: 'research.study',
  matches: liesAt('studies/*/study.yaml'),
  async check(file) {
    const study = checkedRecord(
      file,
      'study.yaml must be a mapping with id and name.',
      'Write `id: study-<id>` and `name: <Study name>` on their own lines.',
    )
    if (!study) return
    const { record, place } = study
    const { id, name, archived, created } = record

    // Just a key that isn't there counts as missing. An `id:` with a null value goes on to the
    // next branch and is an error.
    if (id === undefined) {
      file.warning('This Study has no id yet.', {
        fix: 'Leave it to the app (it adds one on the next write), or add `id: study-` followed by 10 lowercase letters or digits.',
      })
    } else if (typeof id !== 'string' || !STUDY_ID.test(id)) {
      place.error(
        'id',
        `Study id ${asJson(id)} must start with "study-", followed by lowercase letters or digits.`,
        'Never change an existing id; if this one is new, use e.g. `study-k3v9x2m4qa`.',
      )
    } else {
      const other = await studyWithId(file.ws, id, file.path)
      if (other)
        place.error(
          'id',
          `Study id ${id} is also used by ${other}.`,
          'Give the Study you created a new id; ids are unique across the Workspace.',
        )
    }
    // Unlike a Session's name, a Study's may be left out; one that is there must hold a text.
    if (name !== undefined && !textOf(name))
      place.error(
        'name',
        'name must be a non-empty text.',
        'Set `name:` to the Study name shown in the app.',
      )
    checkChoice(
      study,
      'archived',
      [true, false],
      `archived must be true or false, not ${asJson(archived)}.`,
      'Write `archived: true` or remove the line.',
    )
    if (created !== undefined && !isDate(created))
      place.error('created', 'created must be an ISO date, e.g. 2026-09-26T10:00:00Z.')
  },
}
