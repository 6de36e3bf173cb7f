import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const MAC_APPS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser']
const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
]

const runs = (file: string): boolean => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** A Chromium-family browser on this machine, or null. `QUILLMOOR_BROWSER` names another one. */
export function findBrowser(env = process.env, system = process.platform): string | null {
  if (env.QUILLMOOR_BROWSER) return env.QUILLMOOR_BROWSER
  const onPath = COMMANDS.flatMap((command) =>
    (env.PATH ?? '').split(delimiter).map((folder) => join(folder, command)),
  )
  const inApplications = MAC_APPS.flatMap((app) =>
    ['/Applications', join(env.HOME ?? '', 'Applications')].map(
      (folder) => `${folder}/${app}.app/Contents/MacOS/${app}`,
    ),
  )
  return (system === 'darwin' ? [...inApplications, ...onPath] : onPath).find(runs) ?? null
}
