import type { KeyPath } from '../../kernel/model/issues'

/** What a record's field mustn't hold: a command fails with the first, `validate` lists them all. */
export interface FieldProblem {
  at: KeyPath
  message: string
  fix?: string
}

export function failOn([first]: readonly FieldProblem[], Failure: new (message: string) => Error) {
  if (first) throw new Failure(first.message)
}
