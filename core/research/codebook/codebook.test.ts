/*
 * Runs the research commands against temporary Workspaces and compares both their answers and the
 * exact text of the files afterwards. The text matters because people edit these files by hand:
 * comments, unknown keys and mistyped entries have to survive a command. Refusals are compared by
 * their message, often along with a look at whether the files stayed as they were.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { dimensionProblems } from '../../records/model/general-tag-rules'
import { runResearch as run } from '../../records/run-research'
import { codesFor, readDimensions } from './codebook-file'
import { codebookStarter } from './starter-dimensions'

const SHARED = 'codebook/codebook.yaml'
const study = 'studies/a/study.yaml'

/**
 * Each argument becomes one entry in braces on its own line, so 'id: code-a' gives `  - { id:
 * code-a }`.
 */
const codebook = (...codes: string[]) =>
  `codes:\n${codes.map((code) => `  - { ${code} }\n`).join('')}`

test('a new Workspace starts with two general tag dimensions', async () => {
  const { workspace } = await temporaryWorkspace({ files: { [SHARED]: codebookStarter() } })
  const { global, reserved, dimensions } = await run(workspace, 'readCodebook')
  expect(global).toEqual([])
  expect(reserved.map(({ name }) => name)).toEqual([
    'Task start',
    'Task end',
    'Task success',
    'Task fail',
  ])
  expect(dimensions.map(({ name, select }) => `${name} ${select}`)).toEqual([
    'Sentiment one',
    'Insight type one',
    'Highlights many',
  ])
})

test('codes are written so that people can read them, and read whatever people wrote', async () => {
  // Of these three entries only code-x is read as a code: code-clip is built in and code-Bad isn't
  // a valid id. All three must still be in the file at the end.
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [study]: 'name: A\n',
      [SHARED]: codebook('id: code-Bad', 'id: code-clip', 'id: code-x, jira: PRJ-7'),
    },
  })
  const code = await run(workspace, 'createCode', {
    name: ' Onboarding ',
    definition: 'First week',
  })
  const own = await run(workspace, 'createCode', {
    name: 'Own',
    study: 'studies/a',
    parent: code.id,
  })
  // code-x has no colour and is first among the entries that count, so it shows as cat-1 and the
  // new code gets cat-2.
  expect(code).toMatchObject({ name: 'Onboarding', colour: 'cat-2', study: null })
  // The Study's first code starts at cat-1 again, though the shared code-x already shows that
  // colour.
  expect(own).toMatchObject({ colour: 'cat-1', study: 'studies/a', parent: code.id })
  expect(await read(SHARED)).toBe(`codes:
  - { id: code-Bad }
  - { id: code-clip }
  - { id: code-x, jira: PRJ-7 }
  - id: ${code.id}
    name: Onboarding
    definition: First week
    colour: cat-2
`)
  expect(await read('studies/a/codebook.yaml')).toMatch(/^# Codes only this Study uses.*\ncodes:\n/)
  const codes = await codesFor(workspace, 'studies/a')
  // The slice skips the four task codes that codesFor puts first. Shared codes follow, then the
  // Study's own, then the values of general tags, here only Clip from Highlights. code-x has no
  // name and shows its id.
  expect(codes.map(({ name }) => name).slice(4)).toEqual(['code-x', 'Onboarding', 'Own', 'Clip'])
})

test('a change of the Codebook leaves alone what people wrote around it', async () => {
  const text = `owner: Ana   # ask her first

codes:
  # Getting started

  - id: code-a # the oldest
    name: Setup
    jira: PRJ-7

  - id: Code_mistyped
    definition: Kept until somebody mends its id

  # Only for calls
  - { id: code-b, name: Help }

dimensions:
  - id: dim-mood
    values:
      - { id: code-red, name: "Red" }
      - { id: none }
  - id: dim-energy
    values:
      # Wide awake
      - id: code-high
        why: Coffee
`
  const { workspace, read } = await temporaryWorkspace({ files: { [SHARED]: text } })
  await run(workspace, 'updateCode', 'code-a', { name: 'Set-up', parent: 'code-b' }, {})
  const renamed = text.replace('Setup', 'Set-up')
  // The new key goes after the last one of its entry, behind the unknown `jira`; the comment
  // beside the id and the blank lines stay.
  expect(await read(SHARED)).toBe(renamed.replace('PRJ-7\n', 'PRJ-7\n    parent: code-b\n'))
  await run(workspace, 'deleteCode', 'code-b')
  // The pattern takes out the blank line, the comment above code-b and the entry itself. It starts
  // from `renamed`, which has no `parent` line, so deleting code-b must also take that line off
  // code-a.
  const without = renamed.replace(/\n {2}# Only for calls\n.*\n/, '')
  expect(await read(SHARED)).toBe(without)
  await run(workspace, 'mergeDimensions', 'dim-energy', 'dim-mood')
  // dim-energy comes right after dim-mood, so moving its value to the end of dim-mood's list
  // leaves only its two opening lines to remove. The comment and the `why` key travel with the
  // value.
  expect(await read(SHARED)).toBe(without.replace('  - id: dim-energy\n    values:\n', ''))
})

test('names, parents and colours are checked over all files', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      [study]: 'name: A\n',
      [SHARED]: codebook(
        'id: code-a, name: Setup',
        'id: code-b, name: B, parent: code-a',
        'id: code-c, name: C, parent: code-b',
      ),
      'studies/a/codebook.yaml': codebook('id: code-own, name: Own'),
    },
  })
  // Runs a command by its name with untyped arguments, so that values like the colour 'red' can be
  // passed at all.
  const refused = (name: string, ...args: unknown[]) =>
    refusal(workspace.run('research', name, ...args))
  expect(await refused('createCode', { name: ' ' })).toBe('A code needs a name')
  // The clash is with a code in a Study's file, found although the new code would be shared, and
  // regardless of case.
  expect(await refused('createCode', { name: 'OWN' })).toBe('There is already a code named Own')
  expect(await refused('createCode', { name: 'task start' })).toBe(
    'There is already a code named Task start',
  )
  expect(await refused('createCode', { name: 'x', parent: 'code-own' })).toBe(
    'No shared code code-own; a shared code can only nest under another shared code',
  )
  expect(await refused('createCode', { name: 'x', colour: 'red' })).toBe(
    'Colour must be one of: cat-1, cat-2, cat-3, cat-4, cat-5, cat-6',
  )
  // code-c is under code-b, which is under code-a, so the walk up from code-c arrives at code-a
  // itself.
  expect(await refused('updateCode', 'code-a', { parent: 'code-c' })).toBe(
    'A code cannot be nested under itself or one of its children',
  )
  expect(await refused('updateCode', 'code-task-end', { name: 'x' })).toBe(
    'Reserved task codes are built in and cannot be changed',
  )
  // Other Studies couldn't see the code that would be left, so a shared code doesn't merge into a
  // Study's own.
  expect(await refused('mergeCodes', 'code-a', 'code-own')).toBe(
    'Setup can only be merged into a shared code or a code of the same Study',
  )
  expect(await refused('deleteCode', 'code-none')).toBe('No code code-none')
})

/**
 * The id is filled up to ten characters: '1' becomes note-1000000000. `tags` is pasted in with its
 * brackets, so a test can put a comment behind the list.
 */
const note = (id: string, tags: string) =>
  `  - id: note-${id.padEnd(10, '0')}\n    anchor: { kind: transcript, start: 1, end: 2 }\n    tags: ${tags}\n`

test('merging a code rewrites its tags everywhere and keeps the tree without circles', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [study]: 'name: A\n',
      [SHARED]: codebook(
        'id: code-top',
        'id: code-a, parent: code-top',
        'id: code-b, parent: code-a',
        'id: code-c, parent: code-b',
      ),
      'studies/a/sessions/s/notes.yaml': `# mine\nnotes:\n${note('1', '[code-c, code-a] # why')}${note('2', '[code-a]')}`,
      'studies/a/sessions/s/summary.md': '- [[code-a]] Text [[code-a]]\n',
      'studies/a/synthesis/findings/f.md': '---\ntags: [code-a]\n---\n# Finding\n',
      'insights/i.md': '---\ntags:\n  - code-x\n---\n# Insight',
    },
  })
  // code-a counts 4: two Notes, the summary and the finding. The second [[code-a]] in the summary,
  // inside the text, doesn't count.
  expect((await run(workspace, 'readCodebook')).global.map(({ usage }) => usage)).toEqual([
    0, 4, 0, 1,
  ])
  // code-c sits two levels below code-a. It has to move up to code-a's parent, code-top, while
  // code-b goes from code-a to code-c; otherwise the two would be each other's parent.
  expect(await run(workspace, 'mergeCodes', 'code-a', 'code-c')).toEqual({ rewritten: 4 })
  const { global } = await run(workspace, 'readCodebook')
  expect(global.map(({ id, parent, usage }) => `${id} < ${parent}: ${usage}`)).toEqual([
    'code-top < null: 0',
    'code-b < code-c: 0',
    'code-c < code-top: 4',
  ])
  expect(await read('studies/a/sessions/s/notes.yaml')).toContain('tags: [code-c] # why')
  // Only the link that opens the list item is a tag; the same link within the text stays as
  // somebody wrote it.
  expect(await read('studies/a/sessions/s/summary.md')).toBe('- [[code-c]] Text [[code-a]]\n')
  expect(await read('studies/a/synthesis/findings/f.md')).toBe(
    '---\ntags: [code-c]\n---\n# Finding\n',
  )
  // This file has no tag to change, so it isn't written anew and still ends without a line break.
  expect(await read('insights/i.md')).toBe('---\ntags:\n  - code-x\n---\n# Insight')
  expect(await run(workspace, 'deleteCode', 'code-c')).toEqual({ rewritten: 4 })
  expect(await read('studies/a/synthesis/findings/f.md')).toBe('---\ntags: []\n---\n# Finding\n')
})

// The first text leaves a list open, the second has the same key twice; either counts as a file
// that doesn't parse.
test.each(['notes: [\n', 'tags: [ code-a ]\ntags: [ code-a ]\n'])(
  'one file that does not parse stops a merge before anything is written: %j',
  async (broken) => {
    const files = {
      [SHARED]: codebook('id: code-a', 'id: code-b'),
      [study]: 'name: A\n',
      'studies/a/sessions/1/notes.yaml': `notes:\n${note('1', '[code-a]')}`,
      'studies/a/sessions/2/notes.yaml': broken,
    }
    const { workspace, read } = await temporaryWorkspace({ files })
    await expect(run(workspace, 'mergeCodes', 'code-a', 'code-b')).rejects.toThrow(
      "studies/a/sessions/2/notes.yaml doesn't parse, so its tags can't be updated. Fix it first (quillmoor validate).",
    )
    // The Notes of Session 1 are readable and do have code-a, yet they must be unchanged too: a
    // merge that stopped halfway would leave both codes in use.
    for (const [path, text] of Object.entries(files)) expect(await read(path)).toBe(text)
  },
)

test('two codes with one id are told, and neither is written over the other', async () => {
  const files = {
    [SHARED]: 'codes:\n  - { id: code-a, name: One }\n  - { id: code-a, name: Two }\n',
  }
  // An id can't say which of the two entries is meant, so changing and deleting are both refused,
  // with the two named.
  const { workspace, read } = await temporaryWorkspace({ files })
  const { global } = await run(workspace, 'readCodebook')
  expect(global.map(({ name, isTwin }) => [name, isTwin])).toEqual([
    ['One', true],
    ['Two', true],
  ])
  expect(await refusal(run(workspace, 'updateCode', 'code-a', { name: 'Three' }, {}))).toContain(
    `One (${SHARED}) and Two (${SHARED}) have the same id, code-a.`,
  )
  expect(await refusal(run(workspace, 'deleteCode', 'code-a'))).toContain('the same id')
  expect(await read(SHARED)).toBe(files[SHARED])
})

test('a codebook that does not parse is never replaced', async () => {
  // Only the first is invalid YAML. The others parse but have the wrong shape: text instead of a
  // list of codes, a list at the top, text instead of dimensions. Reading leaves those parts out,
  // so writing back would lose them.
  for (const broken of [
    'codes: [\n',
    'codes: none\n',
    '- code-a\n',
    'codes: []\ndimensions: x\n',
  ]) {
    const { workspace, read } = await temporaryWorkspace({ files: { [SHARED]: broken } })
    const message = "codebook/codebook.yaml doesn't parse. Fix it first (quillmoor validate)."
    await expect(run(workspace, 'createCode', { name: 'New' })).rejects.toThrow(message)
    await expect(run(workspace, 'addStarterDimensions')).rejects.toThrow(message)
    expect(await read(SHARED)).toBe(broken)
  }
})

test('codes made at the same time are all kept', async () => {
  const { workspace } = await temporaryWorkspace()
  const names = ['One', 'Two', 'Three']
  // The commands start together on a Workspace without a codebook. If each wrote from what it had
  // read at the start, the last one would drop the others' codes.
  await Promise.all(names.map((name) => run(workspace, 'createCode', { name })))
  expect((await run(workspace, 'readCodebook')).global.map(({ name }) => name)).toEqual(names)
})

test('dimensions and their values are made, changed, moved and merged', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [SHARED]: codebookStarter(),
      [study]: 'name: A\n',
      'studies/a/sessions/s/notes.yaml': `notes:\n${note('1', '[code-sentiment-pain-point]')}`,
    },
  })
  expect(await refusal(run(workspace, 'createDimension', { name: 'highlights' }))).toBe(
    'There is already a dimension named Highlights',
  )
  expect(
    await refusal(
      run(workspace, 'createDimension', { name: 'Mood', values: ['Red', 'Green', 'red'] }),
    ),
  ).toBe('This dimension already has a value named Red')
  // A Note has a Sentiment value, so the dimension can't stop applying to Notes until that tag is
  // gone.
  expect(
    await refusal(
      run(workspace, 'updateDimension', 'dim-sentiment', { appliesTo: ['insights'] }, {}),
    ),
  ).toBe('1 Note uses Sentiment. Remove it from them first, or keep it for Notes.')
  expect(await refusal(run(workspace, 'deleteDimension', 'dim-highlights'))).toBe(
    'Highlights is built in: it can’t be changed, merged or deleted.',
  )

  const mood = await run(workspace, 'createDimension', { name: 'Mood', values: ['Red', 'Green'] })
  // A dimension made by the command takes one value, whereas an entry in a file without `select`
  // reads as `many`.
  expect(mood).toMatchObject({
    select: 'one',
    appliesTo: ['notes', 'summaries', 'findings', 'insights'],
  })
  expect(mood.values.map(({ colour }) => colour)).toEqual(['cat-1', 'cat-2'])
  // Positions beyond either end are allowed: -3 makes Mood the first dimension, and 99 puts Red
  // last, after Green.
  await run(workspace, 'moveDimension', mood.id, -3)
  await run(workspace, 'moveDimensionValue', mood.values[0]!.id, 99)
  // `mood` still has the order from before the move, so values[1] is Green. It now shares its name
  // with a value of Sentiment, which matters in the merge below.
  await run(workspace, 'updateDimensionValue', mood.values[1]!.id, { name: 'Pain point' }, {})
  const [first] = await readDimensions(workspace)
  expect(first?.values.map(({ name }) => name)).toEqual(['Pain point', 'Red'])

  // Sentiment's Pain point becomes Mood's value of that name, so the one Note is rewritten to that
  // id. The other values move over with their own ids, which makes five.
  expect(await run(workspace, 'mergeDimensions', 'dim-sentiment', mood.id)).toEqual({
    rewritten: 1,
  })
  const dimensions = await readDimensions(workspace)
  expect(dimensions.map(({ name, values }) => [name, values.length])).toEqual([
    ['Mood', 5],
    ['Insight type', 5],
    ['Highlights', 1],
  ])
  expect(await read('studies/a/sessions/s/notes.yaml')).toContain(`tags: [${mood.values[1]!.id}]`)
  // Its other values live on in Mood, so Sentiment can't come back under their ids.
  expect(await run(workspace, 'addStarterDimensions')).toEqual([])
})

test('a dimension that takes in another allows what is tagged by then', async () => {
  const notes = 'studies/a/sessions/s/notes.yaml'
  // Stands in for the outer helper here: these Notes also have text, and repeating a letter ten
  // times completes the id, because the file is validated as a whole.
  const note = (id: string, tags: string) =>
    `  - id: note-${id.repeat(10)}\n    text: A\n    anchor: { kind: transcript, start: 0, end: 1 }\n    tags: [${tags}]\n`
  const { workspace } = await temporaryWorkspace({
    files: {
      [study]: 'id: study-0123456789\nname: A\n',
      'studies/a/sessions/s/session.yaml': 'id: S01\nname: S\n',
      [notes]: `notes:\n${note('a', 'code-sentiment-idea')}`,
      [SHARED]: codebookStarter(),
    },
  })
  const merged = async (from: string) => {
    await run(workspace, 'mergeDimensions', from, 'dim-insight-type')
    const found = (await readDimensions(workspace)).find(({ id }) => id === 'dim-insight-type')
    expect((await workspace.validate([notes])).issues).toEqual([])
    return [found?.select, found?.appliesTo]
  }
  // Insight type wasn't for Notes, but a Note now has one of its values, so `notes` is added. One
  // value per item still holds, so `select` stays `one`.
  expect(await merged('dim-sentiment')).toEqual(['one', ['notes', 'findings', 'insights']])
  const mood = await run(workspace, 'createDimension', { name: 'Mood', values: ['Red'] })
  const both = `code-sentiment-idea, ${mood.values[0]!.id}`
  await workspace.writeFile(notes, `notes:\n${note('a', both)}`)
  // The Note has a value from each dimension, two of the same one after the merge, so `select` has
  // to become `many`. Mood was for summaries too, but none is tagged, so they aren't added.
  expect(await merged(mood.id)).toEqual(['many', ['notes', 'findings', 'insights']])
})

test('general tags keep to their dimension’s rules', async () => {
  const { workspace } = await temporaryWorkspace({ files: { [SHARED]: codebookStarter() } })
  const dimensions = await readDimensions(workspace)
  expect(
    dimensionProblems(dimensions, 'notes', [
      'code-sentiment-idea',
      'code-sentiment-pain-point',
      'code-insight-gain',
      'code-clip',
    ]),
  ).toEqual([
    'Sentiment takes one value, but this has Pain point and Idea',
    'Insight type is a general tag for Study Findings, Insights, not for Notes',
  ])
})
