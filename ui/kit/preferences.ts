/**
 * Small choices of this machine (a dock's width, a folded panel), as texts
 * under dotted keys. A store that can't be used loses them and nothing else.
 */
export function readPref(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** The keys that begin so. */
export function prefsFrom(start: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(start))
  } catch {
    return []
  }
}

/** An empty value removes the key. */
export function writePref(key: string, value: string | null): void {
  try {
    if (value) localStorage.setItem(key, value)
    else localStorage.removeItem(key)
  } catch {
    // Nothing to keep it in: the choice lasts as long as the page.
  }
}

export const readFlag = (key: string): boolean => readPref(key) === '1'

export const writeFlag = (key: string, on: boolean): void => writePref(key, on ? '1' : '0')
