/*
 * Runs whole imports on temporary Workspaces and checks what ends up in the Dataset's folder, in
 * the private store and in the history. `setUp` gives each test its own folders, and `outside`
 * writes the file to import. Most tests go through `runResearch`, as a caller would, and compare
 * files, returned records or the words of a refusal. The later ones cover imports that run
 * together, fail, are cancelled or are undone.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import type { Workspace } from '../../kernel/model/workspace'
import { writeZip } from '../../reading/zip'
import { runResearch } from '../../records/run-research'
import { columnName } from './build-variables'
import { importDataset } from './import-dataset'

const study = 'studies/a'

/**
 * Small, but awkward on purpose: quotes inside a header, a comma and a line break inside cells, a
 * respondent without an email, and two headers, `Q1` and `q1!`, that lead to the same column name.
 */
const ANSWERS = `Email;Ärger über "Preis"?;Tools;Q1;q1!
ana@example.org;Agree;Mail;5;a
ben@example.org;Strongly agree;"Mail, Chat";-99;b,c
;Neutral;Chat;3;"two
lines"
`

/**
 * The private store and the file to import each get a folder of their own, apart from the
 * Workspace. Files passed in are added to the Study's, and one with the same path replaces it.
 */
async function setUp(files: Record<string, string> = {}) {
  const privateStoreRoot = await temporaryFolder('private')
  const temporary = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'id: study-a\nname: A\n', ...files },
    privateStoreRoot,
  })
  const folder = await temporaryFolder('import')
  const outside = async (name: string, content: string) => {
    await writeFile(join(folder, name), content)
    return join(folder, name)
  }
  // Looks through subfolders too and returns full paths, so tests need not know how the store is
  // arranged.
  const privateFiles = async () =>
    (await readdir(privateStoreRoot, { recursive: true, withFileTypes: true }))
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name))
  return { ...temporary, outside, privateFiles }
}

/** A workbook with a survey's first wave, and `second` on its other sheet. */
const waves = (second: string, state = 'visible') =>
  writeZip(
    Object.entries({
      'xl/workbook.xml': `<workbook><sheet name="Wave 1" r:id="a"/><sheet name="Wave 2" state="${state}" r:id="b"/></workbook>`,
      'xl/_rels/workbook.xml.rels':
        '<Relationships><Relationship Id="a" Target="1.xml"/><Relationship Id="b" Target="2.xml"/></Relationships>',
      'xl/1.xml':
        '<worksheet><row><c t="str"><v>Q1</v></c></row><row><c><v>1</v></c></row></worksheet>',
      'xl/2.xml': `<worksheet>${second}</worksheet>`,
    }).map(([name, xml]) => ({ name, data: Buffer.from(xml) })),
  )

/**
 * Takes the first entry of the history, so it has to be called right after the change that it
 * should undo.
 */
const undoLatest = async (workspace: Workspace) =>
  workspace.undo((await workspace.history.list())[0]!.id)

test('a survey export becomes a Dataset, its personal columns stay outside the Workspace', async () => {
  const { workspace, read, outside, privateFiles } = await setUp()
  const source = await outside('pricing_survey.csv', ANSWERS)
  const preview = await runResearch(workspace, 'readDatasetFile', source)
  // The preview shows the file's name with a space, while the Dataset below keeps the underscore.
  expect(preview).toMatchObject({ name: 'pricing survey', adapter: 'table', respondents: 3 })
  const dataset = await runResearch(workspace, 'importDataset', { study, source, keepRaw: true })
  const { folder } = dataset
  expect(dataset).toMatchObject({ name: 'pricing_survey', respondents: 3, rawKept: true })
  // The email column is gone, while respondents keep their order. The second `q1` becomes `q1_2`,
  // and a cell with a comma is now quoted, because the comma separates the columns here.
  expect(await read(`${folder}/data.csv`)).toBe(
    'respondent,arger_uber_preis,tools,q1,q1_2\n' +
      'R0001,Agree,Mail,5,a\n' +
      'R0002,Strongly agree,"Mail, Chat",-99,"b,c"\n' +
      'R0003,Neutral,Chat,3,"two\nlines"\n',
  )
  // Ids differ from run to run, so they are cut down to `var-` first. The private column is listed
  // without a `name`, as it has no column in `data.csv`. The scale has all five points, though
  // nobody chose the two lowest. The pattern has no end mark, so the variables after the second
  // are not checked here.
  expect((await read(`${folder}/schema.yaml`)).replace(/var-\w{10}/g, 'var-')).toMatch(
    /^(?:# .*\n){5}variables:\n {2}- id: var-\n {4}question: Email\n {4}type: single\n {4}level: nominal\n {4}pii: true\n {2}- id: var-\n {4}name: arger_uber_preis\n {4}question: Ärger über "Preis"\?\n {4}type: ordinal\n {4}level: ordinal\n {4}values:\n {6}- Strongly disagree\n {6}- Disagree\n {6}- Neutral\n {6}- Agree\n {6}- Strongly agree\n {4}pii: false\n/,
  )
  expect(await read(`${folder}/dataset.yaml`)).toMatch(
    /^(?:# .*\n){4}id: ds-\w{10}\nname: pricing_survey\nfile: pricing_survey\.csv\nadapter: table\nimported: .*Z\nraw: kept privately\nsource: manual\nauthor: .*\n$/,
  )
  // The two files are told apart by the length of their paths: the record has the shorter one, the
  // raw export the longer.
  const [document, raw] = (await privateFiles()).sort((a, b) => a.length - b.length)
  // The record refers to the Dataset, its variables and its respondents by id, which is how
  // private answers find their rows again. R0003 left the email blank and is listed all the same.
  expect(JSON.parse(await readFile(document!, 'utf8'))).toEqual({
    dataset: dataset.id,
    variables: [{ id: dataset.variables[0]!.id, header: 'Email', question: 'Email' }],
    respondents: { R0001: ['ana@example.org'], R0002: ['ben@example.org'], R0003: [''] },
  })
  expect(await readFile(raw!, 'utf8')).toBe(ANSWERS)
  expect((await workspace.validate([study])).issues).toEqual([])

  // Undoing takes the folder out of the Workspace, but both private files stay.
  await undoLatest(workspace)
  expect(await workspace.exists(folder)).toBe(false)
  expect(await privateFiles()).toHaveLength(2)
})

test('what the researcher chose holds, and what can’t go into the Workspace is refused', async () => {
  const { workspace, read, outside } = await setUp()
  // Two columns hold an email address: one as the whole cell, the other in the middle of a note.
  // Both have to be noticed.
  const source = await outside(
    'x.csv',
    'Name,Contact address,Note,Age\nAna,ana@example.org,call ana@example.org,30\n',
  )
  type Choice = { keep?: 'data' | 'private' | 'skip'; type?: 'text'; question?: string }
  const add = (columns: (Choice | object)[], more: object = {}) =>
    runResearch(workspace, 'importDataset', { study, source, columns, ...more })
  const skip = { keep: 'skip' }
  // Choices go by position, so `skip` has to stand in for each column left out between two others.
  // The name has no letters that a folder could take, which is why the folder is called `dataset`;
  // the spaces around the question are cut.
  const { folder, variables } = await add(
    [{ keep: 'data', question: ' Who? ' }, skip, skip, { type: 'text' }],
    { name: ' 日本 ' },
  )
  expect(folder).toBe('studies/a/surveys/dataset')
  expect(variables.map(({ question, type }) => `${question} ${type}`)).toEqual([
    'Who? single',
    'Age text',
  ])
  expect(await read(`${folder}/data.csv`)).toBe('respondent,name,age\nR0001,Ana,30\n')

  const emails = (header: string) =>
    `“${header}” holds email addresses. Personal data can’t go into the Workspace: keep it private or skip it.`
  // `{}` leaves a column to the import's own guess, so in each case only the choice that is wrong
  // can cause the refusal.
  const refused: [object[], string][] = [
    [[{ type: 'scale' }], 'Unknown type "scale" for “Name”.'],
    [[{ keep: 'maybe' }], 'Choose data, private or skip for “Name”.'],
    [[{}, { keep: 'data' }], emails('Contact address')],
    [[{}, {}, { keep: 'data' }], emails('Note')],
    [[skip, {}, skip, skip], 'Keep at least one column in the data.'],
  ]
  // One after the other, as each `add` would write to the same Study if it were not refused.
  for (const [columns, message] of refused) expect(await refusal(add(columns))).toBe(message)
  expect(await refusal(add([], { study: 'b' }))).toBe('No such Study: b')
  expect(await refusal(add([], { move: true }))).toBe(
    `Only a file in the Workspace can be moved into a Study: ${source}`,
  )
  // Only the folder of the first import is there, so no refusal left one behind.
  expect(await readdir(join(workspace.root, study, 'surveys'))).toEqual(['dataset'])
})

test('private answers are read again with the rows that the researcher took for answers', async () => {
  const { workspace, outside, privateFiles } = await setUp()
  // The cups 1 to 9 add up to 45, so the last row looks like a total. `asAnswers` says that it is
  // a respondent nevertheless, the tenth.
  const answers = Array.from({ length: 9 }, (_, n) => `Ana,${n + 1}\n`).join('')
  const source = await outside('x.csv', `Name,Cups\n${answers}Total,45\n`)
  const request = { study, source, asAnswers: ['figures' as const] }
  const { folder } = await runResearch(workspace, 'importDataset', request)
  const [record] = await privateFiles()
  const kept = await readFile(record!, 'utf8')
  expect(kept).toContain('"R0010":["Total"]')
  // The record is emptied and then filled again from the source. The call doesn't repeat
  // `asAnswers`, so the choice has to be remembered from the import; without it R0010 would be
  // lost.
  await writeFile(record!, '')
  await runResearch(workspace, 'restorePersonalData', folder, source)
  expect(JSON.parse(await readFile(record!, 'utf8'))).toEqual(JSON.parse(kept))
})

test('answers that may be names stay private until somebody says where they go', async () => {
  const { workspace, read, outside } = await setUp()
  const source = await outside('x.csv', 'Favourite,Age\nRose,30\nLily,41\nDaisy,52\n')
  // Returns the header of `data.csv`, which shows at once which columns went into the Workspace.
  // Called without choices, it leaves them all to the import.
  const header = async (columns?: { keep: 'data' }[]) => {
    const { folder } = await runResearch(workspace, 'importDataset', { study, source, columns })
    return (await read(`${folder}/data.csv`)).split('\n')[0]
  }
  expect(await header()).toBe('respondent,age')
  expect(await header([{ keep: 'data' }])).toBe('respondent,favourite,age')
})

test.each([
  ['NA\nCar\nNA', ['NA']],
  ['NA\nCar\n""', []],
])('NA stands for a blank where a program wrote it into each: %j', async (answers, missing) => {
  const { workspace, outside } = await setUp()
  // Puts `,1` at the end of each line, so that a row with a blank answer is still a row. In the
  // first case no cell is blank, and NA is taken as the sign for it. In the second there is a real
  // blank beside NA, so NA counts as an answer.
  const source = await outside('table.csv', `By,n\n${answers.replace(/$/gm, ',1')}\n`)
  const { variables } = await runResearch(workspace, 'importDataset', { study, source })
  expect(variables[0]?.missing ?? []).toEqual(missing)
})

test('answers that are no point of a scale are missing, and no others are told of', async () => {
  const { workspace, outside } = await setUp()
  const rows = ['Agree,Hot,Hot,7,x', 'Disagree,Cold,Cold,-,N/A', 'N/A,Ask Ana,Ask Ana,n/a,x']
  const source = await outside('x.csv', `Fast,Soup,Tea,Hours,Why\n${rows.join('\n')}\n`)
  // Nobody answered `Warm`, but it belongs to the order and has to appear among the values.
  const order = { type: 'ordinal' as const, points: ['Cold', 'Warm', 'Hot'] }
  const told = { ...order, noPoints: ['Ask Ana'] }
  const add = (soup: object) =>
    runResearch(workspace, 'importDataset', {
      study,
      source,
      columns: [
        {},
        { keep: 'data', ...soup },
        { keep: 'private', ...told },
        { type: 'numeric' },
        {},
      ],
    })
  const { variables } = await add(told)
  // In the order of the columns: a guessed scale reports its N/A, `Soup` the answer named in
  // `noPoints`, the private `Tea` nothing, although it was given the same, and the numeric `Hours`
  // both of its marks. `Why` has an N/A too, but nothing is reported for it.
  expect(variables.map(({ missing = [] }) => missing.join(' '))).toEqual([
    'N/A',
    'Ask Ana',
    '',
    '- n/a',
    '',
  ])
  expect(variables[1]?.values).toEqual(order.points)
  // Without `noPoints`, `Ask Ana` is neither a point nor set aside, so the order is incomplete.
  expect(await refusal(add(order))).toBe(
    'Put the answers of “Soup” in their order, from low to high.',
  )
})

// 3/4/2026 is 4 March with the month first and 3 April with the day first. A date such as
// 12/25/2025 settles it, as there is no month 25. Without one, the spread helps: the four visits
// are days of one March or the third of four different months. With 1/4, 1/5, 1/6 and 1/9 the
// other reading gives the first of each month, which is just as likely, so no order is noted.
test.each([
  ['another column can only be read so', 'Visit,Last order\n3/4/2026,12/25/2025\n', 'month first'],
  ['another column has the day first', 'Visit,Last order\n3/4/2026,25/12/2025\n', 'day first'],
  ['the others disagree', 'Visit,A,B\n3/4/2026,25/12/2025,12/25/2025\n', undefined],
  ['all are of one month', 'Visit\n3/4/2026\n3/5/2026\n3/6/2026\n3/9/2026\n', 'month first'],
  ['whole months are counted', 'From\n1/4/2026\n1/5/2026\n1/6/2026\n1/9/2026\n', undefined],
  ['it is asked so', 'Visit (MM/DD/YYYY)\n3/4/2026\n', 'month first'],
  // So write people who put the day first, too.
  ['an hour is in the morning', 'Visit\n3/4/2026 9:05 AM\n', undefined],
  [
    'a platform always writes so',
    'Respondent ID,Date Created,Good?\n,,Response\n1,03/04/2026 09:05:00 AM,Yes\n',
    'month first',
  ],
])('how a date of March is read where %s', async (_, text, order) => {
  const { workspace, outside } = await setUp()
  const source = await outside('x.csv', text)
  const { variables, folder } = await runResearch(workspace, 'importDataset', { study, source })
  const [first] = variables.filter(({ type }) => type === 'date')
  // Needed because of the cases that expect `undefined`: without a date variable, `first?.dates`
  // would be `undefined` too and they would pass.
  expect(first).toBeDefined()
  expect(first?.dates).toBe(order)
  expect((await workspace.validate([folder])).issues).toEqual([])
})

test('a number that could be two is read as the researcher says, from then on', async () => {
  const { workspace, read, outside } = await setUp()
  // `2,5` has a decimal comma, so `9.150` is taken as 9150. Read with a decimal point it is 9.15,
  // and 957 becomes the highest.
  const source = await outside('x.csv', 'Pay;Hours\n9.150;2,5\n957;3\n')
  const highest = async (columns: object[]) => {
    const { folder } = await runResearch(workspace, 'importDataset', { study, source, columns })
    expect(await read(`${folder}/data.csv`)).toContain('R000')
    // The page gets nothing but the folder, so the chosen sign has to be stored with the Dataset
    // to have an effect here.
    const { variables } = await runResearch(workspace, 'datasetPage', folder)
    return variables.map(({ numbers }) => numbers?.max)
  }
  expect(await highest([])).toEqual([9150, 3])
  // A list shorter than the table is allowed: `Hours` has no entry and is read as before.
  expect(await highest([{ decimal: '.' }])).toEqual([957, 3])
  expect(await refusal(highest([{ decimal: ';' }]))).toBe(
    'Choose “.” or “,” before the decimals of “Pay”.',
  )
})

test('where the researcher says that several were chosen, the sign of most answers parts them', async () => {
  const { workspace, outside } = await setUp()
  // The comma is in 11 of the 21 answers and the semicolon in 10. What follows either sign differs
  // from row to row, so the import alone doesn't see several options. Once the type is chosen, the
  // more frequent sign is taken.
  const rows = Array.from({ length: 20 }, (_, n) => (n % 2 ? `"Mail, my own ${n}"` : `Chat;${n}`))
  const source = await outside('x.csv', `Tools,X\n${['"Mail, Chat"', ...rows].join(',1\n')},1\n`)
  const separators = async (columns: { type: 'multiple' }[]) => {
    const request = { study, source, columns }
    const { variables } = await runResearch(workspace, 'importDataset', request)
    return variables[0]?.separator
  }
  expect([await separators([]), await separators([{ type: 'multiple' }])]).toEqual([undefined, ','])
})

test('the words of a scale’s ends are in the dictionary, whatever type is chosen', async () => {
  const { workspace, outside } = await setUp()
  // Only the lowest point has words, as in exports that label just the ends of a scale. They have
  // to be kept as the label of 0 even if the column is imported as text.
  const source = await outside('x.csv', 'Q1\n0 - Never\n4\n7\n')
  for (const type of ['ordinal', 'single', 'text'] as const) {
    const request = { study, source, columns: [{ type }] }
    const { variables } = await runResearch(workspace, 'importDataset', request)
    expect(variables[0]?.labels).toEqual({ 0: 'Never' })
  }
})

test('what the answers hold decides what never goes into the Workspace, not the question', async () => {
  const { workspace, read, outside } = await setUp()
  // The question mentions email, but its answers are harmless words. Under `Phone`, a single email
  // address among ten numbers is enough for a refusal.
  const source = await outside(
    'x.csv',
    `How often do you read email?,IP,Phone\n${'Daily,130.92.34.66,0441234567\n'.repeat(10)}Never,,ana@example.org\n`,
  )
  const add = (...keeps: ('data' | 'skip')[]) =>
    runResearch(workspace, 'importDataset', {
      study,
      source,
      columns: keeps.map((keep) => ({ keep })),
    })
  const holds = (what: string) =>
    `${what} addresses. Personal data can’t go into the Workspace: keep it private or skip it.`
  expect(await refusal(add('data', 'data', 'skip'))).toBe(holds('“IP” holds IP'))
  // `IP` is skipped this time, so that the refusal can only be about `Phone`.
  expect(await refusal(add('data', 'skip', 'data'))).toBe(holds('“Phone” holds email'))
  const { folder } = await add('data', 'skip', 'skip')
  expect(await read(`${folder}/data.csv`)).toContain('R0011,Never\n')
  expect((await workspace.validate([study])).issues).toEqual([])
})

test('without the app’s private store only tables without personal data are imported', async () => {
  // No `privateStoreRoot` is passed, which is what sets this Workspace apart from those of
  // `setUp`.
  const { workspace } = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'name: A\n', 'x.csv': 'Email,Q\na@b.org,1\n' },
  })
  const source = join(workspace.root, 'x.csv')
  const needsStore =
    'Personal data and raw exports can only be kept in the app: they are stored outside the Workspace folder.'
  // Covers only `Email`, the first column; `Q` is left to the import and becomes the data.
  const skipped = [{ keep: 'skip' as const }]
  const add = (more: object) => runResearch(workspace, 'importDataset', { study, source, ...more })
  expect(await refusal(add({}))).toBe(needsStore)
  // With the email skipped nothing personal is left in the data, but the raw file still has it, so
  // `keepRaw` needs the store as well.
  expect(await refusal(add({ columns: skipped, keepRaw: true }))).toBe(needsStore)
  expect(await add({ columns: skipped })).toMatchObject({ respondents: 1, rawKept: false })
})

test('imports at the same time take different folders and respondents', async () => {
  const { workspace, outside } = await setUp()
  const source = await outside('wave.csv', `Q\n${'1\n'.repeat(120)}`)
  const add = () => runResearch(workspace, 'importDataset', { study, source })
  // All three start before any has finished, so each has to claim its folder and its respondents
  // without seeing a finished Dataset of the others.
  const datasets = await Promise.all([add(), add(), add()])
  expect(datasets.map(({ folder }) => folder).sort()).toEqual([
    'studies/a/surveys/wave',
    'studies/a/surveys/wave-2',
    'studies/a/surveys/wave-3',
  ])
  const ids = await Promise.all(
    datasets.map(async ({ folder }) =>
      (await workspace.readFile(`${folder}/data.csv`)).match(/^R\d+/gm),
    ),
  )
  // Three times 120 rows: the set has 360 ids only if no two Datasets share one.
  expect(new Set(ids.flat()).size).toBe(360)
})

test('a failed or cancelled import leaves nothing behind', async () => {
  const { workspace, root, outside, privateFiles } = await setUp()
  const source = await outside('wave.csv', ANSWERS)
  const add = () => runResearch(workspace, 'importDataset', { study, source, keepRaw: true })
  // The folder `surveys` may not exist at all, which counts as empty.
  const left = async () => [
    ...(await readdir(join(root, study, 'surveys')).catch(() => [])),
    ...(await privateFiles()),
  ]
  for (const step of ['Writing the data dictionary', 'Keeping personal data on this computer']) {
    // Cancels as soon as the newest job reports the step, so the import is stopped halfway, with
    // some of its work already done.
    const stop = workspace.jobs.onChange(([...jobs]) => {
      const job = jobs.at(-1)!
      if (job.detail === step) workspace.jobs.cancel(job.id)
    })
    expect(await refusal(add())).toBe('Cancelled')
    // Otherwise the listener for the first step would cancel the next import before it reaches the
    // second.
    stop()
    expect(await left()).toEqual([])
  }
  // A Workspace whose disk is full for `data.csv` alone. Other files are still written, so there
  // is something to clean up when the error comes.
  const full: Workspace = {
    ...workspace,
    writeFile: (path, ...rest) =>
      path.endsWith('data.csv')
        ? Promise.reject(Object.assign(new Error('ENOSPC: no space'), { code: 'ENOSPC' }))
        : workspace.writeFile(path, ...rest),
  }
  expect(await refusal(importDataset(full, { study, source }))).toBe(
    'Not enough disk space. The disk is full. Free up space and try again.',
  )
  expect(await left()).toEqual([])
})

test('an arrival leaves its place, and undoing brings it back', async () => {
  const { workspace, root } = await setUp({ 'export.csv': 'Q\n1\n' })
  const source = join(root, 'export.csv')
  // With `move` the source goes away as part of the import, so a single undo has to bring it back
  // and remove the Dataset.
  const { folder } = await runResearch(workspace, 'importDataset', { study, source, move: true })
  expect(await workspace.exists('export.csv')).toBe(false)
  await undoLatest(workspace)
  expect([await workspace.exists('export.csv'), await workspace.exists(folder)]).toEqual([
    true,
    false,
  ])
})

test('a workbook with answers on further sheets stays in its place', async () => {
  const { workspace, root } = await setUp()
  const add = async (name: string, second: string, state?: string) => {
    const source = join(root, name)
    await writeFile(source, waves(second, state))
    const preview = await runResearch(workspace, 'readDatasetFile', source)
    await runResearch(workspace, 'importDataset', { study, source, move: true })
    // The preview is read before the import, because afterwards the file may be gone. The pair
    // tells whether further sheets were announced and whether the file stayed.
    return [preview.hasFurtherSheets, await workspace.exists(name)]
  }
  expect(await add('waves.xlsx', '<row><c><v>2</v></c></row>')).toEqual([true, true])
  // Whoever hid it misses nothing, but it is in no Dataset either.
  expect(await add('hidden.xlsx', '<row><c><v>2</v></c></row>', 'hidden')).toEqual([false, true])
  // The only cell on the second sheet has a style but no value. That is no answer, so nothing
  // would be lost and the file is moved.
  expect(await add('empty.xlsx', '<row><c s="1"/></row>')).toEqual([false, false])
})

// A name can't start with a digit, so `q` goes before it, and a header without letters or digits
// becomes `column`. The last case shows that a shortened name doesn't end in an underscore: 39
// letters and ` b` leave just the 39 letters.
test.each([
  ['1. Age', 'q1_age'],
  ['Straße', 'strasse'],
  ['???', 'column'],
  [`${'a'.repeat(39)} b`, 'a'.repeat(39)],
])('the column of %s is %s', (header, name) => {
  expect(columnName(header)).toBe(name)
})
