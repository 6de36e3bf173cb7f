/*
 * Two teammates' copies of one Workspace are opened with modules of different releases, which
 * brings their skills and agent instructions up to date, and are then synced through a shared
 * remote. Texts that differ only by release must settle on the newer one without a question, while
 * a skill edited by hand must come back as a conflict.
 */
import { expect, test } from 'vitest'
import { emptyRemote, type Teammate, teammate } from '../../../../test/git-team'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { openWorkspace } from '../../../index'
import type { Module } from '../../../kernel/model/module'

const skill = (name: string, release: number) => `# ${name}\n\nAs release ${release} has it.\n`
const module = (release: number): Module => ({
  id: 'm',
  label: 'M',
  entityTypes: [],
  folders: [],
  skills: { plan: skill('Plan', release), notes: skill('Notes', release) },
  agentInstructions: skill('Rules', release),
})

/** Their app is of this release, and opens the Workspace. */
async function openWith(release: number, { root }: Teammate): Promise<void> {
  // Releases 9 and 10 become 0.9.0 and 0.10.0, which sort the wrong way round as plain strings, so
  // a comparison by text would fail here.
  const options = { modules: [module(release)], release: `0.${release}.0`, watch: false }
  const workspace = await openWorkspace(root, { ...options, dataRoot: await temporaryFolder() })
  await workspace.scaffold()
  await workspace.close()
}

test.each(['Ana', 'Ben'])(
  'two updated apps ask nobody whose texts are right: %s’s',
  async (newer) => {
    const remote = await emptyRemote()
    const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote, '.')]
    await openWith(8, ana)
    await ana.sync()
    await ben.sync()
    await openWith(newer === 'Ana' ? 10 : 9, ana)
    await openWith(newer === 'Ben' ? 10 : 9, ben)
    await ana.write('AGENTS.md', `Ana's.\n${await ana.read('AGENTS.md')}`)
    await ben.write('AGENTS.md', `${await ben.read('AGENTS.md')}Ben's.\n`)
    // Ben's Sync merges what Ana's first one sent, and her second one fetches the result.
    for (const mate of [ana, ben, ana]) expect(await mate.sync()).toMatchObject({ ok: true })

    for (const mate of [ana, ben]) {
      expect(await mate.read('skills/plan/SKILL.md')).toBe(skill('Plan', 10))
      expect(await mate.read('AGENTS.md')).toMatch(
        /^Ana's\.\n<!--.+As release 10 .+-->\nBen's\.\n$/s,
      )
      expect(JSON.parse(await mate.read('.quillmoor/skills.json')).release).toBe('0.10.0')
      // Opening with release 10 once more must change nothing, so the merged files already are
      // what that release writes.
      await openWith(10, mate)
      expect(await mate.run('status', '--short')).toBe('')
    }
  },
)

test('a skill that somebody edited is merged like any text', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await openWith(8, ana)
  await ana.sync()
  await ben.sync()
  await openWith(9, ana)
  await ana.write('skills/plan/SKILL.md', 'Our own way.\n')
  await ana.sync()
  // Both sides now differ from the release 8 text they share, and Ana's is no release's text.
  await openWith(10, ben)
  expect(await ben.sync()).toMatchObject({ ok: false, files: ['skills/plan/SKILL.md'] })
})
