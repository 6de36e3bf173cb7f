import { asMapping, type Mapping } from '../base/mapping'
import type { FileCheck } from '../kernel/model/module'
import { pathForm } from '../records/model/paths'
import { CheckedPlace } from './checked-place'

/** A mapping under check. */
export interface Checked {
  record: Mapping
  place: CheckedPlace
}

/** The path test of a kind of file that has one place in every Study. */
export const liesAt = (form: string): ((path: string) => boolean) => {
  const wanted = pathForm(form)
  return (path) => wanted.test(path)
}

/** A YAML file's mapping, or null once it is told why there is none. */
export function checkedRecord(file: FileCheck, otherwise: string, fix?: string): Checked | null {
  const yaml = file.yaml()
  if (!yaml) return null
  const record = asMapping(yaml.value)
  if (record) return { record, place: new CheckedPlace(file, yaml.lineOf) }
  file.error(otherwise, { line: 1, fix })
  return null
}

/** An offending value in compact JSON; an absent one is `undefined`. */
export const asJson = (value: unknown): string => JSON.stringify(value) ?? 'undefined'

/** Tells of a key that is there, even if empty, and holds none of the values. */
export function checkChoice(
  { record, place }: Checked,
  key: string,
  values: readonly unknown[],
  message: string,
  fix?: string,
): void {
  if (record[key] !== undefined && !values.includes(record[key])) place.error(key, message, fix)
}

/** A text, blank or not, that isn't empty. */
export const isFilled = (value: unknown): value is string =>
  typeof value === 'string' && value !== ''

export const isFileName = (value: string): boolean => !/[\\/]/.test(value)
