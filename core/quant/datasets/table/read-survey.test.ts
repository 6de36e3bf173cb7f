/*
 * Writes small survey files and checks what readSurveyFile and readSav make of them: which rows
 * are headers, questions, answers or asides, how lists of options are split, and how numbers are
 * written. The readers take a path, so the texts go into a temporary folder first. Many cases come
 * as near pairs, where one detail decides between two results and so marks the edge of a rule.
 * Cases that reach R start the machine's own Rscript, and need haven there except where its
 * absence is the point.
 */
import { execFileSync } from 'node:child_process'
import { readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { refusal } from '../../../../test/refusal'
import { shortTexts } from '../../../../test/short-texts'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { xlsxOf } from '../../../reading/tables/xlsx-writer'
import { findRscript } from '../../r/rscript'
import { guessesOf } from '../columns/guess-columns'
import { readSav, SPSS_NEEDS_HAVEN, SPSS_NEEDS_R } from './read-spss'
import { readSurveyFile } from './read-survey'

// A stubbed TMPDIR would otherwise stay set for the tests that follow.
afterEach(() => void vi.unstubAllEnvs())

/**
 * The name matters as much as the content, since its extension helps to choose the reader.
 */
async function fileOf(name: string, content: string | Uint8Array): Promise<string> {
  const file = join(await temporaryFolder('survey'), name)
  await writeFile(file, content)
  return file
}

/**
 * Once the doubled quotes are parsed, these are two cells of JSON. The comma inside the second
 * belongs to its cell and starts no third one.
 */
const IDS = '"{""ImportId"":""QID1""}","{""ImportId"":""QID2"",""timeZone"":""Z""}"'

// Each case holds its name, the file's text, the expected headers and the expected rows. A header
// is written as the column's name, a blank and its question: "Age Age (years)" is the column "Age"
// with the question "Age (years)", and "Q1 Q1" a column whose question is just its name.
test.each([
  ['one header row', 'a;b\n1;2\n', ['a a', 'b b'], [['1', '2']]],
  [
    'short and long rows',
    ',b,,\n1\n1,2,3,,\n',
    ['Column 1 Column 1', 'b b', 'Column 3 Column 3'],
    [
      ['1', '', ''],
      ['1', '2', '3'],
    ],
  ],
  ['texts and import ids', `Q1,Q2\nHow?,\n${IDS}\n1,2\n`, ['Q1 How?', 'Q2 Q2'], [['1', '2']]],
  [
    'texts below its codes',
    'id,age,Q1\nRespondent,1) How old?,Why?\n1,30,a\n2,40,b\n',
    ['id Respondent', 'age 1) How old?', 'Q1 Why?'],
    [
      ['1', '30', 'a'],
      ['2', '40', 'b'],
    ],
  ],
  [
    'questions and their parts below its codes',
    `Q1,Q2,Q2,Q3\nHow old?,How was,How was,How many?\n,the food,the room,\n${'31,good,bad,2\n45,bad,good,5\n'.repeat(3)}`,
    ['Q1 How old?', 'Q2 How was - the food', 'Q2 How was - the room', 'Q3 How many?'],
    Array.from({ length: 6 }, (_, row) =>
      row % 2 === 0 ? ['31', 'good', 'bad', '2'] : ['45', 'bad', 'good', '5'],
    ),
  ],
  [
    'statements below its codes',
    `Q1,Q2\nThe app is easy,I use it\n${'Agree,Yes\n'.repeat(4)}`,
    ['Q1 The app is easy', 'Q2 I use it'],
    Array(4).fill(['Agree', 'Yes']),
  ],
  [
    'units below its headers',
    'Town,Age,Spent\n,years,(€)\nOslo,30,12\nRome,41,9\n',
    ['Town Town', 'Age Age (years)', 'Spent Spent (€)'],
    [
      ['Oslo', '30', '12'],
      ['Rome', '41', '9'],
    ],
  ],
  [
    'remarks of its first respondent',
    'Visits,Spent\nmany,a lot\n3,20\n4,5\n',
    ['Visits Visits', 'Spent Spent'],
    [
      ['many', 'a lot'],
      ['3', '20'],
      ['4', '5'],
    ],
  ],
  [
    'rare answers of its first respondent',
    `Q1,Q2\nRarely,Maybe\n${'Often,Yes\n'.repeat(3)}`,
    ['Q1 Q1', 'Q2 Q2'],
    [['Rarely', 'Maybe'], ...Array(3).fill(['Often', 'Yes'])],
  ],
  [
    'questions below its codes',
    'Q1,Q2\nHow was it?,Why?\nGood,a\nBad,b\n',
    ['Q1 How was it?', 'Q2 Why?'],
    [
      ['Good', 'a'],
      ['Bad', 'b'],
    ],
  ],
  ['import ids alone', `Q1,Q2\n${IDS}\n1,2\n`, ['Q1 Q1', 'Q2 Q2'], [['1', '2']]],
  [
    'options below their question',
    'Respondent ID,Tools?,,Age,Contact\n,Mail,Chat,Open-Ended Response,Name\n11,Mail,,30,Ana\n',
    ['Respondent ID', 'Tools? - Mail', 'Tools? - Chat', 'Age', 'Contact - Name'].map(
      (column) => `${column} ${column}`,
    ),
    [['11', 'Mail', '', '30', 'Ana']],
  ],
  [
    'options below their question in another language',
    'Befragten-ID,Startdatum,IP-Adresse,Vorname,Kanäle?,,Alter\n,,,,Mail,Chat,Antwort\n11,1,,,Mail,,30\n',
    ['Befragten-ID', 'Startdatum', 'IP-Adresse', 'Vorname', 'Kanäle? - Mail', 'Kanäle? - Chat']
      .map((column) => `${column} ${column}`)
      .concat('Alter Alter'),
    [['11', '1', '', '', 'Mail', '', '30']],
  ],
  [
    'what groups its columns above their headers',
    'Visitors 2026,,,\nAge,The food,,\n,Price,Taste,Look\n30,4,5,3\n41,3,4,5\n',
    ['Age Age', 'Price The food - Price', 'Taste The food - Taste', 'Look The food - Look'],
    [
      ['30', '4', '5', '3'],
      ['41', '3', '4', '5'],
    ],
  ],
  [
    'a column before those that are grouped',
    ',Food,,Staff,\nID,Price,Taste,Time,Advice\nP1,4,5,3,2\nP2,3,4,5,1\n',
    ['ID ID', 'Price Food - Price', 'Taste Food - Taste', 'Time Staff - Time'].concat(
      'Advice Staff - Advice',
    ),
    [
      ['P1', '4', '5', '3', '2'],
      ['P2', '3', '4', '5', '1'],
    ],
  ],
  [
    'two groups beside a number in the upper row',
    'Nr,Food,,Staff\n,Price,Taste,Advice\n1,Fair,Good,Bad\n2,High,Fine,Good\n3,Fair,Good,Good\n',
    ['Nr Nr', 'Price Food - Price', 'Taste Food - Taste', 'Advice Staff - Advice'],
    [
      ['1', 'Fair', 'Good', 'Bad'],
      ['2', 'High', 'Fine', 'Good'],
      ['3', 'Fair', 'Good', 'Good'],
    ],
  ],
  [
    'the points of a scale above ticks',
    'Nr,Food,,,Staff\n,1,2,3,1\n1,x,,,x\n2,,x,,\n3,,x,x,x\n',
    ['Nr Nr', 'Food - 1 Food - 1', '2 Food - 2', '3 Food - 3'].concat('Staff - 1 Staff - 1'),
    [
      ['1', 'x', '', '', 'x'],
      ['2', '', 'x', '', ''],
      ['3', '', 'x', 'x', 'x'],
    ],
  ],
  [
    'a question alone above its options',
    'Visitors 2026,,,\n,Used?,,\nAge,Mail,Chat,Town\n30,x,,Oslo\n41,x,x,Rome\n',
    ['Age Age', 'Mail Used? - Mail', 'Chat Used? - Chat', 'Town Town'],
    [
      ['30', 'x', '', 'Oslo'],
      ['41', 'x', 'x', 'Rome'],
    ],
  ],
  [
    'sums and legends below few answers',
    'Who,Visits,By,Again?\nP1,3,Bus,1\nP2,4,Car,1\nP3,5,Bus,2\nTotal,12,,\n"1 = yes, 2 = no",,,\n',
    ['Who Who', 'Visits Visits', 'By By', 'Again? Again?'],
    [
      ['P1', '3', 'Bus', '1'],
      ['P2', '4', 'Car', '1'],
      ['P3', '5', 'Bus', '2'],
    ],
  ],
  ['a NUL byte', 'a;b\n1\0;2\n', ['a a', 'b b'], [['1', '2']]],
  [
    'a second row of answers',
    'Q1,Q2\nResponse,Response\n1,2\n',
    ['Q1 Q1', 'Q2 Q2'],
    [
      ['Response', 'Response'],
      ['1', '2'],
    ],
  ],
])('a table with %s', async (_, text, columns, rows) => {
  const { adapter, table } = await readSurveyFile(await fileOf('x.csv', text))
  expect(adapter).toBe('table')
  // Joining name and question checks both at once, and that they stand at the same position.
  expect(table.columns.map((column, at) => `${column} ${table.questions[at]}`)).toEqual(columns)
  expect(table.rows).toEqual(rows)
})

// The cases differ in whether a blank follows the separating comma, and in whether import ids
// stand below the header.
test.each([
  ['Email,Support, by phone or chat', `Q1,Q2\n${IDS}\n`],
  ['Email, Support, by phone or chat', 'Q1,Q2\n'],
  ['Email, Tags, Codes und Notizen', 'Q1,Q2\n'],
])('an option may hold a comma of its own: %s', async (both, head) => {
  // Takes off the first option and its separator, with or without a blank: "Email,Support, by
  // phone or chat" leaves "Support, by phone or chat".
  const option = both.replace(/^Email, ?/, '')
  // Of these 18 answers 9 hold both options, 6 "Email" alone and 3 the other alone, so each option
  // also appears without its partner.
  const answers = Array.from({ length: 3 }, () => [
    both,
    option,
    'Email',
    both,
    'Email',
    both,
  ]).flat()
  // The quotes keep an answer with commas in one cell.
  const text = head + answers.map((answer) => `"${answer}",x\n`).join('')
  const { table } = await readSurveyFile(await fileOf('x.csv', text))
  // Just the comma between the options becomes a semicolon; the one inside the second option has
  // to survive.
  expect(table.rows.map(([cell]) => cell)).toEqual(
    answers.map((answer) => (answer === both ? `Email;${option}` : answer)),
  )
})

test('a comma inside brackets separates nothing', async () => {
  // Brackets with a comma and a blank, nested brackets with both kinds of comma, and two closing
  // brackets that were never opened, which must not upset the search for separators.
  const options = [
    'Video calls (Zoom, Teams)',
    'Chat (Slack,Teams (both), Email)',
    'a) Phone',
    'b) Fax',
  ]
  // Each digit is the place of an option. The pattern drops the empty text and those that repeat a
  // digit, as nobody ticks an option twice: "013" stays, "011" goes.
  const chosen = shortTexts(['0', '1', '2', '3'], 3).filter((text) => /^(?!.*(.).*\1)./.test(text))
  // Returns the cells of the first column together with its guessed type, because a split that
  // goes wrong may show in either.
  const read = async (answers: string[][], between: string) => {
    const text = `Q1,Q2\n${answers.map((each) => `"${each.join(between)}",x\n`).join('')}`
    const { table } = await readSurveyFile(await fileOf('x.csv', text))
    return { cells: table.rows.map(([cell]) => cell), type: guessesOf(table)[0]?.type }
  }
  // "20" becomes "a) Phone" and then "Video calls (Zoom, Teams)", in this order.
  const several = chosen.map((text) => [...text].map((at) => options[Number(at)]!))
  for (const between of [', ', ','])
    expect(await read(several, between)).toEqual({
      cells: several.map((each) => each.join(';')),
      type: 'multiple',
    })
  // Nine plans such as "A (1, x)", each with a comma in its brackets.
  const plans = ['A', 'B', 'C'].flatMap((plan) =>
    ['x', 'y', 'z'].map((per) => `${plan} (1, ${per})`),
  )
  // Each plan comes three times, so the column looks like a choice among a few options. It has to
  // stay a single choice although a comma stands in each answer.
  const single = [...plans, ...plans, ...plans]
  expect(
    await read(
      single.map((plan) => [plan]),
      '',
    ),
  ).toEqual({ cells: single, type: 'single' })
})

test('options that people join by a plus or a wide comma stand apart', async () => {
  // The answers are written twice, so that each has at least two respondents, but just the first
  // half is returned to compare with the input. They stand without quotes, so a plain comma in one
  // of them would start a new column.
  const cellsOf = async (answers: string[]) => {
    const text = `Q1,Q2\n${[...answers, ...answers].map((answer) => `${answer},x\n`).join('')}`
    const { table } = await readSurveyFile(await fileOf('x.csv', text))
    return table.rows.slice(0, answers.length).map(([cell]) => cell)
  }
  // "Train" never stands alone here, but it comes with two different partners. Both signs, the
  // plus and the ampersand, separate within the same column.
  const ways = ['Car + Bike', 'Bike', 'Train & Car', 'Train + Bike', 'Car']
  expect(await cellsOf(ways)).toEqual(['Car;Bike', 'Bike', 'Train;Car', 'Train;Bike', 'Car'])
  // The same answers with other separators in place of the ideographic comma. The last sign brings
  // a blank along, which must not stay at the start of an option.
  for (const sign of ['；', '・', '؛ '])
    expect(
      await cellsOf(
        ['車、自転車', '自転車', '電車、車', '電車、自転車', '車'].map((cell) =>
          cell.replace('、', sign),
        ),
      ),
    ).toEqual(['車;自転車', '自転車', '電車;車', '電車;自転車', '車'])
  // Two words of one name
  const names = ['ケース・スタディ', 'その他', 'ケース・スタディ', '動画', 'その他', '動画']
  // Neither half of the name appears without the other, so the dot between them separates nothing.
  expect(await cellsOf(names)).toEqual(names)
  expect(await cellsOf(['車、自転車', '自転車', '電車、車', '電車、自転車', '車'])).toEqual([
    '車;自転車',
    '自転車',
    '電車;車',
    '電車;自転車',
    '車',
  ])
  // Both wishes also stand alone, but the last answer ends like a sentence and holds a part that
  // no other answer has. The whole column then stays as it was typed.
  const wishes = ['便利、安い', '安い', '便利', '便利、安い', '安い、便利です。']
  expect(await cellsOf(wishes)).toEqual(wishes)
  // "Salt" and "vinegar" never come apart, unlike the vehicles above.
  const tastes = ['Salt & vinegar', 'Plain', 'Salt & vinegar', 'Paprika', 'Plain']
  expect(await cellsOf(tastes)).toEqual(tastes)
})

test('lists of options stand apart as they do elsewhere, whatever wrote them', async () => {
  // One option has a comma, a blank and an apostrophe of its own, and the last respondent chose
  // nothing.
  const chosen = [['Email', 'By phone'], ['Email'], ['By phone', "Fax, if it's on"], []]
  // The last way joins by a mere blank, which "By phone" contains as well. The headers that begin
  // with "by/" name the options of that column.
  const ways: ((list: string[]) => string)[] = [
    (list) => JSON.stringify(list),
    (list) => `{${list.map((option) => `"${option}"`).join(',')}}`,
    (list) => list.join(';#'),
    (list) => list.join('┋'),
    (list) => list.map((option) => `• ${option}`).join('\n'),
    (list) => list.join(' '),
  ]
  const lists = [...chosen, ...chosen, ...chosen]
  // A row is its number, the same list in six notations and three ticks, ten cells as in the head.
  // Quotes inside a cell are doubled, as CSV asks.
  const text = lists.map((list, at) =>
    [`${at}`, ...ways.map((way) => way(list)), '1', '0', '1']
      .map((cell) => `"${cell.replaceAll('"', '""')}"`)
      .join(','),
  )
  const head = `n,json,db,site,panel,lines,by,by/Email,by/By phone,"by/Fax, if it's on"`
  const { table } = await readSurveyFile(await fileOf('x.csv', [head, ...text].join('\n')))
  // The first column is the row's number, hence the shift by one. Either separator is accepted in
  // the result, and the filter turns the empty cell of an empty list back into a list of none.
  for (const at of ways.keys())
    expect(table.rows.map((row) => row[at + 1]!.split(/[;|]/).filter(Boolean))).toEqual(lists)
})

test.each([
  ['1 4', 'multiple'],
  ['3 4', 'single'], // between the two
])('where a few of many wrote %s, the answers are %s', async (few, type) => {
  // Four of the 40 answers, those at 0, 10, 20 and 30, are the unusual text; the other 36 are
  // single numbers from 1 to 4.
  const answers = Array.from({ length: 40 }, (_, n) => (n % 10 ? `${(n % 4) + 1}` : few))
  const { table } = await readSurveyFile(
    await fileOf('x.csv', `Q1;Q2\n${answers.join(';x\n')};x\n`),
  )
  expect(guessesOf(table)[0]?.type).toBe(type)
})

test('a list is one in a survey of three people, too', async () => {
  // The brackets come first in their cells, so the quotes behind them are part of the text. An
  // empty list has to become an empty cell, not an answer.
  const text = `Why?\tAge\n["Near","Cheap"]\t31\n[]\t45\n["Quiet"]\t28\n`
  const { table } = await readSurveyFile(await fileOf('x.tsv', text))
  expect(table.rows.map(([cell]) => cell)).toEqual(['Near;Cheap', '', 'Quiet'])
  expect(guessesOf(table)[0]?.type).toBe('multiple')
})

test('an option keeps its comma where others stand apart by a comma alone', async () => {
  // A bare comma separates here, while the comma inside "Mail, also by fax" is followed by a
  // blank. "Page,Phone" shows the bare one between two plain options.
  const answers = ['Phone,Mail, also by fax', 'Mail, also by fax', 'Phone', 'Page,Phone', 'Page']
  const cellsAfter = async (all: string[]) => {
    const text = `Q1,Q2\n${[...all, ...all].map((answer) => `"${answer}",x\n`).join('')}`
    const { table } = await readSurveyFile(await fileOf('x.csv', text))
    return table.rows.slice(0, all.length).map(([cell]) => cell)
  }
  expect((await cellsAfter(answers))[0]).toBe('Phone;Mail, also by fax')
  // People type both.
  const typed = ['Phone,Mail', 'Phone, Mail', 'Mail', 'Page,Phone', 'Page']
  // With both spellings in one column, the blank no longer tells a separator from an option's own
  // comma, and the cells stay untouched.
  expect(await cellsAfter(typed)).toEqual(typed)
})

test('a number of a workbook keeps its decimals beside commas that people typed', async () => {
  // Read by the habit of the second column, 12.345 would be more than twelve thousand seconds.
  const rows = [
    ['Seconds', 'Hours'],
    ['12.345', '2,5'],
  ]
  const { table } = await readSurveyFile(await fileOf('x.xlsx', xlsxOf(rows)))
  // Each column gets a decimal sign of its own.
  expect(guessesOf(table).map(({ decimals }) => decimals)).toEqual([{ sign: '.' }, { sign: ',' }])
})

test('headers that come again are nobody’s answers, and signs that nobody sees are none', async () => {
  // The header row comes again in the middle, and a zero-width space stands before 1.5. The signs
  // and the missing zeros are tidied too: ".75" becomes "0.75" and "+2" becomes "2".
  const text = 'Age,Share\n31,.75\n45,\u200b1.5\nAge,Share\n28,-.5\n33,+2\n'
  const { table } = await readSurveyFile(await fileOf('x.csv', text))
  expect(table.rows).toEqual([
    ['31', '0.75'],
    ['45', '1.5'],
    ['28', '-0.5'],
    ['33', '2'],
  ])
})

test('headers that come again stand elsewhere than ticks below their own option', async () => {
  // The repeated header differs from the first in one cell, "Ways: Email", and is still left out.
  // The four respondents A, B, D and C remain.
  const pasted =
    'Who,Age,Town,Email\nA,31,Oslo,Email\nB,45,Bergen,\nD,52,Bodø,\nWho,Age,Town,Ways: Email\nC,28,Molde,Email\n'
  expect((await readSurveyFile(await fileOf('x.csv', pasted))).table.rows.length).toBe(4)
  // Here the second row repeats three of five headers, but it holds the questions' texts, which
  // must be kept as such and not dropped as a repetition.
  const codes = 'Start,End,IP,Q1,Q2\nStart,End,IP,How old are you?,Why?\n'
  const ids = ['a', 'b', 'c', 'd', 'e'].map((id) => `"{""ImportId"":""${id}""}"`).join()
  const answers = '1,2,3,31,So\n4,5,6,45,No\n7,8,9,28,Yes\n2,4,3,33,So\n'
  const { table } = await readSurveyFile(await fileOf('x.csv', `${codes}${ids}\n${answers}`))
  expect([table.rows.length, table.questions[3]]).toEqual([4, 'How old are you?'])
  // The first respondent ticked all three options, and each tick is written as the option's name.
  // The row equals the header except for the age 31, and has to stay.
  const ticks = 'Email,Phone,Chat,Age\nEmail,Phone,Chat,31\n,Phone,,45\nEmail,,,28\n'
  expect((await readSurveyFile(await fileOf('x.csv', ticks))).table.rows.length).toBe(3)
})

test('numbers and dates are the same in whichever digits people type them', async () => {
  // Full-width and Arabic-Indic digits, their separators and the typographic minus all get their
  // plain forms. The last one is a minus without a number, which stays as typed.
  const typed = ['２５', '１，２００円', '٢٥٫٥', '−5', '２０２５/３/１', '２つ', '−']
  const { table } = await readSurveyFile(await fileOf('x.csv', `Q1,Q2\n${typed.join(',x\n')},x\n`))
  const cells = table.rows.map(([cell]) => cell)
  expect(cells).toEqual(['25', '1,200円', '25.5', '-5', '2025/3/1', '2つ', '−'])
})

test.each([
  // What stands above and below ten answers, and how many respondents there are.
  ['Survey 2025;;\nExported 3/5/2025;;\n', '', 10],
  ['', 'Total;45;30,5\nMax;9;5\n', 10],
  ['', 'Mean;4,5;3,1\n', 10],
  ['', 'Median;4,5;3\n', 10],
  ['', 'Total;45 h;30.5\n', 10],
  ['', 'Antal;10;10\nMedelvärde;4,5;3,05\n', 10],
  ['', 'Mean;4.5;#DIV/0!\n', 10],
  ['', 'Yhteensä;45;30,5\nKeskiarvo;4,5\n', 10],
  ['', ';45;30,50\n', 10],
  ['', 'Durchschnitt aller;4,50;3,05\n', 10],
  ['', ';Ø 4,5;Ø 3,05\n', 10],
  ['', 'Min;0;3\nMax;9;3,5\n', 10],
  ['', ';45;\n', 10],
  ['', 'Max;9;5\n', 11],
  ['', ';5;3\n', 11],
  ['', 'Total;9;3\n', 11],
  ['', 'Total;4;\n', 11], // sells petrol
  ['', 'Average;5;3\n', 11], // somebody's opinion
])('a title above %j and figures below %j are no respondents', async (above, below, count) => {
  // The ages 0 to 9 add up to 45, with a mean of 4.5. The hours are nine times 3 and once 3.5, so
  // 30.5 in all, with a mean of 3.05. A row below is left out where its figures fit these:
  // "Max;9;5" alone stays as an eleventh respondent, since the most hours are 3.5, but it goes
  // when it follows a fitting total.
  const answers = Array.from({ length: 10 }, (_, n) => `P;${n};${n < 9 ? 3 : '3,5'}\n`)
  const file = await fileOf('x.csv', `${above}Who;Age;Hours\n${answers.join('')}${below}`)
  const { table } = await readSurveyFile(file)
  // The name of the second column shows that no title was mistaken for the headers.
  expect([table.columns[1], table.rows.length]).toEqual(['Age', count])
  // Where the researcher knows better, no row is left out.
  const kinds = table.asides!.map(({ kind }) => kind)
  // Passing back each kind that was set aside brings all those rows in again as answers.
  const whole = await readSurveyFile(file, kinds)
  // The text ends with a line break, so splitting gives one piece too many. Two lines below the
  // answers make 12 rows. The asides are still reported, so the choice can be undone.
  const lines = `${above}${below}`.split('\n').length - 1
  expect([whole.table.rows.length, whole.table.asides]).toEqual([10 + lines, table.asides])
})

test.each(['n', 'Σ'])(
  'how many ticks there are below each column is no answer: %s',
  async (name) => {
    // An x stands below Email in the six rows with an odd n, and below Phone in the four with n
    // from 8 to 11. These are the 6 and 4 of the last row.
    const ticks = Array.from(
      { length: 12 },
      (_, n) => `${n + 1};${n % 2 ? 'x' : ''};${n > 7 ? 'x' : ''};\n`,
    )
    const text = `#;Email;Phone;Why?\n${ticks.join('')}${name};6;4;\n`
    expect((await readSurveyFile(await fileOf('x.csv', text))).table.rows.length).toBe(12)
  },
)

test.each([
  ['Mean;;;5;', 8],
  ['Mean;;;4;', 9],
  ['Mean;;;;', 9], // somebody's only answer
  ['Yes;;;5;', 9],
])('a mean that could be an answer stands alone in its row: %s', async (last, count) => {
  // Four ratings of 4 and four of 6 have a mean of 5. "Mean" with a 5 is left out, with a 4 it is
  // kept, and so is a row with the right 5 that starts with "Yes", an answer the others gave too.
  const answers = Array.from({ length: 8 }, (_, n) => `Yes;Oslo;Bus;${n < 4 ? 4 : 6};Good\n`)
  const file = await fileOf('x.csv', `Again?;Town;By;Rating;Food\n${answers.join('')}${last}\n`)
  expect((await readSurveyFile(file)).table.rows.length).toBe(count)
})

test.each([
  ['Source: paper forms;;;;\n', 10],
  ['collected in two schools;;;;\n', 10],
  ['Total;45;;;\nSource: paper forms;;;;\n', 10],
  ['注：3件は含まれていません。;;;;\nn = valid answers;;;;\n', 10],
  [';;Source: paper forms;;\n* without children;;;;\n', 10],
  ['11;;;;\n', 11], // who only got a number
  [';Ana Silva;;;\n', 11],
])('notes below the answers are no respondents: %j', async (below, count) => {
  // The respondents are numbered from 1 to 10, so a lone 11 goes on with the count and stays, as
  // does a lone name below Age. The ages add up to 45 again, for the total that stands above a
  // note.
  const answers = Array.from({ length: 10 }, (_, n) => `${n + 1};${n};Yes;Bus;Good\n`)
  const file = await fileOf('x.csv', `Nr;Age;Again?;By;Food\n${answers.join('')}${below}`)
  const { table } = await readSurveyFile(file)
  expect(table.rows.length).toBe(count)
  const whole = await readSurveyFile(
    file,
    table.asides!.map(({ kind }) => kind),
  )
  // Each line below the answers comes back as a row once its kind counts as answers.
  expect(whole.table.rows.length).toBe(10 + below.split('\n').length - 1)
})

test('times of a page keep their decimal commas', async () => {
  // The first id marks the time at which a page was submitted.
  const ids = '"{""ImportId"":""QID1_PAGE_SUBMIT""}";"{""ImportId"":""QID2_TEXT""}"'
  const text = `Q1_Zeit;Q2\nZeit;Pay\n${ids}\n12,345;9,150\n3;8,500\n`
  const { table } = await readSurveyFile(await fileOf('x.csv', text))
  // "12,345" and "9,150" have the same shape, which could also be thousands. In the column of page
  // times the comma is taken as decimal without doubt; for the pay, the doubtful cell is handed on
  // as unsure.
  expect(guessesOf(table).map(({ decimals }) => decimals)).toEqual([
    { sign: ',' },
    { sign: ',', unsure: '9,150' },
  ])
})

test('numbers stay numbers where only the ends of their scale have words', async () => {
  const text =
    'Q1,Q2,Wie viele Kinder?,Q4\nNot at all likely - 0,1 - Bad,Keine,None\n7,2 - Good,12,3\nExtremely likely - 10,2 - Good,1,4\n'
  const { table } = await readSurveyFile(await fileOf('x.csv', text))
  // "Not at all likely - 0" becomes 0 and "Keine" among numbers of children becomes 0 as well. "1
  // - Bad" keeps its words, as no bare number stands in that column, and "None" below Q4 stays a
  // text.
  expect(table.rows.map((row) => row.join(' '))).toEqual([
    '0 1 - Bad 0 None',
    '7 2 - Good 12 3',
    '10 2 - Good 1 4',
  ])
  // The words that were taken from the cells are kept here under their numbers; columns with
  // unchanged cells have null.
  expect(table.labels).toEqual([
    { 0: 'Not at all likely', 10: 'Extremely likely' },
    null,
    { 0: 'Keine' },
    null,
  ])
})

test('what can’t be read says why', async () => {
  // A workbook named .csv is still read as a workbook.
  const workbook = await readSurveyFile(await fileOf('x.csv', xlsxOf([['a'], ['1']])))
  expect(workbook.table.rows).toEqual([['1']])
  const refused = async (name: string, content: string) =>
    refusal(readSurveyFile(await fileOf(name, content)))
  expect(await refused('x.csv', '\n\n')).toBe('x.csv is empty.')
  // Header, questions and import ids are all recognised, which leaves no row for an answer.
  expect(await refused('x.csv', `Q1,Q2\nHow?,Why?\n${IDS}\n`)).toBe(
    'x.csv has a header but no answers.',
  )
  expect(await refused('x.xlsx', 'a')).toMatch(
    /^Can't read x\.xlsx: It is not a readable Excel workbook: /,
  )
  expect(await refused('x.txt', 'a\n1')).toBe(
    "x.txt isn't a table Quillmoor reads yet: export it as CSV, Excel (.xlsx) or SPSS (.sav).",
  )
  expect(await refusal(readSurveyFile('/nowhere/x.csv'))).toBe('File not found: /nowhere/x.csv')
  // A relative path is refused before the disk is touched.
  expect(await refusal(readSurveyFile('x.csv'))).toBe('Choose a CSV, Excel or SPSS file to import.')
  // The first bytes send this file to the SPSS reader in spite of its extension, and the reason
  // comes from R.
  expect(await refused('$FL2.csv', '$FL2')).toMatch(
    /^Can't read \$FL2\.csv as an SPSS file: Failed to parse/,
  )
})

/**
 * Each variable tries one rule: q1 a single missing code, q2 a range of them, q3 a label shared by
 * two codes and a blank one, n plain numbers, children a "None" that counts as 0, and the last two
 * a date and a time.
 */
const SPSS = `
library(haven)
d <- data.frame(id = 1:4)
d$q1 <- labelled_spss(c(1, 2, -9, NA), c(No = 2, Yes = 1, Refused = -9), na_values = -9, label = "Größe, \\"really\\"?")
d$q2 <- labelled_spss(c(1, 97, 99, 5), c(Bad = 1, Gone = 97), na_range = c(90, 99))
d$q3 <- labelled(c(5, 1, 2, 3), c(Bad = 1, Other = 3, Good = 5, Other = 6, " " = 2))
d$n <- c(3.5, 2, 0, 1234567.25)
d$children <- labelled(c(0, 99, 2, 3), c(None = 0, Refused = 99))
d$day <- as.Date(c("2026-01-02", NA, "1999-12-31", "2000-01-01"))
d$time <- as.POSIXct(c("2026-01-02 03:04:05", NA, NA, NA), tz = "UTC")
write_sav(d, commandArgs(TRUE)[1])
`

test('an SPSS file is read with its labels, without the codes for missing answers', async () => {
  // The folder's name has letters beyond ASCII, which the path has to carry through R.
  const folder = await temporaryFolder('Größe')
  const file = join(folder, 'antworten.sav')
  execFileSync(findRscript()!, ['-e', SPSS, file])
  const temporary = await temporaryFolder('tmp')
  // Points temporary files at an empty folder, so that the last check can see whether any are left
  // behind.
  vi.stubEnv('TMPDIR', temporary)
  // As when the app is started from a Mac's desktop.
  const { LANG, LC_ALL, LC_CTYPE, ...env } = process.env
  // The codes 97 and 99 of q2 are blank because they lie in its missing range. The codes of q1 run
  // from 1, so it has values but no labels, while q3 skips 4 and needs both. Its code 2 has no
  // entry in the labels, as its text is the code itself.
  expect(await readSav(file, { ...env, LC_ALL: 'C' })).toEqual({
    columns: ['id', 'q1', 'q2', 'q3', 'n', 'children', 'day', 'time'],
    rows: [
      ['1', 'Yes', '1', 'Good', '3.5', '0', '2026-01-02', '2026-01-02 03:04:05'],
      ['2', 'No', '', 'Bad', '2', '', '', ''],
      ['3', '', '', '2', '0', '2', '1999-12-31', ''],
      ['4', '', '5', 'Other', '1234567.25', '3', '2000-01-01', ''],
    ],
    questions: ['id', 'Größe, "really"?', 'q2', 'q3', 'n', 'children', 'day', 'time'],
    measured: [true, true, true, true, true, true, false, false],
    values: [null, ['Yes', 'No'], null, ['Bad', '2', 'Other', 'Good'], null, null, null, null],
    labels: [
      null,
      null,
      { 1: 'Bad' },
      { 1: 'Bad', 3: 'Other', 5: 'Good', 6: 'Other' },
      null,
      { 0: 'None' },
      null,
      null,
    ],
  })
  expect(await readdir(temporary)).toEqual([])
})

test('an SPSS file tells what reading it needs', async () => {
  // The content is no SPSS file, but both refusals below come before R gets to parse it.
  const file = await fileOf('x.sav', 'a,b')
  expect(await refusal(readSav(file, { QUILLMOOR_RSCRIPT: '/nowhere' }))).toBe(SPSS_NEEDS_R)
  // R finds no packages but its own.
  const bare = {
    ...process.env,
    R_LIBS_SITE: '/nowhere',
    R_LIBS: '/nowhere',
    R_LIBS_USER: '/nowhere',
  }
  const answer = await refusal(readSav(file, bare))
  expect(answer).toBe(SPSS_NEEDS_HAVEN)
})
