import { expect, test } from 'vitest'
import { findingFiles, idOf, insightFiles, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'

test('citations say where their Notes are, whoever made a Session of a Document or took that back', async () => {
  const note = `{ id: ${idOf('note-', 'b')}, anchor: { kind: source, source: ${idOf('src-', 'a')}, start: 0, end: 2 }, text: See ${idOf('note-', 'a')} }`
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/x/study.yaml': 'name: X\n',
      ...sessionFiles('x', 'S01', { a: 1 }),
      'studies/x/sources/talk/source.yaml': `id: ${idOf('src-', 'a')}\n`,
      'studies/x/sources/talk/notes.yaml': `notes:\n  - ${note}\n`,
      ...findingFiles('x', 'f', { cited: '+src:a +b +src:gone' }),
      ...insightFiles('i', 'src:a'),
    },
  })
  await runResearch(workspace, 'reciteMovedNotes')
  const finding = await read(`studies/x/synthesis/findings/${idOf('f-', 'f')}.md`)
  expect(finding.match(/\w+-note(?=, v)/g)).toEqual([
    'transcript-note',
    'source-note',
    'source-note',
  ])
  expect(await read(`insights/${idOf('ins-', 'i')}.md`)).toContain('type: transcript-note')
})
