/*
 * Checks how plans, guides and questionnaires from elsewhere become a Study's files. Some tests
 * call the text converters directly, in the order their results build on each other: headings are
 * recognised first, then research questions are looked for below them. The others run the import
 * commands on a temporary Workspace and look at the files, the returned summary and the history.
 * Between them they fix what counts as a heading or a question, and when an import replaces, adds
 * to or leaves a file.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { wordFile } from '../../../test/word-file'
import { withPipeTables } from '../../reading/convert/web/tables-in-markdown'
import { runResearch } from '../../records/run-research'
import { withTopicsAsSections } from './guide-tables'
import { plainQuestions } from './plain-questions'
import { withQuestionsTitled } from './question-tables'
import { parseResearchQuestions } from './research-questions'
import { withTypedHeadings } from './typed-headings'
import { withHeadings } from './unmarked-headings'

test('research questions of other documents take the plain form', () => {
  // Labels are judged by the number before them: after `RQ 2)`, the bare `Q2 revenue fell` keeps
  // its text because 3 would be next, while `Q3 Who` loses its label. `RQ9` needs no such match,
  // as two letters are enough. Lines with an `rq-` prefix or ID come through untouched, even their
  // `*`. `### Deeper` lies within the section, but `## Method` is on its level and ends it.
  expect(
    plainQuestions(`# Plan
Why not?
## 2. RESEARCH QUESTION:
1. **Q1: What helps?**
   - RQ 2) And who?
Is that all?
Just text
- Q2 revenue fell: **why** and **when**?
- Q3 Who of those
  we met left?
- [ ] RQ9 Where to?
How do they decide which page
they open first?
- **Why** and **when**?
- rq-old: Kept
* Kept too <!-- rq-too -->
\`\`\`
- code?
\`\`\`
### Deeper
- What else?
## Method
- Interviews?`),
  ).toBe(`# Plan
Why not?
## Research questions
- What helps?
- And who?
- Is that all?
Just text
- Q2 revenue fell: **why** and **when**?
- Who of those we met left?
- Where to?
- How do they decide which page they open first?
- **Why** and **when**?
- rq-old: Kept
* Kept too <!-- rq-too -->
\`\`\`
- code?
\`\`\`
### Deeper
- What else?
## Method
- Interviews?`)
})

// Titles in other languages lose only number and colon and keep their wording, unlike the English
// one, which gets a fixed form. A question mark isn't needed: the Thai line has none, and the
// Arabic one counts through its `RQ1:`.
test.each([
  ['## 2. Forschungsfragen:', '**RQ1:** Was hilft?', '## Forschungsfragen', '- Was hilft?'],
  [
    '# リサーチクエスチョン',
    '何が役立ちますか？',
    '# リサーチクエスチョン',
    '- 何が役立ちますか？',
  ],
  ['# 研究課題', '何を探すのか。', '# 研究課題', '- 何を探すのか。'],
  ['# คำถามวิจัย', 'เขามองหาอะไรก่อน', '# คำถามวิจัย', '- เขามองหาอะไรก่อน'],
  ['# ΕΡΕΥΝΗΤΙΚΑ ΕΡΩΤΗΜΑΤΑ', 'Τι βοηθά;', '# ΕΡΕΥΝΗΤΙΚΑ ΕΡΩΤΗΜΑΤΑ', '- Τι βοηθά;'],
  ['# أسئلة البحث', 'RQ1: ما الذي يساعد', '# أسئلة البحث', '- ما الذي يساعد'],
])('research questions keep their language: %s', (title, question, ownTitle, item) => {
  // `# A` is on the same level as the title or above it, so it closes the section. `- B?` must
  // then be missing from the parsed questions, which hold a single entry.
  const text = plainQuestions(`${title}\n\n${question}\n\n# A\n\n- B?`)
  expect(text).toBe(`${ownTitle}\n\n${item}\n\n# A\n\n- B?`)
  expect(parseResearchQuestions(text)).toEqual([{ id: expect.any(String), text: item.slice(2) }])
})

const study = 'studies/a'
/**
 * Gives a Workspace with one Study named Checkout. `outside` writes to a second folder beyond the
 * Workspace, so its files can be imported but not moved; tests that move a file put it below
 * `root`.
 */
async function setUp(files: Record<string, string> = {}) {
  const workspace = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'name: Checkout\n', ...files },
  })
  const folder = await temporaryFolder('import')
  const outside = async (name: string, text: string) => {
    await writeFile(join(folder, name), text)
    return join(folder, name)
  }
  return { ...workspace, outside }
}

test('a plan replaces the starter, the next ones stand beside it', async () => {
  const { workspace, read, outside } = await setUp()
  // The starter has to be there first, since what is tested is that an import may overwrite it
  // while nobody has written in it.
  await runResearch(workspace, 'startPlan', study)
  const source = await outside('My Plan - v2.md', '## Research questions\n1. What helps?\n')
  const add = () => runResearch(workspace, 'importPlanDoc', { study, source, kind: 'plan' })
  expect(await add()).toEqual({ path: 'studies/a/plan/plan.md', isPlan: true, questions: 1 })
  expect(await read('studies/a/plan/plan.md')).toBe(
    '## Research questions\n- What helps? <!-- rq-helps-2991 -->\n',
  )
  // The plan now holds a question, which is prose to `hasProse`, so it is no longer replaced. The
  // same source then takes a name from its own file name, and the next one gets `-2` because that
  // name is in use.
  expect((await add()).path).toBe('studies/a/plan/my-plan-v2.md')
  expect((await add()).path).toBe('studies/a/plan/my-plan-v2-2.md')
})

test('a guide is added to one with content, and a file taken in comes back with undo', async () => {
  const { workspace, root, read } = await setUp({
    'guide.md': 'Ask about work\n',
    'more.md': '## More\n',
  })
  const add = (name: string) =>
    runResearch(workspace, 'importPlanDoc', {
      study,
      source: join(root, name),
      kind: 'guide',
      move: true,
    })
  // The starter guide gives way to `guide.md`, so the first result has no `appended`; the second
  // import finds prose and is added below a blank line.
  await runResearch(workspace, 'startGuide', study)
  const path = 'studies/a/plan/discussion-guide.md'
  expect(await add('guide.md')).toEqual({ path, isPlan: false, questions: 0 })
  expect(await add('more.md')).toEqual({ path, isPlan: false, questions: 0, appended: true })
  expect(await read(path)).toBe('Ask about work\n\n## More\n')
  expect(await workspace.exists('more.md')).toBe(false)
  // A single undo of the newest entry must bring back both the guide's earlier text and the file
  // that was moved away. If the two were separate entries, one of these would still be missing.
  const [latest] = await workspace.history.list()
  await workspace.undo(latest!.id)
  expect([await read(path), await read('more.md')]).toEqual(['Ask about work\n', '## More\n'])
})

test('an outline of headings isn’t replaced', async () => {
  // No line here is prose, so `hasProse` alone would call the outline empty. Its `##` headings are
  // what make it somebody's work; the `# Checkout` line doesn't count, as `isBegun` looks for two
  // signs or more.
  const outline = '# Checkout\n\n## Intro\n\n## How they pay\n'
  const guide = 'studies/a/plan/discussion-guide.md'
  const plan = 'studies/a/plan/plan.md'
  const { workspace, read, outside } = await setUp({ [guide]: outline, [plan]: outline })
  const source = await outside('more.md', 'Ask about work\n')
  // A guide is a single file, so the text goes to its end. A plan may have others beside it, so
  // `plan.md` stays exactly as it was.
  for (const kind of ['guide', 'plan'] as const)
    await runResearch(workspace, 'importPlanDoc', { study, source, kind })
  expect(await read(guide)).toBe(`${outline}\nAsk about work\n`)
  expect(await read(plan)).toBe(outline)
})

// Underlined titles become `#` and `##`. A title that joins aims and questions stays whole, and a
// `###` heading naming only the questions goes directly above the list. In the table, each row
// becomes a section and `1. Why? 2. When?` is split into two items. The patterns leave the ID
// comments open.
test.each([
  [
    'Shop\n====\n\n1. Research questions\n---\n1. Why?\n\n2. People\n---\nTen.\n',
    /^# Shop\n+## Research questions\n+- Why\? <.*\n+## 2\. People\n+Ten\.\n$/,
  ],
  [
    '# Kvitton\n\n## 1. Syfte och frågeställningar:\n\nVi undrar:\n\n- Varför?\n\n## Metod\n',
    /^# Kvitton\n+## 1. Syfte och frågeställningar:\n+Vi undrar:\n+### Frågeställningar\n+- Varför\? <.*\n+## Metod\n$/,
  ],
  [
    'Plan\n\n1. Objectifs et questions de recherche\n- Pourquoi ?\n\n2. Méthode\nDix personnes\n',
    /^Plan\n+## 1\. Objectifs et questions de recherche\n+### Questions de recherche\n+- Pourquoi \? <.*\n+## 2\. Méthode\n+Dix personnes\n$/,
  ],
  [
    '# Shop\n\n| Part | Text |\n| --- | --- |\n| Aim | To learn |\n| Research questions | 1. Why? 2. When? |\n',
    /^# Shop\n+Part · Text\n+## Aim\n+To learn\n+## Research questions\n+- Why\? <.*\n- When\? <.*\n+$/,
  ],
])('a plan has its questions, however they are titled: %j', async (text, plan) => {
  const { workspace, read, outside } = await setUp({})
  const source = await outside('shop.md', text)
  await runResearch(workspace, 'importPlanDoc', { study, source, kind: 'plan' })
  expect(await read('studies/a/plan/plan.md')).toMatch(plan)
})

test('a plan that lies where it belongs isn’t removed by taking it in', async () => {
  const path = 'studies/a/plan/plan.md'
  const { workspace, root, read } = await setUp({ [path]: '## Research question\n' })
  // Source and target are the same file: removing the source after the write would delete the plan
  // just written. The singular title turning plural shows that the write did take place.
  await runResearch(workspace, 'importPlanDoc', {
    study,
    source: join(root, path),
    kind: 'plan',
    move: true,
  })
  expect(await read(path)).toBe('## Research questions\n')
})

// The draft still holds `rq-why` while the new plan is made, and that must not lead to another ID.
// Guide and survey items name their question by ID, so a changed one would cut them off from it.
test('a plan taken in from beside the new one keeps its questions’ IDs', async () => {
  const text = '## Research questions\n- Why? <!-- rq-why -->\n'
  const { workspace, root, read } = await setUp({ 'studies/a/plan/draft.md': text })
  const source = join(root, 'studies/a/plan/draft.md')
  await runResearch(workspace, 'importPlanDoc', { study, source, kind: 'plan', move: true })
  expect(await read('studies/a/plan/plan.md')).toBe(text)
  expect(await workspace.exists('studies/a/plan/draft.md')).toBe(false)
})

test('short lines above what is asked make the sections of a plain text', () => {
  const text =
    'Guide 2024\n\nWelcome\n=======\nThanks for coming.\n\nPaying:\n- How?\n- Where?\n\nBye.'
  // The first short line becomes the title and the later ones sections, whether underlined or
  // ending in a colon. `Bye.` is a sentence and stays text.
  expect(withTypedHeadings(text)).toBe(
    '# Guide 2024\n\n## Welcome\n\nThanks for coming.\n\n## Paying:\n\n- How?\n- Where?\n\nBye.',
  )
  expect(withTypedHeadings('Leitfaden\n\n# Start\n\nWie?')).toMatch(/^# Leitfaden\n/)
  // Of a Word file's headings in bold, a PDF keeps the title alone.
  expect(withTypedHeadings(withHeadings(`#${text.replace('Guide', '# Guide')}`))).toBe(
    withTypedHeadings(text),
  )
  // Without blank lines, the long line broken after `und` must not pass for a heading, nor its
  // remainder. `Start` is a section here and not the title.
  const tight =
    'Start\nSchön, dass Sie sich heute die Zeit für uns nehmen und\nhier sind.\nKauf\n1. Wie?'
  expect(withTypedHeadings(tight).match(/^#+ .*/gm)).toEqual(['## Start', '## Kauf'])
  // Sections and questions are both numbered, and `1.` occurs in each role. Only the lines that
  // count the sections become headings; `Aim: know them` and `If at home` are short but stay text.
  const counted =
    'Guide\n\n1. START\n\nAim: know them\n\n1. How?\n\n2. END\n\nIf at home\n\n1. Why?'
  expect(withTypedHeadings(counted).match(/^#+ .*/gm)).toEqual([
    '# Guide',
    '## 1. START',
    '## 2. END',
  ])
  // One short line above one question is too little to make a section of, so the text comes back
  // unchanged.
  expect(withTypedHeadings('Ask about work\n\nHow?')).toBe('Ask about work\n\nHow?')
  expect(withHeadings('**Start** (5 min)\n- How?\n\n**End**\n- Why?')).toMatch(
    /## Start \(5 min\)\n- How\?\n\n## End/,
  )
  const counting = '質問項目\n\n1. 導入\n・いつからですか？\n\n2. まとめ\n・ほかには？'
  expect(withTypedHeadings(counting).match(/^#+ .*/gm)).toEqual([
    '# 質問項目',
    '## 1. 導入',
    '## 2. まとめ',
  ])
  for (const [one, two] of ['AB', ['I', 'II']]) {
    const lettered = `Guide\n\n${one}. Start\nHow?\na) here\nb) there\n\n${two}. Use\nWhy?`
    expect(withTypedHeadings(lettered).match(/^## .*/gm)).toEqual([
      `## ${one}. Start`,
      `## ${two}. Use`,
    ])
  }
  // These items ask nothing by their look, and their count runs on from 3 to 4 across the
  // sections. They still have to stay items below `Use` and `End`.
  const short = 'Guide\n\nUse\n1. Last trip\n2. Who decided\n3. Tools\n\nEnd\n4. Anything else'
  expect(withTypedHeadings(short).match(/^#+ .*/gm)).toEqual(['# Guide', '## Use', '## End'])
  // `4. Thanks` has nothing below it, so only its place in the count 1, 2, 3, 4 can show that it
  // is a section.
  const ending = 'Guide\n\n1. Start\n2. Use\n- How?\n3. Why\n- Why?\n4. Thanks'
  expect(withTypedHeadings(ending)).toMatch(/## 4. Thanks/)
  const parts =
    'Guide\n\nPart 1: Home\n1. Family\n2. Work\n\nPart 2: Shops\n1. Last trip\n2. Who decides'
  expect(withTypedHeadings(parts).match(/^## .*/gm)).toEqual([
    '## Part 1: Home',
    '## Part 2: Shops',
  ])
  // Where titles are underlined, a short line without an underline is no title, even one standing
  // alone between blank lines.
  const underlined = 'Guide\n=====\n\nWelcome\n-------\n\nNo answer is wrong\n\nUse\n---\n\nHow?'
  expect(withTypedHeadings(underlined).match(/^#+ .*/gm)).toEqual([
    '# Guide',
    '## Welcome',
    '## Use',
  ])
  // When outer list items become sections, the inner lists lose their four spaces; left indented
  // below a heading, Markdown would read them as code.
  const outline = 'Hello.\n\n1.  Start\n\n    -   How?\n\n2.  Use\n\n    -   Why?'
  expect(withTypedHeadings(outline)).toBe(
    'Hello.\n\n## 1.  Start\n\n-   How?\n\n## 2.  Use\n\n-   Why?',
  )
  // `Probes:` returns in both sections, so it is a label within them and not a section of its own.
  const again =
    'Guide\n\nFind it\n\nGo on.\n\nProbes:\n- How?\n\nBuy it\n\nGo on.\n\nProbes:\n- Why?'
  expect(withTypedHeadings(again).match(/^#+ .*/gm)).toEqual(['# Guide', '## Find it', '## Buy it'])
  const remarks =
    'Guide\n\nStart\n- How?\nProbe: when\n- Why?\n\nUse\n- How?\n\n_Only at home_\n- Who?\n\nEnd\n(5 minutes)\n- Why?'
  expect(withTypedHeadings(remarks).match(/^## .*/gm)).toEqual(['## Start', '## Use', '## End'])
  // A line with a name and a date is a byline. With a duration in place of the date, the same line
  // is a section, as the next check shows.
  const signed = 'Guide\n\nAnna Lind, 3 May\n\nWe want to learn.\n\nStart\n- How?\n\nEnd\n- Why?'
  expect(withTypedHeadings(signed).match(/^#+ .*/gm)).toEqual(['# Guide', '## Start', '## End'])
  expect(withTypedHeadings(signed.replace('3 May', '5 min'))).toContain('## Anna Lind, 5 min')
  // Each of them is a section, the first one, too.
  expect(withTypedHeadings('# Start\nHi.\n# Use\nHow?\n# End')).toMatch(/^## Start\nHi.\n## Use/)
})

// The topic column gives the titles wherever it stands, and the other cells follow below. A cell
// with two questions becomes a list, one with a single question stays a paragraph, and an empty
// time leaves no `Time:` line.
test('a guide that is a table has a section for each of its topics', () => {
  const sections =
    '# Guide\nTime · Topic · Ask\n\n## Start\n\nTime: 5 min\n\nWelcome them.\n\n## Use\n\nTime: 20 min\n\n- How?\n- Why?\n\n## End\n\nWhat else?'
  const rows =
    '| 5 min | Start | Welcome them. |\n| 20 min | Use | How? Why? |\n| | End | What else? |'
  const table = `# Guide\n| Time | Topic | Ask |\n| --- | --- | --- |\n${rows}`
  expect(withTopicsAsSections(table)).toBe(sections)
  const copied = '# Guide\nTime\tTopic\tAsk\n5 min\tUse\tHow?\n5 min\tEnd\tWhat else?'
  expect(withTopicsAsSections(copied)).toContain('## Use\n\nTime: 5 min\n\nHow?\n')
  // An empty topic cell continues the topic above, so `Why?` lands below `1. Use`, after that
  // row's own remark.
  const merged =
    '| Topic | Ask | Why |\n| --- | --- | --- |\n| 1. Use | How? | Habits |\n| | Why? | |\n| 2. End | What else? | |'
  expect(withTopicsAsSections(merged)).toBe(
    'Topic · Ask · Why\n\n## 1. Use\n\nHow?\n\nWhy: Habits\n\nWhy?\n\n## 2. End\n\nWhat else?',
  )
  // This table has no header that names its columns: a row with just its first cell filled opens a
  // section, and numbers such as `1.1` stay before their question.
  const titled =
    '| **1 Use** | |\n| --- | --- |\n| 1.1 | How? |\n| 1.2 | Why? |\n| **2 End** | |\n| 2.1 | What else? |'
  expect(withTopicsAsSections(titled)).toBe(
    '## 1 Use\n\n1.1 How?\n\n1.2 Why?\n\n## 2 End\n\n2.1 What else?',
  )
  const researched =
    '| Research question | Ask |\n| --- | --- |\n| What helps? | How? |\n| Who pays? | Who paid? |'
  expect(withTopicsAsSections(researched)).toContain('## What helps?\n\nHow?\n\n## Who pays?')
  const html =
    '<table>\n<tr><td>Time</td><td>Ask</td></tr>\n<tr><td>5</td><td>How?</td></tr>\n</table>'
  const pipes = '| Time | Ask |\n| --- | --- |\n| 5 | How? |'
  expect(withPipeTables(`Hello\n${html}\nBye`)).toBe(`Hello\n\n${pipes}\n\nBye`)
  // No topics, but dates.
  expect(withTopicsAsSections(pipes)).toBe(pipes)
})

test('headings that are only bold make a guide’s sections', () => {
  // Bold lines ending in a question mark or a full stop are things to say, not titles.
  const text = '# Guide\n\n**Welcome**\n\n**Why?**\n\n**Take your time.**\n\n**The move**\n\nHow?'
  expect(withHeadings(text)).toBe(
    '# Guide\n\n## Welcome\n\n**Why?**\n\n**Take your time.**\n\n## The move\n\nHow?',
  )
  // One real section heading is enough for the bold lines to be left alone.
  expect(withHeadings(`${text}\n\n## End`)).toBe(`${text}\n\n## End`)
  // The added sign makes the title `## Guide`. As the sole heading it is still the title, so the
  // result must equal that of `# Guide`.
  expect(withHeadings(`#${text}`)).toBe(withHeadings(text))
})

test('research questions are found below a title that a PDF doesn’t call one', () => {
  const text =
    'Plan\n\nForschungsfragen:\n\n1. Was hilft?\n2. Wem?\nMethode\nWir fragen:\n- Wie alt?'
  expect(withHeadings(text)).toContain('Plan\n\n## Forschungsfragen:\n\n1. Was')
  // `Wie alt?` is a list item too, so the count of 2 holds only if the bare line `Methode` has
  // become a heading and ended the section.
  expect(parseResearchQuestions(plainQuestions(withHeadings(text)))).toHaveLength(2)
  expect(withHeadings('    1.  ## Methode')).toBe('## Methode')
  const numbered = '3. Forschungsfragen\n\n- Was hilft?\n- Wem?\n\n4. Methode\n\n5. Zeitplan'
  expect(parseResearchQuestions(plainQuestions(withHeadings(numbered)))).toHaveLength(2)
})

test('research questions in a table become a list, with what stands beside them', () => {
  // The third row has neither number nor question: it continues the second, so `Survey` becomes
  // the method of `How they pay`. The number column is dropped, and the `RQ2:` label goes as it
  // would in a list.
  const rows = '| 1 | What helps? | Diary |\n| 2 | RQ2: How they pay | |\n| | | Survey |'
  const table = `| # | Research question | Method |\n| --- | --- | --- |\n${rows}`
  const list =
    'Research question · Method\n\n- What helps?\n  - Method: Diary\n- How they pay\n  - Method: Survey'
  const read = (text: string) => plainQuestions(withHeadings(text))
  expect(read(`## Research questions\n\n${table}\n\n## Time`)).toBe(
    `## Research questions\n\n${list}\n\n## Time`,
  )
  const copied = 'Plan\n\nForschungsfragen\n#\tFrage\tWie\n1\tWas hilft?\tTagebuch\nZeit'
  // `toMatchObject` also compares the length of an array, so `Zeit` directly below the rows must
  // not turn into a second question.
  expect(parseResearchQuestions(read(copied))).toMatchObject([{ text: 'Was hilft?' }])
  const people = table.replaceAll('Method', 'People').replace('Diary', '12')
  expect(read(`## Research questions\n\n${people}`)).toContain('- What helps?\n  - People: 12\n')
  // Only the column may say what they are, but "RQ1" there is no question.
  const goals = `# Plan\n\n## Goals\n\n${table}`
  // The new heading goes one level below `## Goals`, so that `## Time` closes it and `- May` is
  // not taken for a question.
  const titled = plainQuestions(withQuestionsTitled(`${goals}\n\n## Time\n- May`))
  expect(titled).toContain(`## Goals\n\n### Research questions\n\n${list}\n\n## Time`)
  // With cells reduced to `RQ1` and `RQ2`, the table only points to questions written elsewhere.
  // In the other text, `- May` follows without a heading between, so a title above the table would
  // make it a research question.
  const referring = goals.replace('What helps?', 'RQ1').replace('RQ2: How they pay', 'RQ2')
  for (const text of [`${goals}\n\n- May`, referring]) expect(withQuestionsTitled(text)).toBe(text)
  // It says more of questions that are a list already.
  const more = `## Research questions\n- What helps?\n- How they pay\n\n${table}`
  expect(read(more)).toBe(more)
})

test('a Word plan taken in stays beside the text made of it', async () => {
  const { workspace, root, read } = await setUp()
  const word = wordFile('What helps?')
  await writeFile(join(root, 'Our plan.docx'), word)
  const { path } = await runResearch(workspace, 'importPlanDoc', {
    study,
    source: join(root, 'Our plan.docx'),
    kind: 'plan',
    move: true,
  })
  expect(await read(path)).toContain('What helps?')
  // The Word file is compared byte for byte: it moves into the plan folder under a name made from
  // its own, while the plan holds the text read from it.
  expect(await readFile(join(root, 'studies/a/plan/our-plan.docx'))).toEqual(Buffer.from(word))
  expect(await workspace.exists('Our plan.docx')).toBe(false)
})

test('a questionnaire becomes the survey, its Word or PDF file is kept', async () => {
  const { workspace, read, outside } = await setUp()
  // The line of underscores marks a space for writing, which gives an open question; the list
  // below `Who?` gives a single choice. Both therefore count as typed.
  const source = await outside('Survey.txt', 'Why?\n____\nWho?\n- I\n- You\n')
  const add = (existing?: 'append' | 'replace') =>
    runResearch(workspace, 'importSurveyDoc', { study, source, existing })
  const path = 'studies/a/plan/survey.md'
  expect(await add()).toEqual({ path, original: null, questions: 2, typed: 2 })
  expect(await refusal(add())).toBe(
    'Checkout has survey questions already: replace them or add these to their end.',
  )
  expect(await add('append')).toMatchObject({ appended: true })
  const once =
    '# Checkout: survey questions\n\n### Why?\n\nType: open\n\n### Who?\n\nType: single choice\n\n- I\n- You\n'
  // The pattern adds one sign to each heading line, so the second copy has `##` where the first
  // has `#`, and `####` where it has `###`.
  expect(await read(path)).toBe(`${once}\n${once.replace(/^#/gm, '##')}`)
})

test.each([
  ['importPlanDoc', 'plan.md'],
  ['importSurveyDoc', 'survey.md'],
] as const)('%s leaves a file that was saved anew while it was taken in', async (command, name) => {
  const { workspace, root, read, write } = await setUp({ 'ours.md': 'Why?\n' })
  const { writeFile } = workspace
  // The source is saved anew just as the import writes, after its text was read. The import must
  // go on with the old `Why?`, yet removing the source now would lose `Why not?`, so the move has
  // to leave it.
  workspace.writeFile = async (...args) => {
    await write('ours.md', 'Why not?\n')
    return writeFile.apply(workspace, args)
  }
  const source = join(root, 'ours.md')
  await runResearch(workspace, command, { study, source, kind: 'plan', move: true })
  expect(await read(`${study}/plan/${name}`)).toContain('Why?')
  expect(await read('ours.md')).toBe('Why not?\n')
})

test('what can’t be taken in is refused before anything is written', async () => {
  const { workspace, outside } = await setUp()
  const source = await outside('a.md', 'x')
  // `request` is spread last, so each call below spoils one part of a request that is otherwise
  // valid.
  const add = (request: object) =>
    refusal(runResearch(workspace, 'importPlanDoc', { study, source, kind: 'plan', ...request }))
  expect(await add({ study: 'x' })).toBe('No such Study: x')
  expect(await add({ source: 'a.md' })).toBe('Expected an absolute path: a.md')
  expect(await add({ move: true })).toBe(
    `Only a file in the Workspace can be moved into a Study: ${source}`,
  )
  // The new `a.md` overwrites the earlier one with a single space, so this check has to come after
  // those that use the file with text.
  expect(await add({ source: await outside('a.md', ' ') })).toBe('a.md has no text in it.')
  // Even the folder must be missing: a refusal that came after the first write would leave it
  // behind.
  expect(await workspace.exists('studies/a/plan')).toBe(false)
})
