import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { ReadableError } from '../core/base/errors'
import { defaultDataRoot } from '../core/kernel/state-folder'
import { createChromiumPlatform } from './platform/chromium'
import { startApp } from './start'

// Built to `dist/main.js`, one folder below the app's own.
const folder = fileURLToPath(new URL('..', import.meta.url))
const { version, updates } = JSON.parse(readFileSync(`${folder}package.json`, 'utf8'))
const dataFolder = defaultDataRoot()
const { env } = process

const hasDisplay = process.platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY)
if (!hasDisplay && !env.QUILLMOOR_HEADLESS && !env.QUILLMOOR_SCREENSHOT) {
  console.error(
    'There is no display here, so no window can open. What works: the tool (bin/quillmoor), and QUILLMOOR_SCREENSHOT=<file> npm start, which writes a picture of the window.',
  )
  process.exit(1)
}

// Whatever slipped through mustn't take the researcher's window, and what they typed, with it.
for (const event of ['uncaughtException', 'unhandledRejection'])
  process.on(event, (problem) => console.error(problem))

const platform = createChromiumPlatform({
  folder,
  version,
  updates,
  dataFolder,
  headless: !hasDisplay || Boolean(env.QUILLMOOR_HEADLESS),
  env,
})
try {
  await startApp(platform, dataFolder)
} catch (problem) {
  const { path } = problem as NodeJS.ErrnoException
  if (path && (dataFolder.startsWith(path) || path.startsWith(dataFolder)))
    console.error(
      `Quillmoor can’t keep its data in ${dataFolder}. Make that folder writable, or name another one in QUILLMOOR_DATA.`,
    )
  else console.error(problem instanceof ReadableError ? problem.message : problem)
  process.exit(1)
}
// Nobody sees this window: it was opened for the picture.
if (!hasDisplay && env.QUILLMOOR_SCREENSHOT) platform.life.quit()
