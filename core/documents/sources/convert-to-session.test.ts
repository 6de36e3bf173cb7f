/*
 * Converts a Document into a Session inside temporary workspaces and compares the files before,
 * after and once undone. The shared constants build one study: a Word file with a short talk, a
 * Markdown text of it with extra labels, and five Notes that each need a different treatment. Some
 * tests replace single files of that study to provoke a refusal. The last ones call the functions
 * that rewrite citations and Notes directly, on small texts without a workspace.
 */
import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { findingFiles, idOf, insightFiles } from '../../../test/study-files'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { wordFile } from '../../../test/word-file'
import { runResearch } from '../../records/run-research'
import { movedNotes } from './move-notes'
import { recited } from './recite-notes'

const folder = 'studies/a/sources/talk'
const LINES = [
  'Ana 0:01',
  'Setting up took us a whole week.',
  'Bo 0:05',
  'Why did it take so long, and what would have made it any quicker for the people in your team?',
  'Ana 0:20',
  'We never found the button.',
]
const original = wordFile(...LINES)
/** As long lines with labels, which make the Document look like a transcript. */
const MARKDOWN = `${LINES.map((line) => `Ana: ${line}`).join('\n\n')}\n\nTyped by Cy\n`

/**
 * The anchor counts characters of `source.md` and spans ten of them, however long the quote is.
 * `more` goes in as a whole line of YAML, so it brings its own indent and line break.
 */
const note = (name: string, start: number, quote: string, more = '') =>
  `  - id: ${idOf('note-', name)}\n    anchor: { kind: source, source: src-a000000000, start: ${start}, end: ${start + 10} }\n    quote: ${quote}\n    text: About ${name}\n${more}    tags: []\n`

/**
 * "a" differs from the spoken words in capitals and an ellipsis; "b" runs from Ana's words into
 * Bo's; "c" begins as Bo does, but goes on with words the talk lacks; "d" is said nowhere and
 * starts 12 characters before the end, at "Typed by Cy"; "e" has a transcript anchor already and
 * must stay as it is.
 */
const NOTES = `# mine
notes:
${note('a', 0, 'took us... a whole WEEK')}${note('b', 3, 'a whole week. Why did', '    speaker: Carl\n')}${note('c', 0, 'why did it take so long and whatever the transcriber heard here that was never said in the room')}${note('d', MARKDOWN.length - 12, 'nobody said this at all')}  - id: ${idOf('note-', 'e')}
    anchor: { kind: transcript, start: 1, end: 2 }
`

const files: Record<string, string | Uint8Array> = {
  'studies/a/study.yaml': 'name: Checkout\n',
  [`${folder}/source.yaml`]:
    'id: src-a000000000\ntitle: Talk\nkind: stakeholder-notes\nfile: original.docx\noriginal: Talk.docx\nformat: docx\ndate: 2023-05-03\n',
  [`${folder}/source.md`]: MARKDOWN,
  [`${folder}/original.docx`]: original,
  [`${folder}/notes.yaml`]: NOTES,
  ...findingFiles('a', 'x', { cited: '+src:a +src:z' }),
  ...insightFiles('y', 'src:d'),
}

test('a Document becomes a Session, its Notes and citations follow, and undo brings all back', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ files })
  // Segments and speakers come from the Word file: `source.md` puts "Ana:" before Bo's lines, too.
  expect(await runResearch(workspace, 'checkSourceTranscript', folder)).toEqual({
    convertible: true,
    segments: 3,
    speakers: ['Ana', 'Bo'],
    timed: true,
  })
  const { session, moved, unplaced } = await runResearch(
    workspace,
    'convertSourceToSession',
    folder,
  )
  expect(session).toMatchObject({
    id: 'S01',
    name: 'Talk',
    date: '2023-05-03',
    stakeholder: false,
    hasTranscript: true,
  })
  // Three of five: "d" is moved as well but reported apart, and "e" has nothing to move.
  expect(moved).toBe(3)
  expect(unplaced).toEqual([{ id: idOf('note-', 'd'), text: 'About d' }])
  expect(await workspace.exists(folder)).toBe(false)

  const notes = await read(`${session.folder}/notes.yaml`)
  // Times are in seconds. A moved Note ends where the line after its last one starts: "a" lies in
  // Ana's first line and gets 1 to 5, "b" covers two lines and gets 1 to 20. No line follows the
  // one at 20, so "d" starts and ends there. "b" has two people in it, so no speaker is put below
  // its anchor.
  expect(notes.match(/anchor: .*\n( {4}speaker: .*)?/g)).toEqual([
    'anchor: { kind: transcript, start: 1, end: 5 }\n    speaker: Ana',
    'anchor: { kind: transcript, start: 1, end: 20 }\n',
    'anchor: { kind: transcript, start: 5, end: 20 }\n    speaker: Bo',
    'anchor: { kind: transcript, start: 20, end: 20 }\n    speaker: Ana',
    'anchor: { kind: transcript, start: 1, end: 2 }\n',
  ])
  expect(notes).toMatch(/^# mine\n/)
  expect(notes).toContain(
    `  # Placed by its position in the original: its quote wasn’t found in the transcript. Check the moment.\n  - id: ${idOf('note-', 'd')}`,
  )
  const finding = `studies/a/synthesis/findings/${idOf('f-', 'x')}.md`
  // The finding cites "a", which moved, and "z", which is no Note of this Document and so keeps
  // its type.
  expect((await read(finding)).match(/\w+-note(?=, v)/g)).toEqual([
    'transcript-note',
    'source-note',
  ])
  // The insight cites "d": its citation must follow although its quote wasn't found.
  expect(await read(`insights/${idOf('ins-', 'y')}.md`)).toContain('type: transcript-note')

  const [latest] = await workspace.history.list()
  expect(latest?.label).toBe('Convert source to session')
  // A single undo has to take back the Session, the removed folder and the changed citations
  // together.
  await workspace.undo(latest!.id)
  expect(await workspace.exists(session.folder)).toBe(false)
  expect(await readFile(`${root}/${folder}/original.docx`)).toEqual(Buffer.from(original))
  expect(await read(`${folder}/notes.yaml`)).toBe(NOTES)
  expect(await read(finding)).toBe(files[finding])
})

test('asked twice at once, a Document becomes one Session', async () => {
  const { workspace } = await temporaryWorkspace({ files })
  const answers = await Promise.all(
    [1, 2].map(() => refusal(runResearch(workspace, 'convertSourceToSession', folder))),
  )
  // Either call may win, so the answers are sorted. The other one finds the Document's folder
  // gone.
  expect(answers.sort()).toEqual([
    `No such Document: ${folder}`,
    expect.stringContaining('not refused'),
  ])
  expect(await workspace.list('studies/a/sessions')).toHaveLength(1)
})

test.each([
  [
    'a web page',
    {
      [`${folder}/source.yaml`]: 'file: original.html\noriginal: Talk.html\n',
      [`${folder}/original.html`]: 'x',
    },
    'Talk.html is not a format Sessions read (VTT, SRT, TXT, Markdown, DOCX, CSV or Excel).',
  ],
  [
    'prose',
    { [`${folder}/source.md`]: 'We met.\n' },
    'Its lines don’t start with times or speakers, so it doesn’t read as a transcript.',
  ],
  [
    'no original',
    { [`${folder}/source.yaml`]: 'file: gone.docx\n' },
    'Its original file is missing, so there is no transcript to read.',
  ],
])('%s can’t become a Session', async (_, changed, reason) => {
  // `changed` replaces files of the same path and leaves the rest. For "prose", the Word file
  // still holds the talk, and `source.md` alone leads to the refusal.
  const { workspace } = await temporaryWorkspace({ files: { ...files, ...changed } })
  expect(await runResearch(workspace, 'checkSourceTranscript', folder)).toEqual({
    convertible: false,
    reason,
  })
  expect(await refusal(runResearch(workspace, 'convertSourceToSession', folder))).toBe(reason)
  expect(await workspace.exists(folder)).toBe(true)
})

test('citations written over several lines are found too', () => {
  const cited = (type: string) =>
    `---\nevidence:\n  - type: ${type}\n    id: ${idOf('note-', 'a')}\n---\n\nBody  \n`
  // The same id under another type must stay, and so must the two blanks behind "Body".
  const moved = new Set([idOf('note-', 'a')])
  expect(recited(cited('source-note'), moved)).toBe(cited('transcript-note'))
  expect(recited(cited('quant-result'), moved)).toBe(cited('quant-result'))
})

test('Notes on paragraphs that begin with a name and a time quote the words of those lines', () => {
  // Many lines share their words, as each odd one is "Yes.", so a quote's words alone can't tell
  // which line it belongs to.
  const segments = Array.from({ length: 40 }, (_, at) => {
    const [speaker, text] = at % 2 ? ['Doe, Ana', 'Yes.'] : ['Bo', at % 3 ? 'And then?' : 'Yes?']
    return { start: at * 60, end: at * 60 + 9, speaker, text }
  })
  const paragraphs = segments.map(({ start, speaker, text }, at) =>
    at % 4 ? `${speaker} (${start / 60}:00): ${text}` : `[${start / 60}:00] ${speaker}: ${text}`,
  )
  const notes = paragraphs.map((quote, at) => {
    const start = paragraphs.slice(0, at).join('\n\n').length
    return `  - { anchor: { kind: source, start: ${start}, end: ${start + 9} }, quote: "${quote}" }\n`
  })
  const text = `notes:\n${notes.join('')}`
  const moved = movedNotes({ file: 'notes.yaml', text }, paragraphs.join('\n\n'), segments)
  expect(moved!.text.match(/(?<= start: )\d+/g)).toEqual(segments.map(({ start }) => `${start}`))
  // The label is cut from the quote, which keeps only what was said.
  expect(moved!.text.match(/(?<=quote: ")[^"]+/g)).toEqual(segments.map(({ text }) => text))
})

test('a Note whose id was never finished moves, but stands for no citation', () => {
  const text =
    'notes:\n  - { id: note-TODO, anchor: { kind: source, start: 0, end: 2 }, quote: Hi }\n'
  const segments = [{ start: 4, end: 5, speaker: null, text: 'Hi' }]
  expect(movedNotes({ file: 'notes.yaml', text }, 'Hi', segments)).toMatchObject({
    ids: new Set(),
    moved: 1,
  })
})
