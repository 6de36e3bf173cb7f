/*
 * Two teammates each add a different recording at the same path, and syncing has to keep both
 * without asking for a pick.
 */
import { expect, test } from 'vitest'
import { bothSync, teamAfter } from '../../../../test/git-team'
import { turnOnLfs } from '../lfs'

test('two who each bring a recording under one name both keep it, unasked', async () => {
  const [ana, ben] = await teamAfter(bothSync)
  await turnOnLfs(ana.repo)
  await ana.sync()
  await ben.sync()
  const talk = 'studies/a/sessions/kim/talk.mp4'
  // The path has one dot, so this gives `talk-2.mp4`.
  const second = talk.replace('.', '-2.')
  await ana.write(talk, Buffer.alloc(5000, 'ana\0'))
  await ana.sync()
  await ben.write(talk, Buffer.alloc(5000, 'ben\0'))
  // Ben goes first: his Sync meets Ana's file and moves his own aside, which Ana's next Sync
  // brings her.
  for (const mate of [ben, ana]) expect(await mate.sync()).toMatchObject({ ok: true })
  // The other's comes when somebody wants to play it.
  expect([await ana.read(talk), await ana.read(second)]).toEqual([
    expect.stringContaining('ana'),
    expect.stringMatching(/^version/),
  ])
  expect([await ben.read(talk), await ben.read(second)]).toEqual([
    expect.stringMatching(/^version/),
    expect.stringContaining('ben'),
  ])
})
