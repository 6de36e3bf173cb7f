// Prints how long the researcher waits: `npm run bench`, or `npm run bench -- kernel` for one group.
// A group is a file `scripts/bench/<name>.bench.ts`.
import { readdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build } from 'esbuild'
import { build as buildAll } from './build.js'
import { isBuilt } from './is-built.js'
import { programConfig } from './program-config.js'

const folder = fileURLToPath(new URL('bench', import.meta.url))
const bundles = fileURLToPath(new URL('../dist/bench', import.meta.url))
const GROUP = '.bench.ts'

const wanted = process.argv.slice(2)
const names = readdirSync(folder)
  .filter((name) => name.endsWith(GROUP))
  .map((name) => name.slice(0, -GROUP.length))
  .filter((name) => wanted.length === 0 || wanted.includes(name))
if (names.length === 0) {
  console.error(`No such group: ${wanted.join(', ')}`)
  process.exit(1)
}

const source = `
  import { runGroups } from './measure'
  ${names.map((name, n) => `import group${n} from './${name}${GROUP}'`).join('\n')}
  await runGroups({ ${names.map((name, n) => `'${name}': group${n}`).join(', ')} })
`
if (!isBuilt()) await buildAll()
await build({
  ...programConfig(),
  // What is sent to the page must not call what keeps the names here.
  keepNames: false,
  entryPoints: undefined,
  stdin: { contents: source, resolveDir: folder, sourcefile: 'bench.ts', loader: 'ts' },
  outdir: bundles,
  sourcemap: 'inline',
})
await import(pathToFileURL(`${bundles}/stdin.js`))
await rm(bundles, { recursive: true, force: true })
