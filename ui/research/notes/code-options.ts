import { nameKey, searchKey } from '../../../core/base/text'
import type { Code } from '../../../core/records/model/records'
import { isTopic } from './tags'

/** A code to put on, or a name to make a new one of. */
export type CodeOption = { code: Code } | { create: string }

const MOST = 8

/** Whether a name may still become this one; a blank at its end ends a word. */
export const beginsLike = (name: string, typed: string): boolean =>
  `${nameKey(name)} `.startsWith(nameKey(typed) + (/\s$/.test(typed) ? ' ' : ''))

/**
 * Behind a `#` a new code's name has letters: "ticket #2041" is none. And it has no blank, as the
 * sentence may go on: "the #price is too high".
 */
const isMeant = (option: CodeOption, name: string): boolean =>
  'code' in option
    ? !/\s/.test(name) || beginsLike(option.code.name, name)
    : /\p{L}/u.test(name) && !/\s/.test(name)

/** What a name behind a `#` stands for once nobody goes on typing it. */
export function optionNamed(codes: readonly Code[], name: string): CodeOption | null {
  const code = codes.find((code) => isTopic(code) && isNamed(code, name))
  const option = code ? { code } : { create: name }
  return isMeant(option, name) ? option : null
}

const isNamed = ({ name }: Code, typed: string) => nameKey(name) === nameKey(typed)

/** What is offered behind a `#`, and the place of what Enter takes: behind a blank, only a whole name. */
export function optionsBehindSign(
  codes: readonly Code[],
  applied: readonly string[],
  name: string,
): { options: CodeOption[]; first: number } {
  const options = codeOptions(codes, applied, name).filter((option) => isMeant(option, name))
  const isOpen = /\s/.test(name) && !isWhole(options[0], name)
  return { options, first: isOpen ? -1 : firstOption(codes, options, name) }
}

const isWhole = (option: CodeOption | undefined, typed: string): boolean =>
  option !== undefined && 'code' in option && isNamed(option.code, typed)

/** The place of what Enter takes. Who typed the whole name of a code that is on already means no other. */
export const firstOption = (
  codes: readonly Code[],
  options: readonly CodeOption[],
  typed: string,
): number =>
  isWhole(options[0], typed) || !codes.some((code) => isTopic(code) && isNamed(code, typed))
    ? 0
    : -1

/** The topics that fit what was typed: a whole name, then the likeliest; `applied` are on already. */
export function codeOptions(
  codes: readonly Code[],
  applied: readonly string[],
  text: string,
): CodeOption[] {
  const typed = text.trim()
  const query = searchKey(typed)
  const topics = codes.filter(isTopic)
  const rank = (code: Code) => {
    if (isNamed(code, typed)) return -1
    return (searchKey(code.name).startsWith(query) ? 0 : 2) + (code.reserved ? 1 : 0)
  }
  const found: CodeOption[] = topics
    .filter(({ id, name }) => !applied.includes(id) && searchKey(name).includes(query))
    .sort((a, b) => rank(a) - rank(b))
    .slice(0, MOST)
    .map((code) => ({ code }))
  const isNew = query !== '' && !topics.some((code) => isNamed(code, typed))
  return isNew ? [...found, { create: typed }] : found
}
