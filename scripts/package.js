// Makes what people download, in `dist/package/`: the app with all it needs but the browser, for
// machines like this one, and the signed description that tells running apps of it.
import { fileURLToPath } from 'node:url'
import { build as buildApp } from './build.js'
import { builtFiles, isBuilt } from './is-built.js'
import { buildPackager } from './package/build-packager.js'
import { setUp } from './setup.js'

if (!setUp()) process.exit(1)
if (!isBuilt()) await buildApp()

const { run } = await buildPackager()
process.exitCode = (await run(fileURLToPath(new URL('..', import.meta.url)), builtFiles())) ? 0 : 1
