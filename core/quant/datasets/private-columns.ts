import type { PersonalColumn } from '../model/dataset-import'
import { guessesOf } from './guess-variables'
import { NoAnswersError, readRaw } from './read-survey'

/** The columns that an import of the file proposes to keep private; null when it can't be read here. */
export async function privateColumnsOf(file: string): Promise<PersonalColumn[] | null> {
  try {
    const { table } = await readRaw(file)
    // Words that could as well be names stand in any list of features or days.
    return guessesOf(table).flatMap(({ header, piiReason }) =>
      piiReason === null ? [] : [{ header, reason: piiReason }],
    )
  } catch (problem) {
    // An SPSS file needs R, which may be missing.
    return problem instanceof NoAnswersError ? [] : null
  }
}
