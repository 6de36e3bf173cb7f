/*
 * Checks joins of two edits that started from the same state, from whole files and prose down to
 * lists, records and single names. The state both started from goes in first, then ours, then
 * theirs, and swapping the last two changes what is expected, because order and clashes are not
 * symmetric. Edits that can stand together end up in one value; where they can't, our version
 * stays in the value and the pair is reported as a clash. Lists are the exception, since their
 * join gives back nothing but the list. The tables hold plain inputs and results, while the single
 * tests below them also look at what a clash contains.
 */
import { expect, test } from 'vitest'
import { asChoice, asIds, asProse, asTexts, joinFields, type Ways } from './join-fields'
import { joinLists } from './join-lists'
import { joinProse } from './join-prose'
import { joinText } from './join-text'

/**
 * Two ended sentences in one line, which `sentencesOf` cuts into "People call support." and "It
 * takes long." with a blank as the gap. Rows that append to it therefore add a third sentence and
 * leave the second as it was.
 */
const SAID = 'People call support. It takes long.'

// Each row has a name, a file name, the old text, ours, theirs and the joined text, with null
// where a clash is expected. In the CSV rows a line is the smallest unit: "a b" and "c d" are
// different cells, yet changing one on each side clashes, while prose joins different words of one
// line. Of two rows added in the same place, theirs comes first, so "3,z" stands above "2,y". The
// Markdown row expects the paragraph break that is carried over to keep its "\r\n".
test.each([
  [
    'a row each',
    'data.csv',
    'id,a\n1,x\n',
    'id,a\n1,x\n2,y\n',
    'id,a\n1,x\n3,z\n',
    'id,a\n1,x\n3,z\n2,y\n',
  ],
  ['one cell each in a row', 'data.csv', '1,a b,c d\n', '1,A b,c d\n', '1,a b,c D\n', null],
  [
    'Windows line ends',
    'a.md',
    'One.\r\n',
    'One.\r\n\r\nMine.\r\n',
    'One. Two.\r\n',
    'One. Two.\r\n\r\nMine.\r\n',
  ],
])('files: %s', (_what, file, old, ours, theirs, joined) => {
  const { value, clashes } = joinText(file, old, ours, theirs)
  // A null row still checks the value: our text has to come back whole, with nothing of theirs
  // mixed in. `??` falls back on null alone, so a row may also expect an empty text.
  expect(value).toBe(joined ?? ours)
  // A clash row has to be built so that it yields exactly one clash; two separate conflicts in one
  // row would fail here.
  expect(clashes).toHaveLength(joined === null ? 1 : 0)
})

// Finished additions in one place stand ours first, but an unfinished one goes last so that its
// writer can go on: "Ana gave" ends up behind "Ben waited.". Whether two new texts are versions of
// one is a close call in `areVersions`. "They wait for an hour or so." and "or two." share 6 of 7
// words, and 10 * 6 is more than 3 * 14, so that row expects a clash. The two counter paragraphs
// share 5 words of 9 and 8, and 50 is not more than 51, so both stay. Changing those factors can
// tip these rows.
test.each([
  // what both started from, ours, theirs, joined
  [
    'a sentence each',
    SAID,
    `${SAID} Ana gave up.`,
    `${SAID} Ben waited.`,
    `${SAID} Ana gave up. Ben waited.`,
  ],
  [
    'a sentence each, one unfinished',
    SAID,
    `${SAID} Ana gave`,
    `${SAID} Ben waited.`,
    `${SAID} Ben waited. Ana gave`,
  ],
  [
    'a paragraph each',
    SAID,
    `${SAID}\n\nMine.`,
    `${SAID}\n\nTheirs, longer.`,
    `${SAID}\n\nMine.\n\nTheirs, longer.`,
  ],
  [
    'a sentence each in one empty line',
    'One\n\nEnd',
    'One\nMine goes on\nEnd',
    'One\nTheirs is longer\nEnd',
    'One\nMine goes on\n\nTheirs is longer\nEnd',
  ],
  [
    'words in a line, and lines around it',
    'One\nEnd',
    'One more\nEnd',
    'Top\nOne\nNext\nEnd',
    'Top\nOne more\nNext\nEnd',
  ],
  [
    'a line each at the end',
    '- One',
    '- One\n- Mine',
    '- One\n- Theirs, longer',
    '- One\n- Mine\n- Theirs, longer',
  ],
  [
    'a paragraph below one that grows',
    'One.\n\nEnd.\n',
    'One.\n\nMine.\n\nEnd.\n',
    'One. Two.\n\nEnd.\n',
    'One. Two.\n\nMine.\n\nEnd.\n',
  ],
  [
    'a last paragraph below one that grows',
    'One.\n',
    'One.\n\nMine.\n',
    'One. Two.\n',
    'One. Two.\n\nMine.\n',
  ],
  [
    'other words of one line',
    SAID,
    'Most people call support. It takes long.',
    'People call support. It takes an hour.',
    'Most people call support. It takes an hour.',
  ],
  ['a blank typed last, and the last line break', 'One.', 'One. ', 'One.\n', 'One. \n'],
  [
    'a blank typed last, and the comment that names its line',
    '- Why',
    '- Why ',
    '- Why <!-- rq-why -->',
    '- Why  <!-- rq-why -->',
  ],
  [
    'a blank typed last in a line with a name, and a line below',
    '- Why <!-- rq-why -->',
    '- Why  <!-- rq-why -->',
    '- Why <!-- rq-why -->\n- How',
    '- Why  <!-- rq-why -->\n- How',
  ],
  ['neighbouring lines', 'one\ntwo', 'One\ntwo', 'one\nTwo', 'One\nTwo'],
  ['a line that one moved', 'one\ntwo', 'x\ntwo\none', 'y\none\ntwo', 'y\nx\ntwo\none'],
  ['a paragraph that each took out', 'one\n\ntwo\n\nend', 'two\n\nend', 'one\n\nend', 'end'],
  [
    'a paragraph that each took out between two',
    'one\n\ntwo\n\nthree\n\nend',
    'one\n\nthree\n\nend',
    'one\n\ntwo\n\nend',
    'one\n\nend',
  ],
  [
    'a line taken out, and others in its place',
    'one\ntwo',
    'two',
    'Some other words\ntwo',
    'Some other words\ntwo',
  ],
  [
    'a line, and paragraphs that have its words too',
    'one',
    'one\nthey would call a friend',
    'one\nthey said so\nsome would wait\nothers call it a day\na friend of hers',
    'one\nthey would call a friend\n\nthey said so\nsome would wait\nothers call it a day\na friend of hers',
  ],
  ['the same on both sides', SAID, `New. ${SAID}`, `New. ${SAID} End.`, `New. ${SAID} End.`],
  [
    'one deletes a sentence, one adds',
    SAID,
    'People call support.',
    `${SAID} Ana gave up.`,
    'People call support. Ana gave up.',
  ],
  [
    'an ID behind a question that is being written',
    '- Who calls',
    '- Who calls, and when?',
    '- Who calls <!-- rq-who -->',
    '- Who calls, and when? <!-- rq-who -->',
  ],
  [
    'words at the end of a line, and its ID',
    '- Who',
    '- Who calls?',
    '- Who <!-- rq-who -->',
    '- Who calls? <!-- rq-who -->',
  ],
  [
    'words behind a question that has its ID now',
    '- Who calls? <!-- rq-who -->\n',
    '- Who calls? And when? <!-- rq-who -->\n',
    '- Who calls? Why? <!-- rq-who -->\n',
    '- Who calls? And when? Why? <!-- rq-who -->\n',
  ],
  [
    'a question each, which begin alike',
    '- Who?\n',
    '- Who?\n- Why do people leave early? <!-- rq-a -->\n',
    '- Who?\n- Why do people leave late? <!-- rq-b -->\n',
    '- Who?\n- Why do people leave early? <!-- rq-a -->\n- Why do people leave late? <!-- rq-b -->\n',
  ],
  [
    'a question taken out, another put above it',
    '- Who calls? <!-- rq-who -->\n- When? <!-- rq-when -->\n',
    '- When? <!-- rq-when -->\n',
    '- Where? <!-- rq-where -->\n- Who calls? <!-- rq-who -->\n- When? <!-- rq-when -->\n',
    '- Where? <!-- rq-where -->\n- When? <!-- rq-when -->\n',
  ],
  [
    'a new ID each behind one question',
    '- Who calls?\n',
    '- Who calls? <!-- rq-b -->\n',
    '- Who calls? <!-- rq-a -->\n',
    '- Who calls? <!-- rq-a -->\n',
  ],
  [
    'the same line below a heading each',
    '## One\n\n## Two\n',
    '## One\n\nType: single\n\n- Yes\n- No\n\n## Two\n',
    '## One\n\n## Two\n\nType: single\n\n- Yes\n- No\n',
    '## One\n\nType: single\n\n- Yes\n- No\n\n## Two\n\nType: single\n\n- Yes\n- No\n',
  ],
  [
    'lines that one took out around a change of both',
    'One\nTwo words here\nThree',
    'Two words',
    'One\nTwo words\nThree',
    'Two words',
  ],
  [
    'words behind a blank that the other took out',
    'We ask \nEnd',
    'We ask people \nEnd',
    'We ask\n\nTheirs.\nEnd',
    'We ask people \n\nTheirs.\nEnd',
  ],
  [
    'a sentence on either side of one that goes on',
    'She left',
    'She left the queue',
    'It took an hour. She left. So did others.',
    'It took an hour. She left the queue. So did others.',
  ],
  [
    'a word within a sentence that the other goes on with',
    'Paying is easy',
    'Paying is not easy',
    'Paying is easy for admins',
    'Paying is not easy for admins',
  ],
  [
    'a sentence that one still writes while the other ends it and adds one',
    'We ask',
    'We ask people',
    'We ask. They said no.',
    'We ask people. They said no.',
  ],
  [
    'a sentence each, below a paragraph that one put above',
    SAID,
    `${SAID} Ana gave up.`,
    `First of all.\n\n${SAID} Ben waited.`,
    `First of all.\n\n${SAID} Ana gave up. Ben waited.`,
  ],
  [
    'a sentence and a paragraph each',
    SAID,
    `${SAID} Ana gave up.\n\nMine.`,
    `${SAID} Ben waited.\n\nTheirs, longer.`,
    `${SAID} Ana gave up. Ben waited.\n\nMine.\n\nTheirs, longer.`,
  ],
  [
    'a paragraph that one cuts in two and the other goes on with',
    SAID,
    'People call support.\n\nIt takes long.',
    `${SAID} Ben waited.`,
    'People call support.\n\nIt takes long. Ben waited.',
  ],
  [
    'two texts with one heading in common',
    '',
    '## Prices\n\n## Trust\n\n- Mine.',
    '## Prices\n\n- Theirs.',
    '## Prices\n\n- Theirs.\n\n## Trust\n\n- Mine.',
  ],
  [
    'a line made a heading, and a sentence before it',
    'One.\n\nPrices',
    'One.\n\n## Prices',
    'One. Two.\n\nPrices',
    'One. Two.\n\n## Prices',
  ],
  [
    'an unfinished sentence each',
    'We sit here.',
    'We sit here. Mostly mountain',
    'We sit here. Present ocean',
    'We sit here. Mostly mountain\n\nPresent ocean',
  ],
  [
    'an unfinished sentence each in an item',
    '- Rain.\n- Sun.',
    '- Rain. Mostly mountain\n- Sun.',
    '- Rain. Present ocean\n- Sun.',
    '- Rain. Mostly mountain\n- Present ocean\n- Sun.',
  ],
  [
    'a paragraph each, with many words in common',
    '# Text\n',
    '# Text\n\nIt takes too long to pay at the counter.\n',
    '# Text\n\nIt is too hard to find the counter.\n',
    '# Text\n\nIt takes too long to pay at the counter.\n\nIt is too hard to find the counter.\n',
  ],
  [
    'a word before one that is another now',
    'People pay.',
    'Most people pay. It works.',
    'Nobody pays.',
    null,
  ],
  [
    'other words of one sentence',
    'Paying is easy today.',
    'Paying is not easy today.',
    'Paying is hard today.',
    null,
  ],
  [
    'the same words',
    SAID,
    'People call support. It takes hours.',
    'People call support. It takes days.',
    null,
  ],
  [
    'a sentence written anew, a word in it changed',
    'Most people find it hard to do.',
    'Nobody finds it easy to begin with.',
    'Most people still find it hard to do.',
    null,
  ],
  [
    'deleted, and changed',
    SAID,
    'People call support.',
    'People call support. It takes very long.',
    null,
  ],
  [
    'words in place of a sentence, not ended yet, and what follows it',
    'Rain falls.',
    'Nobody calls',
    'Rain falls. It is wet.',
    'Nobody calls\n\nIt is wet.',
  ],
  ['a sentence that both go on with', '- Rain', '- Rain on mountains', '- Rain at sea', null],
  [
    'other words of a line, below one that both changed alike',
    'One two.\nFour five six.',
    'One three.\nFour five or more.',
    'One three.\nFour five at most.',
    null,
  ],
  [
    'two versions of one addition',
    SAID,
    `${SAID}\nThey wait for an hour or so.`,
    `${SAID}\nThey wait for an hour or two.`,
    null,
  ],
])('prose: %s', (_what, old, ours, theirs, joined) => {
  const { value, clashes } = joinProse(old, ours, theirs)
  expect(value).toBe(joined ?? ours)
  // The table counts clashes without looking at their texts; the next two tests check how much of
  // each side a clash takes in.
  expect(clashes).toHaveLength(joined === null ? 1 : 0)
})

// Three things meet in one line. The first sentence differs on both sides and clashes, "Two." is
// shared and keeps the clash from spreading, and both sides add something behind it. "And " has no
// end mark, so the finished "Three." goes before it and the blank stays at the very end, where the
// typing goes on.
test('only the sentence that both changed is asked about, and a blank typed last stays', () => {
  // The order is old, ours, theirs. The cast to a tuple is needed because TypeScript won't spread
  // an array of unknown length into fixed parameters.
  const sides = ['It is easy. Two.', 'It is hard. Two. And ', 'It is not easy. Two. Three.']
  expect(joinProse(...(sides as [string, string, string]))).toEqual({
    value: 'It is hard. Two. Three. And ',
    clashes: [{ ours: 'It is hard.', theirs: 'It is not easy.' }],
  })
})

// Both old sentences are replaced on both sides, with no shared part between them. Paired one by
// one they would give two clashes, each with half an answer; the expected single clash holds both
// sentences of a side with the blank between them.
test('neighbouring sentences that both wrote anew are one question', () => {
  const theirs = 'Nobody answers there. An hour passes.'
  const ours = 'They ask a friend. Some give up.'
  // "End." is the same in all three texts, so it stays in the value but belongs to neither side of
  // the clash.
  expect(joinProse(`${SAID} End.`, `${ours} End.`, `${theirs} End.`)).toEqual({
    value: `${ours} End.`,
    clashes: [{ ours, theirs }],
  })
})

// Each letter is one item. In the first row both append to "ab", and their "t" comes before our
// "m". In the second our removal of "b" and their new "t" both take effect. In the third they
// moved "c" to the front, and our "m", written behind "c", follows it there: "cmab".
test.each([
  ['ab', 'abm', 'abt', 'abtm'],
  ['abc', 'ac', 'abct', 'act'],
  ['abc', 'abcm', 'cab', 'cmab'],
])('lists: from %s, %s and %s become %s', (old, ours, theirs, joined) => {
  const lists = [old, ours, theirs].map((text) => [...text]) as [string[], string[], string[]]
  // The last argument gives the key by which items are recognised across the three lists; a letter
  // is its own key.
  expect(joinLists(...lists, (item) => item).join('')).toBe(joined)
})

test('what one side took away stays when the other changed it', () => {
  // Each call builds a new array and a new object with the same ID. Items thus match by key, while
  // their content may differ.
  const items = (role: string) => [{ id: 'a', role }]
  expect(joinLists(items('for'), [], items('against'), ({ id }) => id)).toEqual(items('against'))
  // Their item equals the old one in content but is another object. A comparison by reference
  // would take it for changed and keep it, so this line requires one by content.
  expect(joinLists(items('for'), [], items('for'), ({ id }) => id)).toEqual([])
})

// The result is meant for writing, so `status` has to be missing from it: we left it at "draft"
// while it became "done" meanwhile, and writing ours would undo that.
test('only what an editor changed is written, joined with what came meanwhile', () => {
  interface Fields {
    title: string
    text: string
    tags: string[]
    status: string
  }
  // Each field names the way it is joined, so one record can mix prose, lists of IDs and plain
  // choices.
  const ways: Ways<Fields> = { title: asProse, text: asProse, tags: asIds, status: asChoice }
  const from = { title: 'Old', text: SAID, tags: ['a'], status: 'draft' }
  const now = { title: 'Theirs', text: `${SAID} More.`, tags: ['a', 'b'], status: 'done' }
  // Spreading `from` first leaves `status` as it was, which makes it the one field without an edit
  // of ours. In `tags` we replace "a" with "c" while they add "b", so "a" goes and both new ones
  // stay.
  const mine = { ...from, title: 'Mine', text: `First: ${SAID}`, tags: ['c'] }
  // A clash carries the name of its field here, and `title` is still among the fields with our
  // text. `text` joins without one, as "First: " and " More." sit at opposite ends.
  expect(joinFields(ways, from, mine, now)).toEqual({
    fields: { title: 'Mine', text: `First: ${SAID} More.`, tags: ['c', 'b'] },
    clashes: [{ field: 'title', ours: 'Mine', theirs: 'Theirs' }],
  })
})

// Each name shows another case. `role` is changed by them alone, so "Owner" wins. `market` is
// missing from ours and untouched in theirs, so it goes. `segment` is new on both sides with
// different texts, so ours stays and the two are reported.
test('names are joined one by one; a name that both gave something else is asked about', () => {
  const from = { role: 'Admin', market: 'EU' }
  const mine = { role: 'Admin', segment: 'SMB' }
  const theirs = { role: 'Owner', market: 'EU', segment: 'Bank' }
  expect(asTexts(from, mine, theirs)).toEqual({
    value: { role: 'Owner', segment: 'SMB' },
    clashes: [{ ours: 'SMB', theirs: 'Bank' }],
  })
})
