import { execFileSync } from 'node:child_process'

const LOCALE = ['LC_ALL', 'LC_CTYPE', 'LANG', 'LANGUAGE'] as const

let chosenOnMac: string | undefined

/** An app that the Finder starts has no locale. Gives `("pl-PL", "en-PL")`, over several lines. */
function onMac(): string {
  try {
    return execFileSync('defaults', ['read', '-g', 'AppleLanguages'], { encoding: 'utf8' })
  } catch {
    return ''
  }
}

/** The languages in which the researcher uses this computer: `pl_PL`, `en`. */
export function computerLanguages(env = process.env, system = process.platform): string[] {
  if (system === 'darwin') chosenOnMac ??= onMac()
  const told = [...LOCALE.map((name) => env[name] ?? ''), chosenOnMac ?? ''].join(' ')
  return [...new Set(told.replaceAll('-', '_').match(/\b[a-z]{2}(?:_\w+)?\b/g))]
}
