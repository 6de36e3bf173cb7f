/*
 * Runs three real processes: the test starts a parent, the parent forks the bundled program, and
 * it kills itself with SIGKILL once that program reports that it is about to loop.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { build } from 'esbuild'
import { test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'

const PARENT = `
  const busy = require('node:child_process').fork(process.argv[1], { stdio: ['ignore', 'inherit', 'ignore', 'ipc'] })
  busy.once('message', () => process.kill(process.pid, 'SIGKILL'))`

test('a process that is busy for ever ends with the killed one that started it', async () => {
  const program = join(await temporaryFolder(), 'busy.cjs')
  await build({
    stdin: {
      contents: `import { endWithParent } from './end-with-parent'
        endWithParent()
        process.send('busy', () => { for (;;); })`,
      resolveDir: import.meta.dirname,
    },
    outfile: program,
    bundle: true,
    platform: 'node',
  })
  // Both write there: it closes once neither is left.
  const { stdout } = spawn(process.execPath, ['-e', PARENT, program])
  stdout.resume()
  // The worker thread looks at its parent every two seconds, so the close comes with about that
  // delay. If the looping program lived on, its open end of the pipe would hold this up until the
  // test times out.
  await once(stdout, 'close')
})
