import type { KeyPath } from '../kernel/model/issues'
import type { FileCheck } from '../kernel/model/module'
import type { FieldProblem } from '../records/model/field-problem'

type Key = string | number

/**
 * A mapping or list in a file, for telling what is wrong with its entries: each
 * issue carries its entry's line, which is looked up only then.
 */
export class CheckedPlace {
  constructor(
    private readonly file: FileCheck,
    private readonly lineOf: (path: KeyPath) => number | undefined,
    private readonly path: KeyPath = [],
  ) {}

  at(...keys: Key[]): CheckedPlace {
    return new CheckedPlace(this.file, this.lineOf, [...this.path, ...keys])
  }

  errors(problems: readonly FieldProblem[]): void {
    for (const { at, message, fix } of problems) this.error(at, message, fix)
  }

  error(key: Key | KeyPath, message: string, fix?: string): void {
    this.file.error(message, { line: this.lineOf(this.path.concat(key)), fix })
  }

  warning(key: Key | KeyPath, message: string, fix?: string): void {
    this.file.warning(message, { line: this.lineOf(this.path.concat(key)), fix })
  }
}
