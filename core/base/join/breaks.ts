import { readPlainYaml } from '../yaml/plain-yaml'

const [YAML, MARKDOWN, JSON_FILE] = [/\.ya?ml$/i, /\.(?:md|markdown|qmd)$/i, /\.json$/i]
const FRONT = /^\ufeff?---[ \t]*\r?\n(?:(.*?)\r?\n)??---[ \t]*\r?(?:\n|$)/s

/** Stands for a blank in words that are asked about as one. No text has this sign. */
export const HELD_TOGETHER = '\uE000'

/**
 * Whether a text that was joined from two can't be read any more, though both could: nobody wrote that,
 * and all records in the file would be gone. All that joins texts asks this last.
 */
export const breaks = (file: string, joined: string, ...sides: readonly string[]): boolean =>
  !isRead(file, joined) && sides.every((side) => isRead(file, side))

/** In the plain forms, which is told at once: the window has no YAML library. */
function isRead(file: string, held: string): boolean {
  const text = held.replaceAll(HELD_TOGETHER, ' ')
  if (JSON_FILE.test(file)) return isJson(text)
  const yaml = YAML.test(file) ? text : MARKDOWN.test(file) ? FRONT.exec(text)?.[1] : undefined
  return yaml === undefined || readPlainYaml(yaml) !== undefined
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}
