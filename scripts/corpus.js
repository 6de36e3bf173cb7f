// Runs every reader over a folder of sample files and prints what differs from what they should
// give: `npm run corpus <folder>`. Files are known by the folder they lie in (transcripts,
// tables, documents), their results by `<name>.expected.*` beside them and by `corpus/known.ts`.
// `corpus/everyday-files.js` makes such a folder with LibreOffice, pandoc and a browser.
import { rm } from 'node:fs/promises'
import { resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { programConfig } from './program-config.js'

const samples = process.argv[2]
if (!samples) {
  console.error('Which folder? npm run corpus <folder>')
  process.exit(1)
}

const bundle = fileURLToPath(new URL('../dist/corpus', import.meta.url))
await build({
  ...programConfig(),
  entryPoints: [fileURLToPath(new URL('corpus/run.ts', import.meta.url))],
  outdir: bundle,
  sourcemap: 'inline',
})
const { run } = await import(pathToFileURL(`${bundle}/run.js`).href)
process.exitCode = (await run(resolve(samples))) ? 0 : 1
await rm(bundle, { recursive: true, force: true })
