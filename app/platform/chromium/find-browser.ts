import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { ReadableError } from '../../../core/base/errors'
import { findProgram, isProgram, programFolders } from '../../../core/system/find-program'

/** With the name by which macOS knows each. */
const MAC_APPS = {
  'Google Chrome': 'com.google.chrome',
  Chromium: 'org.chromium.chromium',
  'Microsoft Edge': 'com.microsoft.edgemac',
  'Brave Browser': 'com.brave.browser',
}
const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
]

/** A Chromium-family browser on this machine, or null. `QUILLMOOR_BROWSER` names another one. */
export function findBrowser(env = process.env, system = process.platform): string | null {
  if (env.QUILLMOOR_BROWSER) return env.QUILLMOOR_BROWSER
  const app = system === 'darwin' ? macBrowser(env.HOME ?? '') : undefined
  return app ?? findProgram(COMMANDS, programFolders(env.PATH))
}

const HOW_TO_INSTALL =
  process.platform === 'darwin'
    ? 'Install Google Chrome, then open Quillmoor again.'
    : 'Install Chromium, then open Quillmoor again. On Debian, this command in a terminal installs it: sudo apt install chromium'

/** The same, and fails when there is none. */
export function requireBrowser(env: NodeJS.ProcessEnv): string {
  const found = findBrowser(env)
  if (found) return found
  throw new ReadableError(
    `Quillmoor shows its window with Chromium, Chrome, Edge or Brave, and found none of them. ${HOW_TO_INSTALL}`,
  )
}

/** Another than the one that opens the researcher's links, where there is one: see `handOnLinks`. */
function macBrowser(home: string): string | undefined {
  const found = Object.entries(MAC_APPS).flatMap(([name, id]) => {
    const program = ['/Applications', join(home, 'Applications')]
      .map((folder) => `${folder}/${name}.app/Contents/MacOS/${name}`)
      .find(isProgram)
    return program ? [{ id, program }] : []
  })
  const opensLinks = found.length > 1 ? linkOpener(macHandlers()) : null
  return (found.find(({ id }) => id !== opensLinks) ?? found[0])?.program
}

function macHandlers(): string {
  const place = 'com.apple.LaunchServices/com.apple.launchservices.secure'
  try {
    return execFileSync('defaults', ['read', place, 'LSHandlers'], { encoding: 'utf8' })
  } catch {
    return '' // the researcher never chose one, so it's Safari
  }
}

/** From macOS's list of what opens what: a block in braces for each kind. */
export const linkOpener = (handlers: string): string | null => {
  const block = handlers.match(/\{(?:[^{}]|\{[^{}]*\})*\}/g)?.find((each) => /= https;/.test(each))
  return /LSHandlerRoleAll = "?([a-z][\w.-]+)"?;/i.exec(block ?? '')?.[1]?.toLowerCase() ?? null
}
