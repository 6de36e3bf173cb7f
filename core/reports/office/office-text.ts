/** A vertical tab pasted into a quote, or half a letter, would make the file unreadable. */
export const clean = (text: string): string =>
  text.replace(/[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu, '')

/** Every line break inside a paragraph is only where somebody's editor wrapped it. */
export const oneLine = (text: string): string => clean(text).replace(/(?<!\s)\s*[\r\n]+\s*/g, ' ')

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
