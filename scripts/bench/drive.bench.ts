/*
 * Measures a Workspace in a shared drive: the first look at its files, asking what twenty
 * teammates are doing, and merging texts that differ in many places. The presence files have to be
 * written before the asking is measured.
 */
import { lcs } from '../../core/base/join/lcs'
import { mergeWork } from '../../core/sharing/merge/merge-work'
import { presenceFor, writePresence } from '../../core/sharing/presence'
import { type Bench, longestWait } from './measure'

const TEAMMATES = 20
const MARKS = 100

export default async function drive({ measure, reference, open, folder }: Bench): Promise<void> {
  const root = await reference(5000)
  const shared = { isHere: async () => true, merge: true, drive: 'Dropbox' }
  // A new data folder each time, so nothing is left from an earlier look. It counts as opened once
  // the index is idle.
  const opened = async () => {
    const workspace = await open(root, { ...shared, dataRoot: await folder('data') })
    await workspace.indexIdle()
    return workspace
  }
  await longestWait(() =>
    measure('a first look at 5,000 files in a drive', 5000, opened, { times: 3 }),
  )

  const workspace = await opened()
  for (let n = 0; n < TEAMMATES; n++) {
    const id = n.toString(16).padStart(12, '0')
    const marks = Array.from({ length: MARKS }, (_, place) => ({
      path: `studies/checkout/sessions/s${place}/notes.yaml`,
      hash: `${n}${place}`.padEnd(64, '0'),
      agent: false,
      at: Date.now(),
    }))
    const who = { id, name: `Teammate ${n}`, email: '' }
    await writePresence(root, presenceFor(who, null, null, Date.now(), marks))
  }
  // Both questions at once, over 20 × 100 = 2,000 marks.
  const poll = () => Promise.all([workspace.presence(), workspace.teamChanges()])
  await measure('who is here and what they did, with 20 teammates', 20, poll, { times: 21 })

  // Odd lines carry the mark and even ones don't, so the two texts share 4,500 of their 9,000
  // lines, alternating with ones that differ.
  const lines = (mark: string) => Array.from({ length: 9000 }, (_, n) => `${n}${n % 2 ? mark : ''}`)
  const [ours, theirs] = [lines('a'), lines('b')]
  await measure('matching the lines of two very different texts', 200, () => lcs(ours, theirs))

  const notes = (mark: string) =>
    `notes:\n${Array.from({ length: 20_000 }, (_, n) => `  - id: note-${n}\n    text: >-\n      What ${n % 7 ? 'they' : mark} said about prices\n`).join('')}`
  // Every seventh Note reads differently in all three, so both sides changed the same 2,858 Notes.
  const [base, mine, yours] = ['she', 'he', 'we'].map(notes)
  const merge = () => mergeWork('mergeText', 'notes.yaml', base!, mine!, yours!)
  await longestWait(() => measure('merging 1.5 MB of Notes', null, merge, { times: 3 }))
}
