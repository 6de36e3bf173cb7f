import { join } from 'node:path'
import { findProgram, isProgram, programFolders } from '../../../core/system/find-program'

const MAC_APPS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser']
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
  const inApplications = MAC_APPS.flatMap((app) =>
    ['/Applications', join(env.HOME ?? '', 'Applications')].map(
      (folder) => `${folder}/${app}.app/Contents/MacOS/${app}`,
    ),
  )
  const app = system === 'darwin' ? inApplications.find(isProgram) : undefined
  return app ?? findProgram(COMMANDS, programFolders(env.PATH))
}
