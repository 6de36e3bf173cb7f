// Makes what people download, in `dist/package/`: the app with all it needs but the browser, for
// machines like this one, and the signed description that tells running apps of it.
import { rm } from 'node:fs/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { build as buildApp } from './build.js'
import { builtFiles, isBuilt } from './is-built.js'
import { programConfig } from './program-config.js'
import { setUp } from './setup.js'

if (!setUp()) process.exit(1)
if (!isBuilt()) await buildApp()

const bundle = fileURLToPath(new URL('../dist/packager', import.meta.url))
await build({
  ...programConfig(),
  entryPoints: [fileURLToPath(new URL('package/run.ts', import.meta.url))],
  outdir: bundle,
  sourcemap: 'inline',
})
const { run } = await import(pathToFileURL(`${bundle}/run.js`).href)
process.exitCode = (await run(fileURLToPath(new URL('..', import.meta.url)), builtFiles())) ? 0 : 1
await rm(bundle, { recursive: true, force: true })
