import { copyFile, mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { runProgram } from '../../core/system/run-program'

/** The speech engine needs it, and a Debian without compilers may not have it. */
const LIBRARY = 'libgomp.so.1'
const ENGINES = 'node_modules/@fugood'

/** Puts it where the engine's process looks, and gives its notices; null where none is needed. */
export async function bringSpeechLibrary(root: string, app: string): Promise<string | null> {
  const [engine] = await readdir(join(root, ENGINES)).catch(() => [])
  if (process.platform !== 'linux' || !engine) return null
  const { out } = await runProgram('ldd', [join(root, ENGINES, engine, 'index.node')])
  const file = out
    .toString()
    .split('\n')
    .find((line) => line.trim().startsWith(`${LIBRARY} => /`))
    ?.split(' ')[2]
  if (!file) return null
  const folder = join(app, 'resources/libraries')
  await mkdir(folder, { recursive: true })
  await copyFile(file, join(folder, LIBRARY))
  const notices = await readFile('/usr/share/doc/libgomp1/copyright', 'utf8').catch(() => '')
  return `libgomp, whose source is a part of the GNU Compiler Collection (in Debian the source package of libgomp1)\n\n${notices}`
}
