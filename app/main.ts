import { fileURLToPath } from 'node:url'
import { ReadableError } from '../core/base/errors'
import { defaultDataRoot } from '../core/kernel/state-folder'
import { readFileNow } from '../core/system/read-file'
import { createChromiumPlatform } from './platform/chromium'
import { sayWithoutWindow } from './platform/system/say-without-window'
import { startApp } from './start'
import { FAILED_UPDATE_ENV, LAUNCHER_ENV, MACHINE_LACKS } from './updates/package-layout'
import { tellFailedUpdate } from './updates/update-dialogs'

// Built to `dist/main.js`, one folder below the app's own.
const folder = fileURLToPath(new URL('..', import.meta.url))
const { version, updates } = JSON.parse(String(readFileNow(`${folder}package.json`)))
const dataFolder = defaultDataRoot()
const { env } = process

/** The launcher tells it this app, not the programs that the app starts. */
const toldByLauncher = (name: string): string | undefined => {
  const { [name]: value } = env
  delete env[name]
  return value
}
const launcher = toldByLauncher(LAUNCHER_ENV)
const failedUpdate = toldByLauncher(FAILED_UPDATE_ENV)
const lacking = launcher ? MACHINE_LACKS : 1

const hasDisplay = process.platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY)
if (!hasDisplay && !env.QUILLMOOR_HEADLESS && !env.QUILLMOOR_SCREENSHOT) {
  const tool = launcher ? '' : 'the tool (bin/quillmoor), and '
  console.error(
    `There is no display here, so no window can open. What works: ${tool}QUILLMOOR_SCREENSHOT=<file> ${launcher ?? 'npm start'}, which writes a picture of the window.`,
  )
  process.exit(lacking)
}

// Whatever slipped through mustn't take the researcher's window, and what they typed, with it.
for (const event of ['uncaughtException', 'unhandledRejection'])
  process.on(event, (problem) => console.error(problem))

const platform = createChromiumPlatform({
  folder,
  version,
  updates,
  dataFolder,
  launcher,
  headless: !hasDisplay || Boolean(env.QUILLMOOR_HEADLESS),
  env,
})
try {
  const app = await startApp(platform, dataFolder)
  if (failedUpdate) void tellFailedUpdate(app, failedUpdate)
} catch (problem) {
  const why = whyNotHere(problem)
  if (why) sayWithoutWindow(why, hasDisplay)
  else console.error(problem)
  process.exit(why ? lacking : 1)
}
// Nobody sees this window: it was opened for the picture.
if (!hasDisplay && env.QUILLMOOR_SCREENSHOT) platform.life.quit()

/** What this machine lacks, in words; null when the app itself is at fault. */
function whyNotHere(problem: unknown): string | null {
  if (problem instanceof ReadableError) return problem.message
  const { path, code } = problem as NodeJS.ErrnoException
  if (code === 'ENOSPC')
    return 'Quillmoor can’t start: the disk is full. Free up space and try again.'
  if (path && (dataFolder.startsWith(path) || path.startsWith(dataFolder)))
    return `Quillmoor can’t keep its data in ${dataFolder}. Make that folder writable, or name another one in QUILLMOOR_DATA.`
  return null
}
