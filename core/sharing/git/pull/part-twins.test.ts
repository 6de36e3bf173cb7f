/*
 * Plays a Mac on a disk that tells capitals apart: Ben shares twin names, Ana's folder loses one
 * of each pair, and git is told to ignore capitals. Ana syncs first, so her Sync has to part the
 * names, and Ben's then has to bring him the same result.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'

test('who joins from a Mac loses none of two names that differ only in a capital', async () => {
  const remote = await emptyRemote()
  const ben = await teammate('Ben', remote)
  const study = (id: string) => `id: study-${id}\nname: Onboarding\n`
  await ben.write('.quillmoor/workspace.json', '{ "id": "ws-1" }\n')
  await ben.write('Ideas.md', 'First\n')
  await ben.write('ideas.md', 'Second\n')
  await ben.write('Talks', 'A file\n')
  await ben.write('talks/one.md', 'In a folder\n')
  await ben.write('studies/Onboarding/study.yaml', study('a000000000'))
  await ben.write('studies/Onboarding/plan/plan.md', '# First\n')
  await ben.write('studies/onboarding/study.yaml', study('b000000000'))
  await ben.write('studies/onboarding/sessions/kim/session.yaml', 'id: session-1\nname: Kim\n')
  await ben.sync()

  const ana = await teammate('Ana', remote)
  await rm(join(ana.root, '.gitattributes'))
  await ana.run('pull', '-q', 'origin', 'main')
  // A Mac has what git wrote last.
  await ana.run('config', 'core.ignorecase', 'true')
  // Git writes capitals first, so the lower-case twin is what a Mac would keep. `plan/plan.md` has
  // no twin and stays, though its Study's folder is shared.
  for (const path of ['Ideas.md', 'Talks', 'studies/Onboarding/study.yaml'])
    await rm(join(ana.root, path))
  // This matches neither committed version, so the edit counts for the twin written last,
  // `ideas.md`, and has to turn up in `ideas-2.md`.
  await ana.write('ideas.md', 'Second, corrected\n')

  for (const mate of [ana, ben]) {
    expect(await mate.sync()).toMatchObject({ ok: true })
    for (const [path, text] of [
      ['Ideas.md', 'First\n'],
      ['ideas-2.md', 'Second, corrected\n'],
      ['Talks-2', 'A file\n'],
      ['talks/one.md', 'In a folder\n'],
      ['studies/Onboarding/study.yaml', study('a000000000')],
      ['studies/Onboarding/plan/plan.md', '# First\n'],
      ['studies/onboarding-2/study.yaml', study('b000000000')],
      ['studies/onboarding-2/sessions/kim/session.yaml', 'name: Kim\n'],
    ])
      expect(await mate.read(path!), path).toContain(text)
  }
  // Two paths that differ only in capitals would shrink the set below the list's length.
  const listed = (await ben.run('ls-files')).split('\n').filter(Boolean)
  expect(new Set(listed.map((path) => path.toLowerCase())).size).toBe(listed.length)
})
