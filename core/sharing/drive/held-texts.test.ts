import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { PresenceRecord } from '../../kernel/model/team'
import { sha256 } from '../../system/hash'
import { heldTexts } from './held-texts'
import { SeenVersions } from './seen-versions'

test.each([
  ['plan.md', 'drive'],
  ["plan (Ana's conflicted copy).md", 'unknown'],
])('a text that a teammate wrote into %s is known as %s', async (written, by) => {
  const { workspace } = await temporaryWorkspace()
  const { history } = workspace
  const stateDir = () => history.dir()
  const seen = new SeenVersions(stateDir)
  await seen.note('plan.md', 'Aims', [])
  const changes = [{ path: written, hash: sha256('Aims'), agent: false, at: Date.now() }]
  const teammates = async () => [{ changes } as PresenceRecord]
  const held = await heldTexts({ history, stateDir, teammates }, seen, 'plan.md')
  expect(held).toMatchObject([{ text: 'Aims', by }])
})
