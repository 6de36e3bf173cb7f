import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { bothSync, teamAfter } from '../../../test/git-team'
import { turnOnLfs } from './lfs'

const ANA = 'studies/a/sessions/ana'
const imported = (time: string) => `id: S01\nname: Ana\nimported: 2026-05-01T10:${time}:00.000Z\n`

test.each([
  ['a recording', `${ANA}/recording.mp4`],
  ['what was said', `${ANA}/transcript.yaml`],
])('%s that was undone after a Sync without a connection goes to nobody', async (_, file) => {
  const [ana] = await teamAfter(bothSync)
  await turnOnLfs(ana.repo)
  expect(await ana.sync()).toMatchObject({ ok: true })
  const address = (await ana.run('remote', 'get-url', 'origin')).trim()
  await ana.write(`${ANA}/session.yaml`, imported('00'))
  await ana.write(file, 'The wrong interview')
  await ana.run('remote', 'set-url', 'origin', `${address}-away`)
  expect(await ana.sync()).toMatchObject({ ok: false })

  // The right one gets the same folder, and an agent commits it.
  await rm(join(ana.root, ANA), { recursive: true })
  await ana.write(`${ANA}/session.yaml`, imported('05'))
  await ana.write(file, 'The right interview')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'All there is')
  await ana.run('remote', 'set-url', 'origin', address)
  expect(await ana.sync()).toMatchObject({ ok: true, pushed: 1 })
  const versions = (await ana.run('log', '--format=%h', 'origin/main', '--', file)).trim()
  expect(versions.split('\n')).toHaveLength(1)
})
