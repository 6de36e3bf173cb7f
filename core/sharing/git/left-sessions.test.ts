import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../test/git-team'
import { leftSessions } from './left-sessions'

const folder = (name: string) => `studies/a/sessions/${name}`

test('a Session whose file is away isn’t taken for deleted while the team has it', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  for (const name of ['kept', 'damaged', 'deleted']) {
    await ana.write(`${folder(name)}/session.yaml`, `name: ${name}\nimported: ${name}\n`)
    await ana.write(`${folder(name)}/transcript.yaml`, 'segments: []\n')
    await ana.write(`${folder(name)}/recording.mp4`, 'What was said')
  }
  await ana.sync()
  await ben.sync()
  await ben.run('checkout', '-qb', 'side')
  await ben.run('rm', '-rq', folder('deleted'), folder('kept'), `${folder('damaged')}/session.yaml`)
  await ben.run('commit', '-qm', 'Tidied')
  await ben.run('checkout', '-q', 'main')
  await ben.write(`${folder('new')}/session.yaml`, 'name: New\nimported: new\n')
  await ben.sync()
  await ben.run('merge', '-q', '--no-commit', 'side')
  await ben.run('checkout', 'HEAD', '--', folder('kept'))
  await ben.run('commit', '-qm', 'One was deleted by mistake')
  await ben.sync()
  await ana.sync()
  await rm(join(ana.root, folder('kept'), 'session.yaml'))
  const left = await leftSessions(ana.repo, ['kept', 'damaged', 'deleted'].map(folder))
  expect(left).toMatchObject([{ name: 'deleted', by: 'Ben' }])
})

test('of Sessions that a script imported at one time, one that moves hides no deleted one', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  for (const name of ['deleted', 'moved'])
    await ana.write(
      `${folder(name)}/session.yaml`,
      `id: ${name}\nname: ${name}\nimported: 2026-05-01T10:00:00.000Z\n`,
    )
  await ana.sync()
  await ben.sync()
  await ben.run('mv', folder('moved'), folder('elsewhere'))
  await ben.run('rm', '-rq', folder('deleted'))
  await ben.sync()
  await ana.sync()
  for (const name of ['deleted', 'moved']) await ana.write(`${folder(name)}/recording.mp4`, name)
  const left = await leftSessions(ana.repo, ['deleted', 'moved'].map(folder))
  expect(left).toMatchObject([{ name: 'deleted', by: 'Ben' }])
})
