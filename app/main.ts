import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { defaultDataRoot } from '../core/kernel/state-folder'
import { createChromiumPlatform } from './platform/chromium'
import { startApp } from './start'

// Built to `dist/main.js`, one folder below the app's own.
const folder = fileURLToPath(new URL('..', import.meta.url))
const { version } = JSON.parse(readFileSync(`${folder}package.json`, 'utf8'))
const dataFolder = defaultDataRoot()
const platform = createChromiumPlatform({
  folder,
  version,
  dataFolder,
  headless: Boolean(process.env.QUILLMOOR_HEADLESS),
  env: process.env,
})
await startApp(platform, dataFolder)
