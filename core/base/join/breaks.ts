import { readPlainYaml } from '../yaml/plain-yaml'

const [YAML, MARKDOWN, JSON_FILE] = [/\.ya?ml$/i, /\.(?:md|markdown|qmd)$/i, /\.json$/i]
const FRONT = /^\ufeff?---[ \t]*\r?\n(?:(.*?)\r?\n)??---[ \t]*\r?(?:\n|$)/s
const ALIAS = /(?<=[:-] +|[[{,] *)\*([\w-]+)/g

/** Stands for a blank in words that are asked about as one. No text has this sign. */
export const HELD_TOGETHER = '\uE000'

/**
 * Whether a text that was joined from two can't be read any more, though both could: nobody wrote that,
 * and all records in the file would be gone. All that joins texts asks this last.
 */
export const breaks = (file: string, joined: string, ...sides: readonly string[]): boolean =>
  [isPlain, hasAnchors].some(
    (isSound) => !isSound(file, joined) && sides.every((side) => isSound(file, side)),
  )

/** Whether it can be read in the plain forms, which is told at once: the window has no YAML library. */
export function isPlain(file: string, held: string): boolean {
  const text = held.replaceAll(HELD_TOGETHER, ' ')
  if (JSON_FILE.test(file)) return isJson(text)
  const yaml = yamlIn(file, text)
  return yaml === undefined || readPlainYaml(yaml) !== undefined
}

/** Whether each `*name` stands below its `&name`, which the other side may have taken out. */
function hasAnchors(file: string, text: string): boolean {
  const yaml = yamlIn(file, text) ?? ''
  return [...yaml.matchAll(ALIAS)].every(({ 1: name, index }) =>
    yaml.slice(0, index).includes(`&${name}`),
  )
}

const yamlIn = (file: string, text: string): string | undefined =>
  YAML.test(file) ? text : MARKDOWN.test(file) ? splitFront(text)?.front : undefined

/** The YAML that a Markdown text opens with, and what stands below it. */
export function splitFront(text: string): { front: string; body: string } | undefined {
  const [block, front] = FRONT.exec(text) ?? []
  return front === undefined ? undefined : { front, body: text.slice(block!.length) }
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}
