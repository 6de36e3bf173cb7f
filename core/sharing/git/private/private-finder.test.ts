/*
 * Checks what the finder reports before and after the researcher has said that some finds name
 * nobody. Answers go the way they do between two Syncs: finds are grouped by word, turned into
 * lists, written as JSON and read back for a second finder. The other tests cover what needs no
 * answer, such as the app's own texts and dates, and the order in which places are shown.
 */
import { expect, test } from 'vitest'
import { askedWords } from './asked-words'
import { nobodyIn, withAnswers } from './nobody'
import { type PrivateTexts, privateFinder } from './private-finder'

/**
 * Germany is also among the other answers, so it is no name, and one answer about it holds
 * everywhere. An answer about the rest holds for their small letters and for single sentences.
 */
const texts: PrivateTexts = {
  privateValues: ['Rose', 'Will', 'Price', 'Grace', 'Rose Miller', 'Weiß', '王小明', 'Germany'],
  otherAnswers: new Set(['Germany']),
}

/** What is still found once the researcher has said that these lines name nobody. */
function after(said: [text: string, path?: string, line?: number | null][]) {
  const find = privateFinder(texts)
  const found = said.flatMap(([text, path = 'a.md', line = 1]) => [...find(text, path, line)])
  // As it comes back from the file.
  const kept = JSON.parse(JSON.stringify(withAnswers(nobodyIn(null), askedWords(found))))
  const next = privateFinder({ ...texts, nobody: nobodyIn(kept) })
  return (text: string, path = 'a.md', line: number | null = 1) =>
    next(text, path, line).map(({ word }) => word)
}

// Grammar excuses nothing here: `Will you use it again?` and `price: 12` are found as well, for
// the researcher to decide.
test.each([
  'Rose gave up after the second error.',
  'Will you use it again?',
  'People will like it',
  'price: 12',
  'ROSE',
  'In Germany',
  'Frau Weiss',
  '王小明: 说',
])('nobody guesses whom it names: %s', (line) =>
  expect(privateFinder(texts)(line, 'a.md', 1)).toHaveLength(1),
)

test('a name that is none in a sentence still is one in others', () => {
  const find = after([['Sales stayed. Rose from 3 to 4 in May. That was all.']])
  // The answer holds for the sentence alone: a dash before it, another file or another line
  // changes nothing.
  expect(find('- Rose from 3 to 4 in May.', 'b.md', 7)).toEqual([])
  expect(find('Rose gave up.')).toEqual(['Rose'])
  expect(find('Rose Miller gave up.')).toEqual(['Rose Miller'])
  // Answering about a name also settles its small letters, everywhere in texts.
  expect(find('The roses; a rose')).toEqual([])
})

test('a word in small letters is asked about once, but names in a script without capitals', () => {
  const find = after([['People will mark it'], ['王小明: 说']])
  expect(find('They will not', 'b.md')).toEqual([])
  expect(find('We asked Will')).toEqual(['Will'])
  // Without a line number the text is a file's name, and there the answer about small letters
  // doesn't count.
  expect(find('will', 'sessions/will', null)).toEqual(['will'])
  expect(find('问 王小明')).toEqual(['王小明'])
})

test('a file’s name is asked about once, with dashes and with blanks', () => {
  const find = privateFinder(texts)
  const [asked, again] = ['rose-2.csv', 'rose 2 csv'].map((name) => find(name, 'rose-2.csv', null))
  expect(asked).toMatchObject([{ sentence: again?.[0]?.sentence }])
})

test('a field or heading may mean somebody elsewhere, and so may a name behind its title', () => {
  const find = after([['name: Grace', 'codebook.yaml'], ['Price was too high.']])
  // In the same file the field may move to another line, but the same words under another path are
  // asked about again.
  expect(find('name: Grace', 'codebook.yaml', 9)).toEqual([])
  expect(find('name: Grace', 'sessions/s1/session.yaml')).toEqual(['Grace'])
  expect(find('Nobody bought it. Price was too high.')).toEqual([])
  expect(find('Nobody bought anything. Price was too high.')).toEqual([])
  // If the dot of `Mr.` ended a sentence, the rest would be exactly the one already answered, and
  // a real Price would slip through.
  expect(find('We met Mr. Price was too high.')).toEqual(['Price'])
})

test('other answers name nobody anywhere once they don’t somewhere', () => {
  expect(after([['In Germany']])('Made in GERMANY, for Rose', 'b.md')).toEqual(['Rose'])
})

test('what the app wrote itself is left out as long as nobody changes it', () => {
  const ownTexts = { 'skills/grace/SKILL.md': '# Grace\n\nWill you?\n' }
  const find = privateFinder({ ...texts, ownTexts })
  expect(find('Will you?\r', 'skills/grace/SKILL.md', 3)).toEqual([])
  expect(find('grace', 'skills/grace', null)).toEqual([])
  // One changed word and the line is no longer the app's: Will counts again, along with Rose.
  expect(find('Will you, Rose?', 'skills/grace/SKILL.md', 3)).toHaveLength(2)
  expect(find('Will you?', 'a.md', 3)).toHaveLength(1)
})

test('a month with its year is no respondent', () => {
  const find = privateFinder({ privateValues: ['May', 'Jan'] })
  const lines = ['3 May 2024', 'May 3rd, 2024', 'Jan 2024', 'May, 2019']
  expect(lines.flatMap((line) => find(line, 'a.md', 1))).toEqual([])
  // Without a year a month may be a person, and the five digits of `20245` make no year.
  for (const line of ['3 Jan said no', 'May 3', 'Jan 20245'])
    expect(find(line, 'a.md', 1)).toHaveLength(1)
})

test('words come with the places that tell most, each sentence once', () => {
  const find = privateFinder(texts)
  const lines = ['They will', 'Will said no.', 'x', 'Will said no.', 'In Germany', 'Will: yes']
  const found = lines.flatMap((line, n) => [...find(line, 'a.md', n + 1)])
  expect(askedWords(found)).toMatchObject([
    {
      value: 'will',
      isName: true,
      count: 4,
      places: [{ line: 2 }, { line: 6 }, { line: 1 }, { line: 4 }],
    },
    { value: 'germany', isName: false, count: 1 },
  ])
})

test('what the app begins a file with is nobody’s, also behind a value', () => {
  const fileStarts = ['# `kind` marks it.\naccent: red # quote marks\nMark it, Rose.\n']
  const find = privateFinder({ privateValues: ['Mark', 'Rose'], fileStarts })
  const words = (text: string) => find(text, 'session.yaml', 1).map(({ word }) => word)
  expect(words('# `kind` marks it.\r')).toEqual([])
  expect(words('Mark it, Rose.')).toEqual([])
  // The value differs from the app's, but the remark behind it is the same and stays excused.
  expect(words('accent: "#2b4c7e" # quote marks')).toEqual([])
  expect(words('name: Rose # quote marks')).toEqual(['Rose'])
  // With something added, the whole line is searched again, so even `marks` from the app's part is
  // found, as `mark`.
  expect(words('# `kind` marks it. Mark said so.')).toEqual(['mark', 'Mark'])
  expect(words('# Mark')).toEqual(['Mark'])
})
