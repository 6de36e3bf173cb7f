/*
 * Builds the page, the app and the tool side by side, then tidies up after earlier builds. The
 * list of files just made decides what may go, so the tidying has to wait for all three. If one
 * build fails, nothing is removed and nothing is marked as built.
 */
import { existsSync, readdirSync, rmSync, statSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build as buildPrograms } from 'esbuild'
import { build as buildPage } from 'vite'
import { writeAcknowledgements } from './acknowledgements.js'
import { markBuilt } from './is-built.js'
import { pageConfig } from './page-config.js'
import { programConfig, toolConfig } from './program-config.js'

const root = fileURLToPath(new URL('..', import.meta.url))
const HOUR_MS = 3_600_000

/** An app still running may yet load a piece of the build before: those go an hour later. */
function removeOld(folder, kept) {
  if (!existsSync(folder)) return
  for (const name of readdirSync(folder)) {
    const file = join(folder, name)
    // A file goes only if this build did not make it and it was last changed over an hour ago.
    if (!kept.has(file) && Date.now() - statSync(file).mtimeMs > HOUR_MS) rmSync(file)
  }
}

/** Builds the page, the app and the tool into `dist/`. */
export async function build() {
  // Taken before the builds start, so it is earlier than anything they write.
  const began = Date.now()
  const [programs, page, tool] = await Promise.all([
    buildPrograms({ ...programConfig(), metafile: true }),
    buildPage({ ...pageConfig, logLevel: 'warn' }),
    buildPrograms({ ...toolConfig(), metafile: true }),
  ])
  // Full paths, because `removeOld` looks its files up by full path. The builders give theirs
  // relative to a folder.
  const kept = new Set([
    ...[programs, tool].flatMap(({ metafile }) =>
      Object.keys(metafile.outputs).map((file) => resolve(root, file)),
    ),
    ...page.output.map((file) => join(root, 'dist/page', file.fileName)),
  ])
  removeOld(join(root, 'dist/chunks'), kept)
  removeOld(join(root, 'dist/page/assets'), kept)
  const notices = join(root, 'dist/acknowledgements.txt')
  writeAcknowledgements(root, notices)
  markBuilt(began, [...kept, notices])
}

// True only when Node was started with this file, so importing `build` does not start one.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const start = performance.now()
  await build()
  console.log(`Built in ${((performance.now() - start) / 1000).toFixed(1)} s`)
}
