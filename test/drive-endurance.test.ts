import { expect, test } from 'vitest'
import { playDriveScenes } from '../scripts/endurance/drive-scenes'
import { playTeamOnDrive } from '../scripts/endurance/team-on-drive'

/** Of those in which one Mac waits for another, only one: each takes up to 40 seconds. */
const SCENES = [
  'Notes changed, deleted and taken',
  'a Note deleted while another is taken',
  'two lines of a transcript',
  'a Finding each',
  'a plan that two begin',
  'a Mac away for a week',
]

// `npm run endurance` plays all there are, until 2,500 texts are written.
test('nothing that a team does every day in a drive is lost, doubled, back or asked about', async () => {
  const plan = { seed: 1, texts: 1, only: SCENES, atOnce: 4 }
  const found = await playDriveScenes({ drive: 'Google Drive', ...plan })
  expect(found).toMatchObject({ lost: [], doubled: [], returned: [], asked: [] })
  expect(found.copies).toBeGreaterThan(5)
})

test.each(['Dropbox', 'iCloud Drive'] as const)(
  'what two researchers and their agents write at once in %s is with both in the end',
  async (drive) => {
    const found = await playTeamOnDrive({ drive, seed: 1, rounds: 25 })
    expect(found).toMatchObject({ lost: [], torn: [], differing: [], unmerged: [], failed: [] })
    expect(found.copies).toBeGreaterThan(5)
  },
  180_000,
)
