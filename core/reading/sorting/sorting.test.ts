/*
 * Checks the sorting rules from the inside out. The tables of cases hand bare facts to `classify`,
 * without touching the disk, and compare kind and reason as one string, so a changed wording fails
 * as much as a changed kind. The later tests write temporary files and folders and send them
 * through `sortFile` and `detectDrop`, which covers reading, links, order and limits. The small
 * builders for lines, columns and folders keep each case down to the detail it is about.
 */
import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { packed } from '../../../test/word-file'
import { documentKind, type FileFacts } from './document-kind'
import { classify, kindOptions } from './drop-kind'
import { dateInName } from './name-rules'
import { detectDrop } from './sort-dropped-files'
import { sortFile } from './sort-file'

/**
 * Joins both results, so that a case fails when the right kind is found for the wrong reason.
 */
const sorted = (facts: FileFacts) => {
  const { kind, reason } = classify(facts)
  return `${kind}: ${reason}`
}

// Here the name is the only fact. Some pairs show what tips the scale: `P07 transcript` is a
// transcript as .docx but a source as .pdf, and `Customer survey.docx` holds questions while
// `Survey results.docx` is a plain document. The `NFD` case splits the ö into a letter and a
// combining mark, as some file systems hand names over, and must still match.
test.each([
  ['Call.MP4', 'recording: Video or audio file'],
  ['call.srt', 'transcript: SRT subtitles'],
  ['answers.sav', 'survey: SPSS data file'],
  ['photo.jpg', 'skip: Not a file type a Study reads'],
  ['Interview guide.docx', 'guide: Name says “guide”'],
  ['UserInterviewGuide_v2.docx', 'guide: Name says “guide”'],
  ['Research plan.pdf', 'plan: Name says “plan”'],
  ['P07 transcript.docx', 'transcript: Name says “transcript”'],
  ['P07 transcript.pdf', 'source: A transcript, in a format Sessions don’t read'],
  ['Field notes guide.md', 'source: Name says “field notes”'],
  ['Customer survey.docx', 'questions: Name says “questionnaire”'],
  ['Survey results.docx', 'source: A document'],
  ['Customer survey.html', 'source: A web page'],
  [
    'screener.csv',
    'skip: Name says “participant list”: people’s details stay out of the Workspace',
  ],
  ['responses.xlsx', 'survey: Name says “survey”'],
  ['NPS März.csv', 'survey: Name says “survey”'],
  ['zendesk-export.csv', 'source: Name says “support tickets”'],
  ['brochure.pdf', 'source: A PDF'],
  ['Gespraechsleitfaden2.docx', 'guide: Name says “guide”'],
  ['guion entrevista (2).docx', 'guide: Name says “guide”'],
  ['访谈 提纲.docx', 'guide: Name says “guide”'],
  ['Kundenfragebögen.docx'.normalize('NFD'), 'questions: Name says “questionnaire”'],
  ['설문지.docx', 'questions: Name says “questionnaire”'],
  ['Résultats du sondage.docx', 'source: A document'],
  ['Tutkimussuunnitelma_v3_final.docx', 'plan: Name says “plan”'],
  ['Полевые заметки.docx', 'source: Name says “field notes”'],
])('%s by its name: %s', (name, expected) => {
  // With neither columns nor text given, a reason can come only from the words of the name or from
  // its extension.
  expect(sorted({ name })).toBe(expected)
})

/**
 * Headers that say nothing: `list(3)` is c0, c1, c2. A case built on them alone is decided by its
 * size. The test of too many files takes its names from here, too.
 */
const list = (count: number) => Array.from({ length: count }, (_, n) => `c${n}`)

// The sizes sit next to the limits in `classifyTable`: 16 columns are one more than 15, 101 rows
// one more than 100, and 9 columns one more than 8, while 4 columns and 1 row are just a table.
// Reasons for people and answers quote headers trimmed and in lower case (` phone` becomes
// `phone`). A transcript's reason keeps their case and names text, speaker and start in that
// order, whatever their order in the file.
test.each<[string, string[], number | undefined, string]>([
  ['spoken', ['Speaker', 'Start', 'Text'], 3, 'transcript: Columns: Text, Speaker, Start'],
  ['wide', list(16), 2, 'survey: 16 columns, 2 rows'],
  ['long', list(3), 101, 'survey: 3 columns, 101 rows'],
  [
    'people',
    ['Name', 'email', ' phone'],
    2,
    'skip: A list of people (name, email, phone): their details stay out of the Workspace',
  ],
  [
    'people asked once',
    ['name', 'email', 'Happy?'],
    2,
    'skip: A list of people (name, email): their details stay out of the Workspace',
  ],
  ['answers', ['id', 'q1'], 2, 'survey: Columns: q1'],
  [
    'answers from Greece',
    ['Πόσο συχνά ταξιδεύετε;', 'Πόλη'],
    2,
    'survey: Columns: πόσο συχνά ταξιδεύετε;',
  ],
  [
    'people from France',
    ['Prénom', 'Ville'],
    2,
    'skip: A list of people (prénom, ville): their details stay out of the Workspace',
  ],
  ['tickets', ['ID', 'Title', 'Status'], 60, 'source: A table'],
  [
    'people asked much',
    ['Name', 'Age', 'Contact: Phone', 'Contact: Mail', 'Contact: Post', ...list(6)],
    60,
    'survey: 11 columns, 60 rows',
  ],
  [
    'people to meet',
    ['Name', 'Phone', ...list(9)],
    60,
    'skip: A list of people (name, phone): their details stay out of the Workspace',
  ],
  ['towns', ['Ville', 'Pays'], 2, 'source: A table'],
  ['many columns', list(9), 1, 'survey: 9 columns, 1 row'],
  ['few columns', list(4), 1, 'source: A table'],
  ['too large to read', [], undefined, 'source: A table'],
])('a table by its columns: %s', (_, columns, rows, expected) => {
  // `data.csv` matches no name rule, as the cases that end in “A table” show. `hasTimes` is left
  // out, so `classifyTable` takes it as true.
  expect(sorted({ name: 'data.csv', columns, rows })).toBe(expected)
})

/**
 * Each copy ends in a line break, so results can be joined without one. A `line` may itself hold
 * several lines: a pair repeated 4 times makes 8 lines.
 */
const lines = (line: string, count: number) => `${line}\n`.repeat(count)
/** Ten paragraphs, of which only the first says whose they are. */
const story = (name: string) => `${name}: ${lines('It was late, and I was alone. '.repeat(5), 10)}`
/**
 * One heading, then three questions with two options each. It is used twice below: as it stands it
 * is a questionnaire, and with a figure after each option it is a report of results. In that
 * replacement `$&` stands for the word matched, so `Well` becomes `Well: 51 %`.
 */
const survey = `# Customer survey\n${lines('How are you?\n- Well\n- Badly', 3)}`

test.each([
  [lines('Ana: Hello there', 20), 'transcript: Lines start with times or speakers'],
  [lines('\\[0:01\\] Hello', 5), 'transcript: Lines start with times or speakers'],
  [`${lines('Ana: Hello', 4)}${lines('and more', 2)}`, 'source: A document'],
  [
    '**Ana B** 0:01\nHello\nthere\n**Bo** 0:09\nYes\nIndeed\n**Ana B** 0:12\nGood\n**Bo** 0:15\nthen\n**Ana B** 0:16\nOh',
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('0:0:3.270 --> 0:0:4.2\nAna B\nHello\nthere', 5),
    'transcript: Lines start with times or speakers',
  ],
  ['I: How was it?\nP1: It was slow.', 'transcript: Lines start with times or speakers'],
  ['Ana: Who pays?\nBudget: Who knows?', 'source: A document'],
  ['Ana: call the bank\nBo: buy chairs', 'source: A document'],
  ['Welcome 9:00\nGuests 9:10\nBreak 10:00\nTalks 10:20\nBreak 11:30', 'source: A document'],
  ['9:00 Welcome\n9:15 Talks\n10:00 Break\n10:20 Talks\n12:00 Lunch', 'source: A document'],
  ['Flour: 250 g\nMilk: 1 l\nEggs: 3\nSalt: a pinch\nTip: Add jam.', 'source: A document'],
  [lines('Name: Ana\nAge: 34\nGoal: to save time', 3), 'source: A document'],
  [
    'Ana\nAge: 43\nJob: nurse\nHome: a flat\nPhone: an old one\nBo\nAge: 51\nHome: a house\nPhone: none\nCy\nAge: 34\nJob: cook\nHome: a boat\nPhone: a new one',
    'source: A document',
  ],
  [
    `What we learned\n${'People told us this and that. '.repeat(20)}\n${lines('1. How are you?\n☐ Well\n☐ Badly', 4)}`,
    'source: A document',
  ],
  [
    lines('3. 几次？\nA. 两次\nB. 五次\nC. 每天', 3),
    'questions: A list of questions with answer options',
  ],
  [
    lines('- Hvilken båd?\n\n_Markér kun én oval._\n\n☐ Sejlbåd ☐ Kajak', 5),
    'questions: A list of questions with answer options',
  ],
  [
    `# Umfrage\n| Frage | Antwort |\n| --- | --- |\n${lines('| Was kaufen Sie? | ☐ Brot ☐ Kuchen |', 3)}`,
    'questions: A list of questions with answer options',
  ],
  [
    `# Feedback\n| No. | | |\n| --- | --- | --- |\n${lines('| 1 | What do you buy? | ☐ Bread ☐ Cake |', 3)}`,
    'questions: A list of questions with answer options',
  ],
  [
    `Your name won’t be in any report.\n\n${lines('1. How are you?\n☐ Well\n☐ Badly', 4)}`,
    'questions: A list of questions with answer options',
  ],
  [
    `# 설문지\n${lines('### 나이가 어떻게 되십니까?\n\n_하나만 골라 주세요._\n\n- 18세 미만\n- 55세 이상\n', 5)}`,
    'questions: A list of questions with answer options',
  ],
  ['# Test plan\n\n## Aim\nTo learn.', 'plan: Has a “Research plan” heading'],
  [survey.replace(/Well|Badly/g, '$&: 51 %'), 'source: A document'],
  [
    '# Survey\nYou come by:\n□ bus\n□ car\n\na) food □ good □ bad\nb) room □ good □ bad\n- Ana\n- Bo',
    'questions: A list of questions with answer options',
  ],
  [
    '## Research questions\n- Why?\n\n## Method\nWe ask.',
    'plan: Has a “Research questions” heading',
  ],
  ['## Research questions\n- Why?\n\n## 3. Key findings\nThis.', 'source: A document'],
  [
    '# Leitfaden\n| Start | Wie?<br>Wo? |\n| --- | --- |\n| Ende | Wann? |',
    'guide: Has a “Discussion guide” heading',
  ],
  [lines('[Must] Search\n[Should] Sort', 3), 'source: A document'],
  [
    `Place: Rome\n${lines('I: Why?\nBo: So.', 2)}For example: no.`,
    'transcript: Lines start with times or speakers',
  ],
  [
    `| I | Why? |\n| --- | --- |\n${lines('| Bo | So. |\n| I | Why? |', 3)}`,
    'transcript: Lines start with times or speakers',
  ],
  [
    `| No. | Who | What |\n| --- | --- | --- |\n${[1, 3, 5].map((n) => `| ${n} | I | Why? |\n| ${n + 1} | Bo | So. |\n`).join('')}`,
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('| Hannah | It was late, and I was alone. |', 6),
    'transcript: Lines start with times or speakers',
  ],
  [lines('| X | It is sent. |', 6), 'source: A document'],
  [
    lines('| นพดล | ปลูกอะไร |\n| นพดล | ที่บ้านหรือ |\n| อารี | ปลูกมะเขือเทศที่บ้าน |', 3),
    'transcript: Lines start with times or speakers',
  ],
  [
    `| Done | Task |\n| --- | --- |\n${lines('| Yes | It was easy. |\n| Yes | It took long. |\n| No | It is hidden. |', 3)}`,
    'source: A document',
  ],
  [
    `| Done | Task |\n| --- | --- |\n${lines('| Yes | It was easy. |\n| No | It is hidden. |', 4)}`,
    'source: A document',
  ],
  [
    `| Fix the form | Ana | Open |\n| --- | --- | --- |\n${lines('| Ask the team again | Bo | Done |\n| Write to them all | Ana | Open |', 3)}`,
    'source: A document',
  ],
  [
    'Mon: Slow. Why?\nTue: Fine.\nWed: Late.\nThu: Is it me?\nFri: Off.\nMon: Slow.\nTue: Ill.\nWed: Fine.',
    'source: A document',
  ],
  [
    lines('Q: How did you pay?\nA: With my card.', 4),
    'transcript: Lines start with times or speakers',
  ],
  [lines('Q: How can I pay?\nA: By card, at the door.', 4), 'source: A document'],
  [
    `# Preguntas frecuentes\n${lines('Pregunta: ¿Cuánto cuesta?\nRespuesta: Es gratis.', 4)}`,
    'source: A document',
  ],
  [
    `${lines('Idea: It is slow.\nQuote: “Never.”\nIdea: They wait.', 3)}Quote: “Why not.”`,
    'source: A document',
  ],
  [
    lines(
      '## Shop\nIt opens at nine.\nSales are down.\n- Ana: Write to them.\n- Bo: Ask for a list.',
      4,
    ),
    'source: A document',
  ],
  [
    '[0:03] Ana: Hello.\n[0:05] Bo: Hello.\n[0:07] Cleo: May I?\n[0:09] Dan: Yes.\n[0:12] Eve: It is slow.',
    'transcript: Lines start with times or speakers',
  ],
  [lines('What is a median?\nAntwort: Der Wert in der Mitte', 6), 'source: A document'],
  [lines('Ask: Who pays?\nProbe: Since when?', 4), 'source: A document'],
  [
    `${lines('**Finding** Nobody reads it.\n\n**Advice** Be short.\n', 3)}**Finding** Who asked?`,
    'source: A document',
  ],
  [
    lines(
      'Priit Tamm: It is slow.\nÕnne Mägi: It is late.\nPriit Tamm: Yes.\nKülli Kõiv: It is fast.',
      2,
    ),
    'transcript: Lines start with times or speakers',
  ],
  [lines('Problem: It is slow.\nSolution: Make it fast.', 4), 'source: A document'],
  [
    lines('Kit: It is slow.\nCerys: Make it fast.', 4),
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('Interviewer: Why?\nWouter: It is slow.\nCerys: It is fast.', 4),
    'transcript: Lines start with times or speakers',
  ],
  [lines('Kit: It is slow.\nWouter: It is late.\nCerys: It is fast.', 4), 'source: A document'],
  [lines('Kit: “It is slow today.”', 25), 'source: A document'],
  [
    `Moderator: “Why?”\n${lines('Kit: “It is slow.”\nWouter: “It is late.”\nAna: “So it is.”\nKit: “Yes.”', 4)}`,
    'transcript: Lines start with times or speakers',
  ],
  [lines('张老师（问） – 明白了。', 9), 'transcript: Lines start with times or speakers'],
  [lines('## Store\nIt is slow today.', 14), 'source: A document'],
  [lines('## Participant\nAge: 34\nComment: It is slow today.', 14), 'source: A document'],
  [
    '[11:59:35] I: Lunch?\n[11:59:40] B: Yes, at last, I am so hungry that I can hardly think.\n[1:02:10] I: How was it?\n[1:02:12] B: Good.\n[1:02:15] I: So, back to work.',
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('[0:01] I: And you?\n[0:03] Ana: It is slow.\n[0:06] Bo: I like it.', 3),
    'transcript: Lines start with times or speakers',
  ],
  ['[9:00:10] Ana: Late?\n[13:10:40] Bo: No.\n[18:02:10] Ana: Now?', 'source: A document'],
  [
    '14/3/25, 10:02 - Ana: May I ask?\n14/3/25, 10:15 - Bo: Yes\n14/3/25, 10:16 - Ana: How many?\n14/3/25, 10:31 - Bo: Two\n14/3/25, 10:32 - Ana: Why?\n14/3/25, 10:33 - Bo: So.',
    'transcript: Lines start with times or speakers',
  ],
  ['10:05 A man comes in.\n10:12 Two try it.\n10:31 They leave.', 'source: A document'],
  [
    `${lines('Ana – She opens it.\nAna – She waits.\nBo – He looks around.', 3)}Ana – She asks.`,
    'source: A document',
  ],
  [
    '1:01 Why?\n1:04 It was late.\n1:09 And then?\n1:12 I left.\n1:17 I went home.',
    'transcript: Lines start with times or speakers',
  ],
  [
    '9:00 Work: the list (Ana)\n9:30 Work: the map (Bo)\n9:55 Work: the form (Ana)\n10:25 Work: the end\n11:00 Work: what next',
    'source: A document',
  ],
  ['## 2. **Research questions:**\n- Why?', 'plan: Has a “Research questions” heading'],
  ['Field notes – Igor P.\n\nTen people.', 'source: Headings say “field notes”'],
  ['## 2. Forschungsfragen:\n- Warum?', 'plan: Has a “Research questions” heading'],
  ['## Syfte och frågeställningar\n- Varför?', 'plan: Has a “Research questions” heading'],
  [
    'Interviewleitfaden\n\nZiel und Fragestellung\nBrot.\n\n- Wo?\n- Wie?\n- Was?',
    'guide: Has a “Discussion guide” heading',
  ],
  ['- Uno\n\n    1.  ## Questions de recherche', 'plan: Has a “Research questions” heading'],
  ['Kauf\n\n**Forschungsfragen:**\n- Warum?', 'plan: Has a “Research questions” heading'],
  [
    `Interjúvázlat 2024\n${lines('- Hogyan történt?', 3)}`,
    'guide: Has a “Discussion guide” heading',
  ],
  [
    `1. Start\n${lines('  - How was it?', 3)}2. Use\n${lines('  - Why?', 3)}3. End\n  - And now?`,
    'guide: Asks one question after the other',
  ],
  [
    `# Ana\n**Uno**\n${lines('- ¿Cómo fue?', 3)}1.  ## Dos\n${lines('¿Y por qué?', 3)}`,
    'guide: Asks one question after the other',
  ],
  [`# Open questions\n${lines('- Who pays?', 6)}`, 'source: A document'],
  [lines('How do I pay?\nBy card.', 6), 'source: A document'],
  [
    lines('¿Cómo está?\no Bien\no Mal (marque varias respuestas)', 3),
    'questions: A list of questions with answer options',
  ],
  [
    `I: Please begin wherever you like.\n${story('B')}I: Mhm.\n${story('B')}`,
    'transcript: Lines start with times or speakers',
  ],
  [`Interviewer: Karen Hill\n${story('Participant')}`.repeat(2), 'source: A document'],
  [`PS: I miss you.\n${story('PPS')}`.repeat(2), 'source: A document'],
  [
    `Title\nDate: 3 May\nPlace: Rome\nLength: 9 min\n${lines('I: Why?\nBo: So.', 2)}`,
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('聞き手：お仕事は何でしたか。\n語り手：パン屋です。', 3),
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('질문자: 무슨 일을 하셨습니까.\n답변자: 빵을 구웠어요.', 3),
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('采访人：您做什么工作。\n讲述人：卖面包。', 3),
    'transcript: Lines start with times or speakers',
  ],
  [
    lines('Görüşmeci: Kolay mıydı.\nTvrtko: Zordu.', 3),
    'transcript: Lines start with times or speakers',
  ],
  [
    `手紙\n${lines('・どこを見ましたか。', 3)}\nおわりに\n${lines('・ほかにありますか。', 3)}\n以上`,
    'guide: Asks one question after the other',
  ],
  [
    lines(
      'A: und wie war das\nals Sie ankamen\nmit der Arbeit?\nB: also am Anfang\nwar das schwer\nsehr',
      9,
    ),
    'transcript: Lines start with times or speakers',
  ],
  [
    Array.from(
      { length: 40 },
      (_, n) => `${n + 10}  ${['A:  right,', 'B:  well,'][n % 8] ?? '    it was late,'}`,
    ).join('\n'),
    'transcript: Lines start with times or speakers',
  ],
  [
    `${lines('I (00:02):\nWhy?\nBo (00:04):\nSo.', 2)}${lines('It was late.', 4)}`,
    'transcript: Lines start with times or speakers',
  ],
  [
    'Présents : Ana, Bo\nAna : voit la banque.\nBo : écrit.\nAna : réserve.\nBo : appelle.\nAna : relit.',
    'source: A document',
  ],
  [lines('## Preis\nAna: Das ist zu teuer.\nBo: Das zahlt mein Sohn.', 4), 'source: A document'],
  [lines('Q：どこで使えますか。\nA：どこでもお使いいただけます。', 4), 'source: A document'],
  [
    'Հարցաթերթիկ\n1. Որքա՞ն հաճախ։\n☐ Այո\n☐ Ոչ\n2. Գո՞հ եք սպասարկումից։\n☐ Այո\n☐ Ոչ\n3. Կարծիք\n____',
    'questions: A list of questions with answer options',
  ],
  [
    `ทักทาย\n${lines('- คุณชอบอะไรมากที่สุด', 3)}ปิดท้าย\n${lines('- เราควรปรับปรุงอะไรบ้าง', 3)}ขอบคุณ`,
    'guide: Asks one question after the other',
  ],
  [
    `Interview guide\n0:00 Welcome\n0:05 Start\n${lines('How was it?', 3)}0:20 Use\nWhy?\n0:45 End`,
    'guide: Has a “Discussion guide” heading',
  ],
  [
    `Your last visit\n${lines('1. How was it?\n☐ Good\n☐ Bad', 3)}`,
    'questions: A list of questions with answer options',
  ],
  ['# Interview guide\n', 'guide: Has a “Discussion guide” heading'],
  [survey, 'questions: A list of questions with answer options'],
  ['# Market research\n', 'source: Headings say “desk research”'],
])('a document by its text: %j', (text, expected) => {
  // `Untitled.docx` leaves the decision to the text. Two timed cases can be followed in
  // talk-times.ts. In the chat from 10:02 to 10:33, two messages come 13 and 15 minutes after the
  // one before, so 4 of 6 are soon, and 4 * 2 > 6 makes it answered. In the one from 9:00:10 to
  // 18:02:10, both gaps are cut to 600 seconds, which asks for 120 signs where about a dozen are
  // said, so it is slow.
  expect(sorted({ name: 'Untitled.docx', text })).toBe(expected)
})

test('a long talk is known by its first lines, the last of which may end within a time', () => {
  // The x's and their line break are 16 signs, and each line after them is 60, of which the first
  // 31 are the time in brackets. The odd start shifts where a cut by length falls, so that it can
  // land inside such a time and leave half of it. In all there are 12,016 signs.
  const text = `${'x'.repeat(15)}\n${lines('[00:01:00.000 --> 00:01:04.000]  It took a while, honestly.', 200)}`
  // Only the kind is compared here, not the reason.
  expect(sorted({ name: 'Untitled.txt', text })).toMatch(/^transcript/)
})

test('a talk is a talk, though its name may say that it is a questionnaire', () => {
  // Eight lines in which two speakers take turns, with a question in each turn of the first.
  const text = lines('I: Why?\nB: It was late, and I was alone.', 4)
  // Both names go with the same text, so the result must come from what is said, whatever kind a
  // word of the name may suggest.
  expect(sorted({ name: 'Enquêté 12.docx', text })).toMatch(/^transcript/)
  expect(sorted({ name: 'Neuer Brief, Ana.docx', text })).toMatch(/^transcript/)
})

test('kinds and dates of Documents', () => {
  // Joins the values in the order in which `documentKind` sets them, so the strings below rely on
  // `kind` coming before `reason` and on there being no third field.
  const kind = (name: string) => Object.values(documentKind({ name })).join(': ')
  // A participant's number is filled up to two digits: `p7` becomes P07, while 112 stays P112. The
  // word for a diary day is found in German, too.
  expect(
    ['Diary day 3.docx', 'Tag 2.md', 'p7.docx', 'Participant 112.txt', 'report.pdf'].map(kind),
  ).toEqual([
    'diary-entry: Name says “diary”',
    'diary-entry: Name says “diary”',
    'field-notes: About P07',
    'field-notes: About P112',
    'desk-research: Name says “desk research”',
  ])
  // The 30th of February is no day, so a match of the digits alone isn't enough. Dots are accepted
  // and come out as hyphens. In `12024-03-14` the year is part of a longer number, which rules the
  // date out.
  expect(['2024-02-30 notes.txt', 'notes_2024.03.14.txt', '12024-03-14'].map(dateInName)).toEqual([
    null,
    '2024-03-14',
    null,
  ])
  // A web page can't be chosen as a transcript or as questions, a Word file can. `toEqual` fixes
  // the order of the choices as well.
  expect(kindOptions('a.html')).toEqual(['plan', 'guide', 'source', 'skip'])
  expect(kindOptions('a.docx')).toEqual([
    'transcript',
    'plan',
    'guide',
    'questions',
    'source',
    'skip',
  ])
})

/**
 * Writes the files to a new temporary folder and returns its path. The keys are paths within that
 * folder and may name subfolders, the values are the contents.
 */
async function drop(files: Record<string, string>): Promise<string> {
  const folder = await temporaryFolder('drop')
  for (const [path, text] of Object.entries(files)) {
    // `writeFile` doesn't create folders, so the parent has to be there first. With `recursive`, a
    // parent that an earlier file already made is no error.
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), text)
  }
  return folder
}

test('a Word table is read for sorting as it is for a Session', async () => {
  // One table row in the least markup that Word's format needs: each text sits in a run, in a
  // paragraph, in a cell.
  const cells = (...texts: string[]) =>
    `<w:tr>${texts.map((text) => `<w:tc><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`).join('')}</w:tr>`
  // Twelve numbered rows, with the speakers taking turns: `n` = 0 gives row 1, where Zofia asks,
  // and `n` = 1 gives row 2, where Ewa answers. The number in front keeps the speaker out of the
  // first column.
  const rows = Array.from({ length: 12 }, (_, n) =>
    cells(
      `${n + 1}`,
      ...(n % 2 ? ['Ewa Nowak', 'Bo było późno.'] : ['Zofia Lis-Maj', 'Dlaczego?']),
    ),
  )
  const file = packed({
    'word/document.xml': `<w:document><w:body><w:tbl>${cells('Lp.', 'Osoba', 'Wypowiedź')}${rows.join('')}</w:tbl></w:body></w:document>`,
  })
  const folder = await temporaryFolder('drop')
  await writeFile(join(folder, 'a.docx'), file)
  // Goes through `sortFile`, not `sorted`, because the second parse of Word files with tables
  // happens in `contentOf`, which a call of `classify` with ready facts would pass by.
  expect(await sortFile(join(folder, 'a.docx'))).toMatchObject({ kind: 'transcript' })
})

test('a dropped folder is sorted file by file, with what can’t be read', async () => {
  // Each entry stands for one rule. Hidden files, Word's `~$` lock files, `Thumbs.db` and
  // `node_modules` must not turn up in the result; a file three folders down does, one four
  // folders down doesn't. `c.csv` and `d.csv` have the same headers and no speaker, so the times
  // decide: dates and the number 45000.5 are no start times, `0:04` is one, even below an empty
  // row. In `f.csv` the header comes after two titles; there ID counts as one column about people
  // and the question as one answer, and a tie goes to the survey.
  const folder = await drop({
    'b/talk.txt': lines('Ana: Hello', 9),
    'a.xlsx': 'broken',
    'Stakeholder 2026-03-14.md': 'Notes',
    '.hidden/x.md': '',
    '.DS_Store': '',
    '~$talk.docx': '',
    'Thumbs.db': '',
    'node_modules/x.md': '',
    '1/2/3/deep.md': '',
    '1/2/3/4/too-deep.md': '',
    'c.csv': 'Start,Message\n2026-03-14 10:00,Fine\n45000.5,Good',
    'd.csv': 'Start,Message\n,\n0:04,Good',
    'f.csv': 'Customers 2024\nExport: today\n\nID,How was it?\n1,Good',
  })
  // Leads to nothing, and so is missing from the list below instead of failing the whole drop.
  await symlink('/nowhere', join(folder, 'gone.md'))
  // A relative target is resolved from the folder of the link, so this one stays inside what was
  // dropped. It is listed under its own name, `e.md`, which is why the word “stakeholder” plays no
  // part in it.
  await symlink('Stakeholder 2026-03-14.md', join(folder, 'e.md'))
  // A second folder beside the dropped one, to give the next two links a target outside of it.
  const outside = await drop({ id_rsa: 'secret', 'keys/a.md': 'secret' })
  await symlink(join(outside, 'id_rsa'), join(folder, 'field notes.txt'))
  // A link to a folder is listed as one item to skip. It isn't followed: `a.md` behind it doesn't
  // appear below.
  await symlink(join(outside, 'keys'), join(folder, 'b/more notes'))
  const items = await detectDrop([folder])
  // The order is part of the check. It follows the paths by character code: digits come before
  // capitals and capitals before small letters, so `1/2/3/deep.md` is first and `Stakeholder…`
  // comes before `a.xlsx`. Within `b`, `more notes` comes before `talk.txt`.
  expect(items.map(({ name, kind }) => `${name} ${kind}`)).toEqual([
    'deep.md source',
    'Stakeholder 2026-03-14.md source',
    'a.xlsx source',
    'more notes skip',
    'talk.txt transcript',
    'c.csv source',
    'd.csv transcript',
    'e.md source',
    'f.csv survey',
    'field notes.txt skip',
  ])
  // The same link dropped by itself, with no folder around it, is treated alike, and skipping is
  // the only choice offered.
  const [link] = await detectDrop([join(folder, 'field notes.txt')])
  expect(link).toMatchObject({ reason: 'A link that leads out of the folder', options: ['skip'] })
  // Compares the whole item, so a new field in `itemOf` has to be added here. The size is the 5
  // bytes of `Notes`. `ask` is false because a .md file is no table.
  expect(items[1]).toEqual({
    path: join(folder, 'Stakeholder 2026-03-14.md'),
    name: 'Stakeholder 2026-03-14.md',
    size: 5,
    kind: 'source',
    reason: 'Name says “stakeholder”',
    ask: false,
    document: 'stakeholder-notes',
    documentReason: 'Name says “stakeholder”',
    stakeholder: true,
    date: '2026-03-14',
    options: ['transcript', 'plan', 'guide', 'questions', 'source', 'skip'],
  })
  // Third in the list is `a.xlsx`. `ask` goes by the name alone, so it is true although the
  // content can't be read as a workbook.
  expect(items[2]?.ask).toBe(true)
})

test('too much at once, and what isn’t there, is refused', async () => {
  // Names from c0 to c200 make 201 files, one more than the 200 allowed.
  const folder = await drop(Object.fromEntries(list(201).map((name) => [`${name}.md`, ''])))
  await expect(detectDrop([folder])).rejects.toThrow('That is more than 200 files: drop fewer')
  // A missing path that was dropped by itself is an error, unlike the dead link inside a folder
  // above, which is left out.
  await expect(detectDrop([join(folder, 'x')])).rejects.toThrow(`Not found: ${folder}/x`)
  // Refused for being relative, with a message of its own instead of “Not found”.
  await expect(detectDrop(['x'])).rejects.toThrow('Expected an absolute path: x')
})
