/*
 * Plays a Workspace that loses a symbolic link on a disk that can't hold one, then syncs it, and
 * checks that a teammate still has a real link.
 */
import { readlink, rm, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { diskWithoutLinks } from '../../../test/disk-without-links'
import { emptyRemote, teammate } from '../../../test/git-team'

/** Each starts git some dozen times, which a busy machine takes its time for. */
test('a Workspace copied to a disk without links keeps them for the team', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('skills/plan/SKILL.md', 'Plan\n')
  await symlink('skills', join(ana.root, 'link'))
  await ana.sync()
  await ben.sync()
  const knowsLinks = diskWithoutLinks()
  await rm(join(ana.root, 'link')) // it couldn't be copied
  await ana.write('a.md', 'Ana\n')
  // Only `a.md` is committed, so the missing link didn't go out as a deletion. In its place stands
  // a plain file whose text is the link's target.
  expect(await ana.sync()).toMatchObject({ ok: true, committed: 'a.md (Ana)' })
  expect(await ana.read('link')).toBe('skills')
  knowsLinks()
  await ben.sync()
  expect(await readlink(join(ben.root, 'link'))).toBe('skills')
})
