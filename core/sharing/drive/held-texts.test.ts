import { rm } from 'node:fs/promises'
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

test('a file that a drive took away while it was saved is begun anew: nobody deleted the rest', async () => {
  const { workspace } = await temporaryWorkspace({ files: { 'notes.yaml': 'Old' } })
  const { history } = workspace
  await history.within('Add note', async () => {
    await workspace.writeFile('notes.yaml', 'Old, new')
    await rm(await workspace.absolutePath('notes.yaml'))
    await history.after('notes.yaml')
    await workspace.writeFile('notes.yaml', 'New')
  })
  const host = { history, stateDir: () => history.dir(), teammates: async () => [] }
  const held = await heldTexts(host, new SeenVersions(host.stateDir), 'notes.yaml')
  expect(held).toMatchObject([{ text: 'New', by: 'here' }])
})
