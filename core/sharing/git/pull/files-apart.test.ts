import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'

test('two who each bring a recording under one name both keep it, unasked', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.sync()
  await ben.sync()
  const talk = 'studies/a/sessions/kim/talk.mp4'
  await ana.write(talk, Buffer.alloc(5000, 'ana\0'))
  await ana.run('add', '-f', talk) // by hand, without git LFS
  await ana.sync()
  await ben.write(talk, Buffer.alloc(5000, 'ben\0'))
  await ben.run('add', '-f', talk)
  for (const mate of [ben, ana]) {
    expect(await mate.sync()).toMatchObject({ ok: true })
    expect(await mate.read(talk)).toContain('ana')
    expect(await mate.read(talk.replace('.', '-2.'))).toContain('ben')
  }
})
