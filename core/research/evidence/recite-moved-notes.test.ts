/*
 * Checks that citations follow Notes between a Document and a Session made of it. Each test writes
 * a Workspace in which citations or places no longer fit, runs 'reciteMovedNotes' without a list
 * of files, and reads the files back. The first covers the cited types, the second the places that
 * must be converted before the types can be right.
 */
import { expect, test } from 'vitest'
import { findingFiles, idOf, insightFiles, sessionFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'

test('citations say where their Notes are, whoever made a Session of a Document or took that back', async () => {
  // The text of this Note names Note a, so the Document's notes file mentions a without holding
  // it. A mention alone can't tell where a is: the Note itself has to be looked up.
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
  // In the order of citation: a is now a Session's Note, b is a Document's, and the one that no
  // file holds keeps the type it was cited with.
  expect(finding.match(/\w+-note(?=, v)/g)).toEqual([
    'transcript-note',
    'source-note',
    'source-note',
  ])
  // Without a list of files the run covers Insights as well as Findings.
  expect(await read(`insights/${idOf('ins-', 'i')}.md`)).toContain('type: transcript-note')
})

test('Notes that came to a Session with places in its Document get theirs in the transcript', async () => {
  const file = 'studies/x/sessions/s01/notes.yaml'
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/x/study.yaml': 'name: X\n',
      ...sessionFiles('x', 'S01'),
      'studies/x/sessions/s01/transcript.yaml':
        'segments:\n  - { start: 0, end: 4, speaker: Ana, text: And then? }\n  - { start: 4, end: 9, speaker: Bo, text: I gave up. }\n',
      [file]: `notes:\n  - { id: ${idOf('note-', 'a')}, anchor: { kind: source, source: ${idOf('src-', 'a')}, start: 20, end: 27 }, quote: gave up, tags: [] }\n`,
      ...findingFiles('x', 'f', { cited: '+src:a' }),
    },
  })
  await runResearch(workspace, 'reciteMovedNotes')
  expect(await read(file)).toContain('anchor: { kind: transcript, start: 4, end: 9 }, speaker: Bo')
  expect(await read(`studies/x/synthesis/findings/${idOf('f-', 'f')}.md`)).toContain(
    'type: transcript-note',
  )
})
