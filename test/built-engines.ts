/*
 * Bundles the two engines with esbuild into a temporary folder and gives the path of each, so that
 * a test can start them as programs.
 */
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'esbuild'
import { temporaryFolder } from './temporary-workspace'

/** The programs that transcription runs beside the app, built for one test. */
export async function builtEngines(): Promise<{ words: string; speakers: string }> {
  const outdir = await temporaryFolder('engines')
  const names = { words: 'words-engine', speakers: 'speaker-engine' }
  // The ending .mjs makes Node read the bundles as ES modules without a package.json beside them.
  await build({
    absWorkingDir: fileURLToPath(new URL('../app/transcription', import.meta.url)),
    entryPoints: Object.values(names).map((name) => `./${name}.ts`),
    bundle: true,
    platform: 'node',
    format: 'esm',
    outExtension: { '.js': '.mjs' },
    outdir,
  })
  return {
    words: join(outdir, `${names.words}.mjs`),
    speakers: join(outdir, `${names.speakers}.mjs`),
  }
}
