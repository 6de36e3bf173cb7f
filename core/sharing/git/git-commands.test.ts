import { readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { GitGuard } from './guard/git-guard'
import { Repository } from './repository'
import { hasChanges } from './sync-status'
import { syncWorkspace } from './sync-workspace'

/** Longer than a file's time may lag behind: what was just written is looked at again. */
const SETTLED_MS = 200

/** Each takes some milliseconds, and on a Mac with a virus scanner some dozen: a Sync is to feel instant. */
test('a Sync starts git no more often than it has to', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const folder = await temporaryFolder()
  const [program, log] = [join(folder, 'git'), join(folder, 'log')]
  await writeFile(program, `#!/bin/sh\necho "$*" | head -1 >>'${log}'\nexec git "$@"\n`, {
    mode: 0o755,
  })
  const guard = new GitGuard(folder)
  const author = { name: 'Ana', email: 'ana@example.com' }
  const commands = async (): Promise<string[]> => {
    await wait(SETTLED_MS)
    const repo = new Repository(program, ana.root, guard)
    await hasChanges(repo) // the window shows what waits
    await rm(log, { force: true })
    const result = await syncWorkspace({ repo, author, privateValues: ['Rosa Miller'] })
    expect(result).toMatchObject({ ok: true })
    return (await readFile(log, 'utf8')).trimEnd().split('\n')
  }
  const write = async ({ write }: typeof ana, first: string, last: string) =>
    write('plan.md', `${first}\n2\n3\n4\n${last}\n`)

  await write(ana, '1', '5')
  // The first Sync writes settings, which are read anew with the second.
  for (let n = 0; n < 2; n++) await commands()
  const most: Record<string, [commands: string[], most: number]> = {}
  most['nothing new'] = [await commands(), 3]
  await write(ana, '1', '6')
  most['one change sent'] = [await commands(), 14]
  await ben.sync()
  await write(ben, 'Ben', '6')
  await ben.sync()
  most['only pulled'] = [await commands(), 12]
  await ben.sync()
  await write(ben, 'Ben again', '6')
  await ben.sync()
  await write(ana, 'Ben', 'Ana')
  most['both changed a text'] = [await commands(), 32]
  for (const [what, [started, limit]] of Object.entries(most))
    expect(started.length, `${what}:\n${started.join('\n')}`).toBeLessThanOrEqual(limit)
})
