/*
 * Runs the note operations on temporary workspaces built from literal YAML and Markdown, and
 * compares their results with the text then found in the files. `study` lays out a Study with one
 * Session, `run` performs an operation by name, `read` fetches a file, and `refusal` yields the
 * message of a call that has to fail. `write` changes a file without going through an operation,
 * which is how edits by other programs are played; a later operation then has to place the Notes
 * anew. No workspace is shared between tests, but the steps inside one test build on each other
 * and can't be reordered.
 */
import { expect, onTestFinished, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { builtInModules, openWorkspace } from '../../index'
import type { Anchor } from '../../records/model/records'
import { runResearch as run } from '../../records/run-research'
import { codebookStarter } from '../codebook/starter-dimensions'
import { checkAnchor, toNote } from './anchors'
import { findNote } from './note-lookup'

/**
 * `id('a')` gives `note-aaaaaaaaaa`. Some fixtures spell that form out in Markdown links, so a
 * change here has to be made there too.
 */
const id = (letter: string) => `note-${letter.repeat(10)}`
const SESSION = 'studies/a/sessions/talk'
const NOTES = `${SESSION}/notes.yaml`

/**
 * Ends with a line break so that entries can be joined into one list. `rest` has to bring its own
 * four-space indent and closing line break, or the next entry would run into it. Without `rest`
 * there is neither text nor quote, and the entry still reads as a Note.
 */
const entry = (letter: string, rest = '', anchor = 'kind: transcript, start: 1, end: 2') =>
  `  - id: ${id(letter)}\n    anchor: { ${anchor} }\n${rest}`

/**
 * The given files are spread last, so a test can replace the Session or the Study by using the
 * same path. Session S01 in `talk` is there unless that is done.
 */
const study = (files: Record<string, string> = {}) =>
  temporaryWorkspace({
    files: {
      'codebook/codebook.yaml': codebookStarter(),
      'studies/a/study.yaml': 'id: study-aaaaaaaaaa\nname: A\n',
      [`${SESSION}/session.yaml`]: 'id: S01\nname: Talk\nattributes: { segment: SMB }\n',
      ...files,
    },
  })

// Both times in the fourth case differ by a thousandth, and the message shows them in hundredths:
// 12.345 as 12.35 and 12.344 as 12.34. Equal ends are refused only for a response span here; a
// transcript Note from 3 to 3 is created further down.
test.each([
  [
    null,
    'A Note needs an anchor: a transcript time range, a Document passage or a survey response.',
  ],
  [{ kind: 'clip' }, 'Unknown anchor kind "clip": use transcript, source or response.'],
  [{ kind: 'transcript', start: 1 }, 'The end time must be a number of seconds from the start.'],
  [
    { kind: 'transcript', start: 12.345, end: 12.344 },
    "A Note can't end (12.34s) before it starts (12.35s).",
  ],
  [
    { kind: 'source', start: 1, end: 2 },
    "A source anchor needs its `source`: the Document's src- id.",
  ],
  [
    { kind: 'source', source: 'src-a', start: 5, end: 4 },
    "A passage can't end (4) before it starts (5).",
  ],
  [
    { kind: 'response', dataset: 'ds-a', respondent: 'R0001' },
    'A response anchor needs its variable.',
  ],
  [
    { kind: 'response', dataset: 'd', respondent: 'R', variable: 'v', span: { start: 5, end: 5 } },
    'A response span needs whole-number character offsets with start before end.',
  ],
])('the anchor %j is refused', (anchor, message) => {
  expect(() => checkAnchor(anchor)).toThrow(message)
})

test('an anchor keeps its own fields and nothing else', () => {
  // 1.239 is kept as 1.24, and the unknown `by` is dropped rather than refused.
  expect(checkAnchor({ end: 2, kind: 'transcript', start: 1.239, by: 'me' })).toEqual({
    kind: 'transcript',
    start: 1.24,
    end: 2,
  })
  // The missing text is not what makes this null, since the entries made by `entry` have none
  // either and are read as Notes.
  expect(toNote({ id: 'note-x', anchor: { kind: 'transcript', start: 0, end: 0 } })).toBeNull()
})

test('a Note is written for people, and the file around it stays', async () => {
  const { workspace, read } = await study()
  // Untidy on purpose: the blank speaker is left out of the file, the quote loses its outer
  // spaces, the repeated tag is written once, and 754.204 becomes 754.2.
  const first = await run(workspace, 'createNote', 'S01', {
    anchor: { kind: 'transcript', start: 754.204, end: 781.9 },
    speaker: ' ',
    quote: ' I gave up: "nothing" worked ',
    tags: ['code-sentiment-pain-point', 'code-sentiment-pain-point'],
  })
  // Compared as a whole because layout counts as well: the anchor and the tags stay on one line,
  // the starter's comment is kept at the top, and the colon in the quote forces YAML quotes around
  // it.
  expect(
    await read(NOTES),
  ).toBe(`# Notes. Each \`id\` is stable: never change it. \`text\` is the note itself, \`quote\`
# the exact words said. \`tags\` are code ids from the Codebook
# (\`quillmoor codes\`).
notes:
  - id: ${first.id}
    anchor: { kind: transcript, start: 754.2, end: 781.9 }
    quote: 'I gave up: "nothing" worked'
    tags: [ code-sentiment-pain-point ]
    source: manual
    author: ${first.author}
`)
  // Given by folder instead of by S01, and added after a Note that stands later in the talk. The
  // text is 200 characters with its last space, long enough to be wrapped by a printer with a
  // usual line width.
  await run(workspace, 'createNote', SESSION, {
    anchor: { kind: 'transcript', start: 3, end: 3 },
    text: 'long '.repeat(40),
  })
  const { notes, codes } = await run(workspace, 'readNotes', 'S01')
  // Notes come back by time, not in file order: the one at 3 seconds was appended second.
  expect(notes.map(({ anchor }) => 'start' in anchor && anchor.start)).toEqual([3, 754.2])
  expect(codes.at(-1)?.id).toBe('code-clip')
  // The id alone is enough to delete a Note; the answer names the file it was found in.
  expect(await run(workspace, 'deleteNote', first.id)).toEqual({ id: first.id, file: NOTES })
  // The pattern allows no line break between the words, so it fails if the long text is folded. It
  // also shows that the comment at the top outlives the deletion.
  expect(await read(NOTES)).toMatch(/^# Notes[\s\S]*\n {4}text: (long )*long\n/)
})

test('an edit changes what it names and tolerates what was there', async () => {
  // Holds things a new Note could not have: two values of Sentiment, a code the Codebook lacks,
  // and an entry that is no Note. The comments and the anchor standing before the id show whether
  // the file is changed in place.
  const { workspace, read } = await study({
    [NOTES]: `notes: # by hand
  - anchor: { kind: transcript, start: 1, end: 2 }
    id: ${id('a')} # first
    tags: [code-sentiment-idea, code-sentiment-neutral, code-gone]
    source: agent
    skill: take-session-notes
    rationale: Why
  - not a note
`,
  })
  // The tags are the same three in another order, so neither the unknown code nor the double
  // Sentiment is refused: what a Note already had may stay. Clearing differs by field: `rationale:
  // null` removes its key, while the empty speaker is written as `speaker: null`.
  const edited = await run(
    workspace,
    'updateNote',
    id('a'),
    {
      text: ' New ',
      speaker: '',
      rationale: null,
      confidence: 'low',
      tags: ['code-gone', 'code-sentiment-idea', 'code-sentiment-neutral'],
    },
    {},
  )
  expect(edited).toMatchObject({ text: 'New', speaker: null, source: 'agent', confidence: 'low' })
  // Keys that were there keep their places, and new ones are appended in the order text, speaker,
  // confidence. Both comments and the entry that is no Note have to survive.
  expect(await read(NOTES)).toBe(`notes: # by hand
  - anchor: { kind: transcript, start: 1, end: 2 }
    id: ${id('a')} # first
    tags: [code-gone, code-sentiment-idea, code-sentiment-neutral]
    source: agent
    skill: take-session-notes
    text: New
    speaker: null
    confidence: low
  - not a note
`)
  const update = (patch: object) => refusal(run(workspace, 'updateNote', id('a'), patch, {}))
  // Idea and Neutral passed together above because the Note had both. Adding Positive makes it a
  // new choice, and then the rule of one value applies to the three of them.
  expect(
    await update({
      tags: ['code-sentiment-idea', 'code-sentiment-neutral', 'code-sentiment-positive'],
    }),
  ).toBe('Sentiment takes one value, but this has Positive and Neutral and Idea.')
  expect(await update({ tags: ['code-insight-gain'] })).toBe(
    'Insight type is a general tag for Study Findings, Insights, not for Notes.',
  )
  // Unlike `code-gone`, which was accepted above, this unknown code was not on the Note before.
  expect(await update({ tags: ['nope'] })).toBe('No code "nope" in the Codebook this Study uses.')
  // Text and tags can be edited, but an anchor can't change its kind.
  expect(await update({ anchor: { kind: 'source', source: 's', start: 0, end: 1 } })).toBe(
    "A transcript Note can't become a source one; delete it and add a new one.",
  )
  expect(await update({ confidence: 'sure' })).toBe('Confidence must be one of: high, medium, low')
})

// The second owner lies under `surveys` but climbs out of it with `..`, so it has to be refused as
// a folder that is no Dataset, although the anchor itself is complete.
test.each<[string, Anchor, string]>([
  ['S09', { kind: 'transcript', start: 1, end: 2 }, 'No such Session: S09'],
  [
    'studies/a/surveys/..',
    { kind: 'response', dataset: 'ds-a', respondent: 'R0001', variable: 'var-a' },
    'A response Note belongs to a Dataset: give its folder, studies/<study>/surveys/<dataset>.',
  ],
])('a Note on %s is refused', async (owner, anchor, message) => {
  const { workspace } = await study()
  expect(await refusal(run(workspace, 'createNote', owner, { anchor, text: 'x' }))).toBe(message)
})

test('a copied Session takes no edit from the one it was copied from', async () => {
  const copy = `${SESSION}-copy/notes.yaml`
  const { workspace, read } = await study({
    [NOTES]: `notes:\n${entry('a')}`,
    [copy]: `notes:\n${entry('a')}${entry('b')}`,
  })
  // The order matters: after this edit the copy is the file written last, and the lookup of `a`,
  // which stands in both files, still has to choose the original.
  await run(workspace, 'updateNote', id('b'), { text: 'only in the copy' }, {})
  await run(workspace, 'updateNote', id('a'), { text: 'in both' }, {})
  expect(await read(NOTES)).toContain('in both')
})

test('a copied Session leaves the original its evidence, and gets Notes of its own', async () => {
  // This folder name sorts before `talk`, and its import is a month later. If the first folder by
  // name were taken for the original, the wrong file would be reported as the duplicate below.
  const copy = 'studies/a/sessions/Copy of s'
  // One link has spaces inside its brackets and one has none. The first has to be rewritten with
  // its spaces kept, and the second has to stay, because only `a` is in both Sessions.
  const cited =
    '---\nnotesHash: 000000000000\n---\n- Said [[ note-aaaaaaaaaa ]] and [[note-bbbbbbbbbb]]\n'
  const { workspace, read, write } = await study({
    [`${SESSION}/session.yaml`]: 'id: S01\nname: Talk\nimported: 2026-04-01T00:00:00.000Z\n',
    [NOTES]: `notes:\n${entry('a')}`,
    [`${copy}/session.yaml`]: 'id: S01\nname: Copy\nimported: 2026-05-01T00:00:00.000Z\n',
    [`${copy}/notes.yaml`]: `# ours\nnotes:\n${entry('a')}${entry('b')}`,
    [`${copy}/summary.md`]: cited,
    'studies/a/synthesis/findings/f.md': `---\nevidence:\n  - { type: transcript-note, v: 1, id: ${id('a')} }\n---\n# F`,
  })
  const finding = () => run(workspace, 'readFinding', 'f')
  // Two folders with the id S01 count as one Session. Once the copy is S02 the total becomes two,
  // while the Finding still rests on the original's Note alone, hence 1/2 further down.
  expect((await finding()).count.label).toBe('1/1 session')
  // Picks the paths of the issues about ids used twice; other issues of the fixture don't matter
  // here.
  const told = async () =>
    (await workspace.validate()).issues
      .filter(({ message }) => /already used/.test(message))
      .map(({ path }) => path)
  expect(await told()).toEqual([`${copy}/notes.yaml`])

  // The hash has to be taken before the new id is given. It makes the summary current, so that
  // `stale: false` at the end shows that changing the ids of cited Notes does not make it out of
  // date.
  const { currentHash } = await run(workspace, 'readSummary', copy)
  await write(`${copy}/summary.md`, cited.replace('000000000000', currentHash))
  expect(await run(workspace, 'giveNewId', copy)).toMatchObject({ id: 'S02', duplicateOf: null })
  // Only `a` was in both files and gets a new id. `b` was the copy's own, so whatever cites it
  // stays right.
  const [first, second] = (await run(workspace, 'readNotes', 'S02')).notes
  expect(first!.id).not.toBe(id('a'))
  expect(second!.id).toBe(id('b'))
  // Built from the old text with one id replaced, so any other change to the file, such as a lost
  // `# ours`, fails.
  expect(await read(`${copy}/notes.yaml`)).toBe(
    `# ours\nnotes:\n${entry('a').replace(id('a'), first!.id)}${entry('b')}`,
  )
  expect(await run(workspace, 'readSummary', 'S02')).toMatchObject({
    stale: false,
    body: `- Said [[ ${first!.id} ]] and [[note-bbbbbbbbbb]]\n`,
  })
  expect((await finding()).count.label).toBe('1/2 sessions')
  expect(await told()).toEqual([])
})

// The copies lie in the same folder and hold the same id, so a search through the files for that
// id could meet them too. Only `notes.yaml` counts.
test('a drive’s conflict copies never take an edit from the file that counts', async () => {
  const notes = `notes:\n${entry('a', '    text: Old\n')}`
  const { workspace, read } = await study({
    [NOTES]: notes,
    [`${SESSION}/notes 2.yaml`]: notes,
    [`${SESSION}/notes (Ana's conflicted copy).yaml`]: notes,
  })
  expect((await findNote(workspace, id('a')))?.file).toBe(NOTES)
  await run(workspace, 'updateNote', id('a'), { text: 'New' }, {})
  expect(await read(NOTES)).toContain('text: New')
  expect(await read(`${SESSION}/notes 2.yaml`)).toBe(notes)
})

test('broken notes files say so, and hide only their own Notes', async () => {
  // The list is never closed, so the file does not parse, but the id of `a` can still be found in
  // it as plain text. The two deletions below depend on that.
  const { workspace } = await study({
    [NOTES]: `notes: [\n# ${id('a')}`,
    'studies/a/sessions/x/notes.yaml': `notes:\n${entry('b')}`,
  })
  expect(await refusal(run(workspace, 'readNotes', 'S01'))).toBe(
    `${NOTES} is not valid YAML, so its Notes can't be shown. Run \`quillmoor validate ${NOTES}\` to see where.`,
  )
  expect(await refusal(run(workspace, 'deleteNote', id('a')))).toContain("so it can't be changed.")
  // `c` stands in no file, so the answer is that there is no such Note. For `a` the broken file
  // mentions the id, and saying the same would hide the real reason.
  expect(await refusal(run(workspace, 'deleteNote', id('c')))).toBe(`No Note ${id('c')}`)
  // Reading one Session fails on a broken file, but reading the Study goes on: the broken Session
  // gives 0 Notes and its neighbour still gives 1.
  const { sessions } = await run(workspace, 'readStudyNotes', 'studies/a')
  expect(sessions.map(({ notes }) => notes.length)).toEqual([0, 1])
})

test('Notes on a Document follow their quotes, also when a Finding that cites one is moved', async () => {
  const folder = 'studies/a/sources/report'
  const { workspace, read, write } = await study({
    [`${folder}/source.yaml`]: 'id: src-aaaaaaaaaa\ntitle: Report\nkind: desk-research\n',
    [`${folder}/source.md`]: 'One *two* three. Four.\n',
  })
  const anchor = (start: number, end: number) =>
    ({ kind: 'source', source: 'src-aaaaaaaaaa', start, end }) as const
  const create = (range: Anchor, quote: string) =>
    run(workspace, 'createNote', 'src-aaaaaaaaaa', { anchor: range, quote })
  // The text has 23 characters with its line break. The range is checked even though the quote
  // could be found elsewhere.
  expect(await refusal(create(anchor(0, 99), 'One'))).toBe(
    'The passage ends at character 99, after the end of the text (23).',
  )
  expect(await refusal(create(anchor(0, 3), 'five'))).toBe(
    "The quote is not in the Document's text; quote it exactly.",
  )
  // The quote decides, not the range given: 0 to 3 is `One`, but the words are found at 5 to 15.
  // The asterisk between `two` and `three` lies inside that range and does not hinder the match.
  const moved = await create(anchor(0, 3), 'two three')
  expect(moved.anchor).toEqual(anchor(5, 15))
  const gone = await create(anchor(17, 22), 'Four.')
  const evidence = [{ ref: { type: 'source-note', v: 1, id: moved.id }, role: 'supports' as const }]
  const finding = await run(workspace, 'createFinding', 'studies/a', { evidence })

  // Thirteen characters are put in front, so 5 to 15 becomes 18 to 28. `Four.` is gone from here
  // on, which leaves the second Note without a place.
  await write(`${folder}/source.md`, 'Added above. One *two* three.\n')
  // No Notes are read here by the test itself: moving a Finding that cites one has to bring the
  // notes file up to date on its own. Creating an Insight does the same below.
  await run(workspace, 'moveFinding', finding.id, 0)
  expect(await read(`${folder}/notes.yaml`)).toContain('start: 18, end: 28 }')
  await write(`${folder}/source.md`, 'One *two* three.\n')
  await run(workspace, 'createInsight', { evidence: evidence.map(({ ref }) => ref) })
  expect(await read(`${folder}/notes.yaml`)).toContain('start: 5, end: 15 }')

  await write(`${folder}/source.md`, 'Then *two* three.\n')
  const { notes, unplaced } = await run(workspace, 'readSourceNotes', folder)
  expect(notes.map(({ id }) => id)).toEqual([moved.id, gone.id])
  // A Note whose quote is gone is still returned, and is listed as unplaced rather than dropped.
  expect(unplaced).toEqual([gone.id])
  // The anchors were rewritten more than once, yet the History shows a single upkeep entry, and it
  // touches the notes file only.
  const moves = (await workspace.history.list()).filter(({ owner }) => owner === 'upkeep')
  expect(moves).toMatchObject([{ files: [{ path: `${folder}/notes.yaml` }] }])
})

// Edits a list at random for many turns and checks after each one that the Note still stands at
// the same paragraph. The numbers come from a fixed start, so a failure can be repeated exactly.
test('a Note without a quote stands at its paragraph as long as that is there', async () => {
  const folder = 'studies/a/sources/report'
  let [seed, made] = [7, 0]
  // A multiplicative generator that yields 0 to `limit` - 1. The first step is 7 * 48271 = 337897,
  // and 337897 % 6 = 1, so the first paragraph gets 4 + 1 = 5 words. The products stay below 2^53
  // and are therefore exact. An extra call anywhere shifts the whole sequence after it.
  const below = (limit: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % limit
  }
  // `made` only grows, so no word is used twice. Paragraphs can't resemble each other by chance,
  // and a Note at the wrong one can't go unnoticed.
  const word = () => `w${made++}`
  /** The same paragraph, whatever it says by now. */
  interface Line {
    words: string[]
  }
  const line = (): Line => ({ words: Array.from({ length: 4 + below(6) }, word) })
  const lines = Array.from({ length: 8 }, line)
  // Held by reference: the edits below change its `words` in place, so `noted` goes on telling
  // what the right paragraph says wherever it has moved to.
  const noted = lines[3]!
  const shown = () => lines.map(({ words }) => `- ${words.join(' ')}.\n`).join('')
  const { workspace, read } = await study({
    [`${folder}/source.yaml`]: 'id: src-aaaaaaaaaa\ntitle: Report\nkind: desk-research\n',
    [`${folder}/source.md`]: shown(),
  })
  const words = `${noted.words.join(' ')}.`
  // The start lies after the `- ` of the list item, because the Note is on the paragraph's words
  // and not on its marker.
  const start = shown().indexOf(words)
  const anchor = { kind: 'source', source: 'src-aaaaaaaaaa', start, end: start + words.length }
  await run(workspace, 'createNote', folder, { anchor: anchor as Anchor, text: 'Risky' })
  for (let turn = 0; turn < 60; turn++) {
    for (let changes = 1 + below(3); changes > 0; changes--) {
      const at = below(lines.length)
      const one = lines[at]!
      const way = below(4)
      // The ways are: put a new paragraph in front, replace a word, take a paragraph out, or add a
      // word. The noted one is never taken out, so it must never be unplaced. When a removal isn't
      // allowed, because it is the noted one or only four are left, that change does nothing.
      if (way === 0) lines.splice(at, 0, line())
      else if (way === 1) one.words[below(one.words.length)] = word()
      else if (way === 2 && one !== noted && lines.length > 4) lines.splice(at, 1)
      else if (way === 3) one.words.splice(below(one.words.length), 0, word())
    }
    const text = shown()
    // Goes through the workspace, unlike the plain `write` of the other tests. The Notes are read
    // after each turn, so at most three changes lie between two readings.
    await workspace.writeFile(`${folder}/source.md`, text)
    const { notes, unplaced } = await run(workspace, 'readSourceNotes', folder)
    const { start, end } = notes[0]!.anchor as { start: number; end: number }
    const says = `${noted.words.join(' ')}.`
    // The range is checked against the text just written and the stored passage against the
    // expected words; either could be out of date while the other is right.
    expect([text.slice(start, end), notes[0]!.passage, unplaced]).toEqual([says, says, []])
    // What was taken out of the paragraph is nowhere else.
    expect(await read(`${folder}/notes.yaml`)).toContain(`passage: ${says}\n`)
  }
})

/**
 * Differs from the noted sentence in one word. Each has 8 different words and 7 are shared, so
 * their likeness is 7 / 8 = 0.875, above the 0.7 that `ALIKE` asks for. Likeness alone would
 * therefore take this neighbour for the noted paragraph.
 */
const LIKE_IT = 'Ann Lee starts the long day at the depot.'
const NOTED = 'Ann Lee ends the long day at the depot.'

// `P1 goes.` shares no word with the old text, so only its place between two known neighbours can
// tell. The reworded one shares 6 of 8 words, 0.75, and is found by likeness. The joined one is
// found because its neighbour now contains the old words. In the last case the similar neighbour
// is already matched to its own former text, so nothing is left.
test.each([
  ['another was put above it, and a name is out', ['New', LIKE_IT, 'P1 goes.', 'Rain'], 'P1 goes.'],
  [
    'moved and reworded',
    ['Rain', LIKE_IT, 'Ann Lee ends it at the depot.'],
    'Ann Lee ends it at the depot.',
  ],
  ['run into the one above', [`${LIKE_IT} ${NOTED}`, 'Rain'], `${LIKE_IT} ${NOTED}`],
  ['gone', [LIKE_IT, 'Rain'], null],
])(
  'a paragraph changed while the app was closed is known again: %s',
  async (_, after, expected) => {
    const folder = 'studies/a/sources/report'
    const text = [LIKE_IT, NOTED, 'Rain'].join('\n\n')
    const { workspace, root, dataRoot, write } = await study({
      [`${folder}/source.yaml`]: 'id: src-aaaaaaaaaa\ntitle: Report\nkind: desk-research\n',
      [`${folder}/source.md`]: text,
    })
    const start = text.indexOf(NOTED)
    const anchor: Anchor = {
      kind: 'source',
      source: 'src-aaaaaaaaaa',
      start,
      end: start + NOTED.length,
    }
    await run(workspace, 'createNote', folder, { anchor, text: 'Risky' })
    // Closed before the text is written, so the running workspace can't observe the change. What
    // the paragraph was has to come from what was kept earlier.
    await workspace.close()
    await write(`${folder}/source.md`, after.join('\n\n'))
    // Opened with the same root and data root as before, so that the second workspace starts from
    // what the first one left.
    const again = await openWorkspace(root, { modules: builtInModules, watch: false, dataRoot })
    onTestFinished(() => again.close())
    const { notes, unplaced } = await run(again, 'readSourceNotes', folder)
    // An unplaced Note is still in `notes`, so its passage would say nothing about being found; it
    // is turned into null first.
    expect(unplaced.length > 0 ? null : notes[0]!.passage).toBe(expected)
  },
)

test('a Note is taken back alone after an agent changed the Document above it', async () => {
  const folder = 'studies/a/sources/report'
  const { workspace, read, write } = await study({
    [`${folder}/source.yaml`]: 'id: src-aaaaaaaaaa\ntitle: Report\nkind: desk-research\n',
    [`${folder}/source.md`]: 'One two three four.\n',
  })
  // The range is 0 to 3 each time and the quote finds the real place. The newest History entry is
  // read right after the creation, before anything else can add one.
  const take = async (quote: string) => {
    const anchor = { kind: 'source', source: 'src-aaaaaaaaaa', start: 0, end: 3 } as const
    const note = await run(workspace, 'createNote', folder, { anchor, quote })
    return { ...note, entry: (await workspace.history.list())[0]!.id }
  }
  // The reading is needed: writing the text alone leaves the old numbers in the notes file, and
  // the undo would then have nothing moved to cope with.
  const change = async (text: string) => {
    await write(`${folder}/source.md`, text)
    await run(workspace, 'readSourceNotes', folder)
  }
  const places = async () =>
    [...(await read(`${folder}/notes.yaml`)).matchAll(/start: (\d+)/g)].map(([, at]) => Number(at))
  const notes = [await take('two'), await take('three')]
  await change('Number one two three four.\n')
  const last = await take('four')
  await change('First two three four.\n')
  // `four` was noted at 21 and now stands at 16, and the other two have moved as well. Undoing its
  // creation has to remove that Note alone and leave 6 and 10, not bring back the places of that
  // time.
  expect(await places()).toEqual([6, 10, 16])
  expect(await workspace.undo(last.entry)).toMatchObject({ undone: true })
  expect(await places()).toEqual([6, 10])
  expect(await workspace.undo(notes[1]!.entry)).toMatchObject({ undone: true })
  expect(await places()).toEqual([6])
  // The undo is an entry itself, and undoing it brings the Note on `three` back.
  const [undoing] = await workspace.history.list()
  await change('At first two three four.\n')
  expect(await workspace.undo(undoing!.id)).toMatchObject({ undone: true })
  // The first Note keeps its current place, 9, while the restored one returns with the 10 it had
  // when it was removed. The next reading sets it right by its quote, at 14 after the added comma.
  expect(await places()).toEqual([9, 10])
  await change('At first two, three four.\n')
  expect(await places()).toEqual([9, 14])

  // What another program wrote there since is no moved place.
  const { entry } = await take('four')
  // A foreign line is a real change to the file, not just moved numbers, so the undo has to give
  // way and report the conflict instead of overwriting it.
  await write(`${folder}/notes.yaml`, `${await read(`${folder}/notes.yaml`)}# theirs\n`)
  await change('Then first two, three four.\n')
  const conflicts = [{ path: `${folder}/notes.yaml`, by: [] }]
  expect(await workspace.undo(entry)).toEqual({ undone: false, conflicts })
})

test('queries count Notes, and the Sessions that count', async () => {
  // `rest` may run over several lines: what follows the tags in the string brings its own indent,
  // as with `source: agent` below.
  const tagged = (letter: string, rest: string) => entry(letter, `    tags: ${rest}\n`)
  const { workspace } = await study({
    [NOTES]: `notes:\n${tagged('a', '[code-sentiment-idea, code-sentiment-idea]')}${tagged('b', '[]\n    source: agent')}`,
    'studies/a/sessions/boss/session.yaml': 'id: S02\nkind: stakeholder\n',
    'studies/a/sessions/boss/notes.yaml': `notes:\n${tagged('c', '[code-sentiment-idea]\n    author: Ana')}`,
  })
  // The stakeholder's Note counts as a Note but that Session does not, so there are 3 Notes and 1
  // Session. The tag given twice on one Note counts once, which makes 2 for Idea. Empty and null
  // filters are dropped and not matched against.
  expect(
    await run(workspace, 'queryNotes', { by: 'tag', filters: { study: '', tag: null } }),
  ).toEqual({
    filters: {},
    by: 'tag',
    total: 3,
    matched: 3,
    sessions: 1,
    groups: [
      { key: 'code-sentiment-idea', label: 'Sentiment: Idea', notes: 2, sessions: 1 },
      { key: '', label: 'Untagged', notes: 1, sessions: 1 },
    ],
  })
  const byAuthor = await run(workspace, 'queryNotes', { by: 'author', filters: { session: 'S02' } })
  // `total` is taken before the filter and `matched` after it. The group has no Session because
  // its only one is the stakeholder's.
  expect(byAuthor).toMatchObject({
    total: 3,
    matched: 1,
    groups: [{ key: 'Ana', label: 'Ana', sessions: 0 }],
  })
  // The casts get past the type checker, so that the checks at run time are what is tested.
  expect(await refusal(run(workspace, 'queryNotes', { filters: { tag: 5 as never } }))).toBe(
    'The tag filter must be text.',
  )
  expect(await refusal(run(workspace, 'queryNotes', { by: 'code' as never }))).toBe(
    "Can't group by “code”; use one of tag, session, author, study.",
  )
})

test('a Note added while the agent writes the same file leaves the agent’s there', async () => {
  const { workspace, read, write } = await study({ [NOTES]: `notes:\n${entry('a')}` })
  const { researcher } = workspace
  // Creating a Note asks for the researcher, and that moment is used to let another program write
  // the file. The check for `b` makes it happen once: a second write would replace the whole file
  // and take the new Note with it.
  workspace.researcher = async () => {
    if (!(await read(NOTES)).includes(id('b')))
      await write(NOTES, `notes:\n${entry('a')}${entry('b')}`)
    return researcher()
  }
  const anchor = { kind: 'transcript' as const, start: 3, end: 4 }
  const added = await run(workspace, 'createNote', 'S01', { anchor, text: 'mine' })
  const { notes } = await run(workspace, 'readNotes', 'S01')
  // Both have to be there: the agent's `b` must not be overwritten, and the new Note must not be
  // lost to the agent's write.
  expect(notes.map((note: { id: string }) => note.id)).toEqual([id('a'), id('b'), added.id])
})

test('two people’s Sessions of one number: the later gets another, and what is surely its own follows', async () => {
  const [first, later] = [SESSION, 'studies/a/sessions/later']
  // What a Finding cites decides whose S05 its text means: `a` belongs to the earlier Session and
  // `b` to the later one.
  const finding = (cites: string, text: string) =>
    `---\nevidence:\n  - { type: transcript-note, v: 1, id: ${id(cites)} }\n---\n# F\n\n${text}\n`
  const { workspace, read } = await study({
    [`${first}/session.yaml`]: 'id: S05\nname: Ana\nimported: 2026-04-01T00:00:00.000Z\n',
    [NOTES]: `notes:\n${entry('a')}`,
    [`${later}/session.yaml`]: 'id: S05\nname: Ben\nimported: 2026-05-01T00:00:00.000Z\n',
    [`${later}/notes.yaml`]: `notes:\n${entry('b')}`,
    [`${later}/summary.md`]: 'S05 waits.\n',
    'studies/a/synthesis/findings/f-1.md': finding('a', 'S05 leaves.'),
    'studies/a/synthesis/findings/f-2.md': finding('b', 'S05 stays, S051 not.'),
    'studies/a/synthesis/summary.md': 'S05 is unlike the others.\n',
  })
  // Sessions are named by their time of import, since the number is what they share. The earlier
  // one keeps S05, so there is nothing to do for it.
  expect(await run(workspace, 'renumberSessions', ['2026-04-01T00:00:00.000Z'])).toEqual([])
  // The Study's summary cites no Note, so its S05 could be either Session. It is left as it is and
  // its line is reported for someone to decide.
  expect(await run(workspace, 'renumberSessions', ['2026-05-01T00:00:00.000Z'])).toEqual([
    {
      name: 'Ben',
      from: 'S05',
      to: 'S06',
      unclear: [{ file: 'studies/a/synthesis/summary.md', line: 'S05 is unlike the others.' }],
    },
  ])
  expect(await read(`${later}/summary.md`)).toBe('S06 waits.\n')
  expect(await read('studies/a/synthesis/findings/f-1.md')).toContain('S05 leaves.')
  // Only the whole number is replaced; S051 merely begins with the same characters.
  expect(await read('studies/a/synthesis/findings/f-2.md')).toContain('S06 stays, S051 not.')
})

test('a Session that gets another number keeps its Notes, and its copy stays one', async () => {
  const [later, copy] = ['studies/a/sessions/later', 'studies/a/sessions/later copy']
  // Used for the Session and its copy alike. The same import time and the same Note mark them as
  // one Session in two folders, unlike the other S05, which was imported earlier.
  const mine = 'id: S05\nname: Ben\nimported: 2026-05-01T00:00:00.000Z\n'
  const { workspace, read } = await study({
    [`${SESSION}/session.yaml`]: 'id: S05\nname: Ana\nimported: 2026-04-01T00:00:00.000Z\n',
    [`${later}/session.yaml`]: mine,
    [`${later}/notes.yaml`]: `notes:\n${entry('b')}`,
    [`${copy}/session.yaml`]: mine,
    [`${copy}/notes.yaml`]: `notes:\n${entry('b')}`,
  })
  const renumber = () => run(workspace, 'renumberSessions', ['2026-05-01T00:00:00.000Z'])
  // One result for two folders: the copy is not a further clash and must not get S07. The second
  // run finds nothing left to change.
  expect(await renumber()).toMatchObject([{ from: 'S05', to: 'S06' }])
  expect(await renumber()).toEqual([])
  for (const folder of [later, copy]) {
    expect(await read(`${folder}/session.yaml`)).toContain('id: S06')
    // The Note keeps its id although both folders have it; only giving a copy a new id of its own
    // changes that.
    expect(await read(`${folder}/notes.yaml`)).toContain(id('b'))
  }
})

// With both S05 in Study `a`, the entry in its Finding could mean either, so it stays and is
// reported. With the other one in Study `b`, S05 in Study `a` can only be the renumbered Session,
// and it becomes S06.
test.each([
  [
    'a',
    'S05',
    [{ file: 'studies/a/synthesis/findings/f-1.md', line: 'notApplicable: [S04, S05]' }],
  ],
  ['b', 'S06', []],
])(
  'a Session not applicable as S05, which one of Study %s keeps, is marked %s once it has another number',
  async (other, marked, unclear) => {
    const finding = (id: string) => `---\nnotApplicable: [S04, ${id}]\ncount: on\n---\n# F\n`
    const later = 'studies/a/sessions/later'
    // `own` is in the Study of the renumbered Session, `theirs` in Study `b`. The latter must keep
    // S05 in both cases, since a number is only looked at within its own Study.
    const [own, theirs] = ['a', 'b'].map((name) => `studies/${name}/synthesis/findings/f-1.md`)
    const { workspace, read } = await study({
      'studies/b/study.yaml': 'name: B\n',
      [`studies/${other}/sessions/first/session.yaml`]:
        'id: S05\nimported: 2026-04-01T00:00:00.000Z\n',
      [`${later}/session.yaml`]: 'id: S05\nimported: 2026-05-01T00:00:00.000Z\n',
      [own!]: finding('S05'),
      [theirs!]: finding('S05'),
    })
    expect(await run(workspace, 'renumberSessions', ['2026-05-01T00:00:00.000Z'])).toMatchObject([
      { unclear },
    ])
    expect([await read(own!), await read(theirs!)]).toEqual([finding(marked), finding('S05')])
  },
)
