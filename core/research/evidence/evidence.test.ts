/*
 * Checks what a citation resolves to, and that changes which cite a moved passage finish. The
 * table resolves one piece of evidence per row against the same set of files and compares it as a
 * single line of text, made by describe. The last test edits a Document under its Note, runs a
 * change that looks the passage up, and reads the Note's file to see the new anchor.
 */
import { expect, test } from 'vitest'
import {
  analysisFiles,
  findingFiles,
  idOf,
  insightFiles,
  sessionFiles,
} from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { runResearch as run } from '../../records/run-research'

/**
 * The anchor is worked out from the text, so the quote must occur in it: "took an hour" starts at
 * 10 in the diary and is 12 long, which gives 10 to 22. The row for the diary expects the same 10
 * as the place to open.
 */
const document = (name: string, kind: string, text: string, quote: string) => ({
  [`studies/a/sources/${name}/source.yaml`]: `id: ${idOf('src-', name)}\ntitle: ${name}\nkind: ${kind}\nstakeholder: Ana\ndate: 2026-02-02\n`,
  [`studies/a/sources/${name}/source.md`]: text,
  [`studies/a/sources/${name}/notes.yaml`]: `notes:
  - id: ${idOf('note-', name)}
    anchor: { kind: source, source: ${idOf('src-', name)}, start: ${text.indexOf(quote)}, end: ${text.indexOf(quote) + quote.length} }
    quote: ${quote}
`,
})

/**
 * Each session differs in one respect that the rows rely on: S01 has a recording and so plays, S02
 * has only an order and so shows no time range, S03 is a stakeholder's. The folder s03-copy also
 * claims the id S01, with a later import, yet the row for S01 must still name the first.
 */
const files = {
  'studies/a/study.yaml': 'id: study-a\nname: Pilot\n',
  ...sessionFiles(
    'a',
    'S01',
    { a: 12.5 },
    'imported: 2026-01-01T00:00:00Z\nrecording: { file: r.mp4, duration: 60 }\n',
  ),
  'studies/a/sessions/s01/r.mp4': 'video',
  ...sessionFiles('a', 'S02', { order: 3 }),
  'studies/a/sessions/s02/transcript.yaml': 'timing: order\n',
  ...sessionFiles('a', 'S03', { boss: 1 }, 'kind: stakeholder\n'),
  'studies/a/sessions/s03-copy/session.yaml':
    'id: S01\nname: Copy\nimported: 2027-01-01T00:00:00Z\n',
  ...sessionFiles('a', 'S04', { gone: 1 }),
  ...document('diary', 'diary-entry', 'Day 1. It took an hour.', 'took an hour'),
  ...document('talk', 'stakeholder-notes', 'We lose them.', 'lose them'),
  ...analysisFiles('a', 'churn', 'r', 212),
  ...findingFiles('a', 'x', { cited: '+a +qr:r', more: 'count: off\n' }),
}

/**
 * Parts that are empty or absent drop out of the line, so a row also shows what must not be there,
 * such as a time for a Document. Evidence that is unavailable gives just its reason.
 */
const describe = (found: ResearchResolution): string => {
  if (found.status === 'unavailable') return found.reason
  const { label, time, quote, text, detail, origin, sessions, support, date, open } = found
  return [
    `${label} (${origin})`,
    time && `${time.start}–${time.end}`,
    quote || text,
    detail,
    sessions.join(),
    support,
    date,
    `→ ${open.view.ref} @${open.at?.time}${open.at?.play ? ' plays' : ''}`,
  ]
    .filter(Boolean)
    .join(', ')
}

// A Note cited under the wrong type must give another reason than one that doesn't exist: "diary"
// is there but isn't a transcript note, while "no" is in none of the files.
test.each([
  [
    'transcript-note',
    'note-',
    'a',
    'S01 (Interview S01), 12.5–17.5, Said a, S01, 2026-01-01, → S01 @12.5 plays',
  ],
  [
    'transcript-note',
    'note-',
    'order',
    'S02 (Interview S02), Said order, S02, 2026-01-02, → S02 @3',
  ],
  [
    'transcript-note',
    'note-',
    'boss',
    'S03 (Interview S03), 1–6, Said boss, Stakeholders said, 2026-01-03, → S03 @1',
  ],
  ['transcript-note', 'note-', 'diary', 'Not a transcript note'],
  ['transcript-note', 'note-', 'no', 'Note deleted'],
  [
    'source-note',
    'note-',
    'diary',
    `Ana (diary), took an hour, 2026-02-02, → ${idOf('src-', 'diary')} @10`,
  ],
  [
    'source-note',
    'note-',
    'talk',
    `Ana (talk), lose them, Stakeholders said, 2026-02-02, → ${idOf('src-', 'talk')} @3`,
  ],
  ['source-note', 'note-', 'a', 'Not a source note'],
  [
    'quant-result',
    'qr-',
    'r',
    'Result r (churn), n = 212, 2026-02-03, → studies/a/analyses/churn @0',
  ],
  [
    'study-finding',
    'f-',
    'x',
    'Pilot (Pilot), Finding x, observed across several sessions, S01, 2026-02-03, → study-a @0',
  ],
  ['study-finding', 'f-', 'no', 'Finding deleted'],
] as const)('%s %s%s is %s', async (type, prefix, name, expected) => {
  const { workspace } = await temporaryWorkspace({ files })
  const [found] = await workspace.resolveEvidence([{ type, v: 1, id: idOf(prefix, name) }])
  expect(describe(found as ResearchResolution)).toBe(expected)
})

test('a Document that changed above a cited passage doesn’t hang the change that cites it', async () => {
  const { workspace, read, write } = await temporaryWorkspace({
    files: {
      ...files,
      ...insightFiles('x', ''),
      ...findingFiles('a', 'y', { cited: '+src:diary' }),
    },
  })
  // Looking the passage up moves its anchor, a write that queues behind the change under way.
  const moves = async (name: string, change: () => Promise<unknown>) => {
    // The new words push the passage down without changing it. "Insight first. " is 15 long, so
    // the start goes from 10 to 25.
    await write('studies/a/sources/diary/source.md', `${name} first. Day 1. It took an hour.`)
    // A change that waited for the anchor's write while that write waited for the change would
    // never return, and the test would time out here.
    await change()
    const start = `${name} first. Day 1. It `.length
    expect(await read('studies/a/sources/diary/notes.yaml')).toContain(`start: ${start}`)
  }
  const cited = [{ type: 'source-note', v: 1, id: idOf('note-', 'diary') }]
  await moves('Insight', () =>
    run(workspace, 'updateInsight', idOf('ins-', 'x'), { evidence: cited }, {}),
  )
  // This Finding already cites the diary in its file, so even a move that passes no evidence has
  // to look the passage up.
  await moves('Finding', () => run(workspace, 'moveFinding', idOf('f-', 'y'), 0))
  // One more write has to get its turn, which it couldn't if an earlier one still held the queue.
  await run(workspace, 'writeKeyTakeaway', 'studies/a', 'Later saves go on', '')
})
