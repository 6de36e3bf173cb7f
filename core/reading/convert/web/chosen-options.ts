import { withoutValues } from './html-tokens'

const TAG = /<(\/?)(select|option|optgroup)\b([^<>]*)>/gi
const OPEN_LIST = /\b(?:multiple|size)\b/i
const CHOSEN = /\bselected\b/i

/**
 * A closed list shows one of its answers. Where that isn't the first, somebody chose it, and the others go;
 * else it may be a questionnaire's, whose answers are all wanted.
 */
export function withChosenOptions(html: string): string {
  if (!CHOSEN.test(html)) return html
  const kept: string[] = []
  let from = 0
  /** Of the list under way: where each answer begins and ends. */
  let options: { start: number; end: number; isChosen: boolean }[] = []
  let isClosed = false
  const endOption = (at: number) => {
    const last = options.at(-1)
    if (last && last.end < 0) last.end = at
  }
  for (const { 0: tag, 1: slash, 2: name, 3: attributes, index } of html.matchAll(TAG)) {
    endOption(slash && /option/i.test(name!) ? index + tag.length : index)
    if (/select/i.test(name!)) {
      const chosen = options.findIndex(({ isChosen }) => isChosen)
      if (slash && isClosed && chosen > 0)
        for (const { start, end, isChosen } of options) {
          if (isChosen) continue
          kept.push(html.slice(from, start))
          from = end
        }
      options = []
      isClosed = !slash && !OPEN_LIST.test(withoutValues(attributes!))
    } else if (!slash && /option/i.test(name!))
      options.push({ start: index, end: -1, isChosen: CHOSEN.test(withoutValues(attributes!)) })
  }
  return kept.join('') + html.slice(from)
}
