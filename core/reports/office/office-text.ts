/** A vertical tab pasted into a quote, or half a letter, would make the file unreadable. */
export const clean = (text: string): string =>
  text.replace(/[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu, '')

/** Every line break inside a paragraph is only where somebody's editor wrapped it. */
export const officeLine = (text: string): string =>
  clean(text).replace(/(?<!\s)\s*[\r\n]+\s*/g, ' ')

/** `pt` → `pt-BR`: Office underlines every word whose language it can't tell. */
export function spellingLanguage(code: string): string {
  try {
    const { language, region } = new Intl.Locale(code).maximize()
    return region ? `${language}-${region}` : 'en-US'
  } catch {
    return 'en-US'
  }
}

/** Null for anything that isn't on the web or by mail; Office refuses a file with a malformed one. */
export function webAddress(href: string): string | null {
  const url = URL.canParse(href) ? new URL(href) : null
  return url && /^(?:https?|mailto):$/.test(url.protocol) ? url.href : null
}

/** Longer ones may stand alone: in a narrow column they would be cut instead. */
const SHORT_END = 24

/**
 * A headline whose last two words stay together, as one alone on its last line looks
 * lost. The page's browser evens its lines out; PowerPoint and Word break where they must.
 */
export function withoutLoneWord<Run extends { text: string }>(runs: readonly Run[]): Run[] {
  const text = runs.map((run) => run.text).join('')
  const end = /\S+(\s+)\S+\s*$/.exec(text)
  if (!end || end.index === 0 || end[0].length > SHORT_END) return [...runs]
  const blank = end.index + end[0].indexOf(end[1]!)
  let at = 0
  return runs.map((run) => {
    const from = blank - at
    at += run.text.length
    const isHere = from >= 0 && from < run.text.length
    return isHere
      ? { ...run, text: `${run.text.slice(0, from)}\u00a0${run.text.slice(from + end[1]!.length)}` }
      : run
  })
}
