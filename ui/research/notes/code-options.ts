import { nameKey } from '../../../core/base/text'
import type { Code } from '../../../core/records/model/records'
import { isTopic } from './tags'

/** A code to put on, or a name to make a new one of. */
export type CodeOption = { code: Code } | { create: string }

const MOST = 8

/** Behind a `#` a new code's name has letters: "ticket #2041" is none. */
export const isMeant = (option: CodeOption): boolean =>
  'code' in option || /\p{L}/u.test(option.create)

/** What a name behind a `#` stands for once nobody goes on typing it. */
export function optionNamed(codes: readonly Code[], name: string): CodeOption | null {
  const code = codes.find((code) => isTopic(code) && nameKey(code.name) === nameKey(name))
  const option = code ? { code } : { create: name }
  return isMeant(option) ? option : null
}

/** The topics that fit what was typed, the likeliest first; `applied` are on already. */
export function codeOptions(
  codes: readonly Code[],
  applied: readonly string[],
  text: string,
): CodeOption[] {
  const typed = text.trim()
  const query = nameKey(typed)
  const topics = codes.filter(isTopic)
  const rank = ({ name, reserved }: Code) =>
    (nameKey(name).startsWith(query) ? 0 : 2) + (reserved ? 1 : 0)
  const found: CodeOption[] = topics
    .filter(({ id, name }) => !applied.includes(id) && nameKey(name).includes(query))
    .sort((a, b) => rank(a) - rank(b))
    .slice(0, MOST)
    .map((code) => ({ code }))
  const isNew = query !== '' && !topics.some(({ name }) => nameKey(name) === query)
  return isNew ? [...found, { create: typed }] : found
}
