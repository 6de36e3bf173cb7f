import { expect, test } from 'vitest'
import { withoutDeleted } from './deleted-here'
import { mergeHeld } from './merge-held'
import type { HeldText } from './pasts'

/** `a1 b` are two Notes, the first one written anew once. */
const notes = (words: string) =>
  `notes:${words
    .split(' ')
    .filter(Boolean)
    .map((word) => `\n  - id: note-${word[0]}\n    text: She said ${word} at length`)
    .join('')}\n`

/** `here a b`, `drive a`: what the file held on this machine, and who made it. */
const heldBy = (texts: string): HeldText[] =>
  texts.split(', ').map((each) => {
    const [by, ...words] = each.split(' ')
    return { by: by as HeldText['by'], text: notes(words.join(' ')) }
  })

test.each([
  // what is known here, the file, the copy, merged
  ['Notes of a new Session, one Mac offline', 'here a, here a b, drive c', 'c', 'a b', 'a b c'],
  ['deleted here while a teammate takes one', 'here a b, here a, drive a b c', 'a b c', 'a', 'a c'],
  [
    'deleted by a teammate who has a later one',
    'here a, here a b, here a b c',
    'a b c',
    'b',
    'b c',
  ],
  ['not known to a teammate', 'drive a, here a b, here a b c', 'a b c', 'a d', 'a d b c'],
  ['written anew by a teammate', 'drive a, here a b, drive a1', 'a1', 'a b', 'a1 b'],
  ['an earlier version in the copy', 'drive a, here a1, here a1 b', 'a1 b', 'a c', 'a1 b c'],
  ['somebody went back', 'drive a, here a1, here a, drive a1 b', 'a1 b', 'a', 'a b'],
  ['an agent wrote before the app came', 'unknown a b, drive a c', 'a c', 'a b', 'a c b'],
  [
    'taken back and put in again',
    'drive a b, here a b c, drive a, here a c, drive a b d',
    'a b d',
    'a c',
    'a c b d',
  ],
  [
    'deleted here where a later version was missing',
    'drive a c, here a1 c, drive a c d, here c d',
    'c d',
    'a1 c e',
    'a1 c d e',
  ],
  ['an old copy of what was deleted since', 'drive a b, here a, here a c', 'a c', 'a b d', 'a c d'],
])('%s', (_what, held, ours, theirs, merged) => {
  const result = mergeHeld('notes.yaml', heldBy(held), notes(ours), notes(theirs))
  expect(result).toMatchObject({ conflicts: [], text: notes(merged) })
})

test('both changed one Note: that is asked, by whoever knows that it was so', () => {
  const merge = (held: string) => mergeHeld('notes.yaml', heldBy(held), notes('a1'), notes('a2'))
  expect(merge('drive a, here a2, drive a1')).toMatchObject({ open: 1, isUnsure: false })
  expect(merge('drive a1')).toMatchObject({ open: 1, isUnsure: true })
})

test.each([
  ['a list', '    files: [outputs/sums.json]', '    files:\n      - outputs/sums.json'],
  [
    'a record',
    '    row: { text: Nobody waited for it }',
    '    row:\n      text: Nobody waited for it',
  ],
  [
    'a long text',
    '    caption: Everybody who stood in line for a ticket and left before they had one',
    '    caption: >-\n      Everybody who stood in line for a ticket\n      and left before they had one',
  ],
])('two apps that write %s in their own way know nothing of each other', (_what, byHand, byApp) => {
  const output = (text: string, rest = byApp) =>
    `outputs:\n  - id: qr-1\n    description: ${text}\n${rest}\n`
  const held: HeldText[] = [
    { by: 'drive', text: output('How many left', byHand) },
    { by: 'here', text: output('How many left, by day') },
    { by: 'drive', text: output('How many left early') },
  ]
  expect(mergeHeld('analysis.yaml', held, held[2]!.text, held[1]!.text)).toMatchObject({ open: 1 })
})

test.each([
  ['was merged back in', 'here a b, here a', 'a b c', 'a c'],
  [
    'came with a merge of what is known',
    'drive a b, here a b1, here b1, drive a b d',
    'a b1 d',
    'b1 d',
  ],
  ['somebody here put back', 'here a b, here a, here a b', 'a b c', null],
  ['is put back as it was', 'here a b, here a', 'a b', null],
  ['was changed meanwhile', 'here a b, here a', 'a b1 c', null],
])('what was deleted here and %s', (_what, held, came, left) => {
  const text = withoutDeleted('notes.yaml', heldBy(held), notes(came))
  expect(text).toBe(left && notes(left))
})

const [VISITS, HOUR, FILMED, FREE] = [
  'We visit eight people.',
  'Each visit takes an hour.',
  'Somebody films them.',
  'Nobody has to pay for a ticket.',
] as const
/** As `heldBy`, in paragraphs. */
const prose = (...lines: string[]) => `# Plan\n\n${lines.join('\n\n')}\n`

const known = (by: HeldText['by'], ...lines: string[]): HeldText => ({ by, text: prose(...lines) })

test.each<[string, HeldText[], copy: string[], merged: string[]]>([
  [
    'took back and put in again',
    [
      known('drive', VISITS, HOUR),
      known('here', VISITS, HOUR, FREE),
      known('drive', VISITS),
      known('here', VISITS, FREE),
      known('drive', VISITS, HOUR, FILMED),
    ],
    [VISITS, FREE],
    [VISITS, HOUR, FILMED, FREE],
  ],
  [
    'went on with behind what was written here',
    [
      known('drive', VISITS),
      known('here', VISITS, HOUR),
      known('here', `${VISITS} ${FREE}`, HOUR),
      known('drive', VISITS, `${HOUR} ${FILMED}`),
    ],
    [`${VISITS} ${FREE}`, HOUR],
    [`${VISITS} ${FREE}`, `${HOUR} ${FILMED}`],
  ],
  [
    'and somebody here both went on with',
    [
      known('drive', VISITS),
      known('drive', VISITS, HOUR),
      known('here', VISITS, `${HOUR} ${FREE}`),
    ],
    [VISITS, `${HOUR} ${FILMED}`],
    [VISITS, `${HOUR} ${FREE} ${FILMED}`],
  ],
])('what a teammate %s is there once', (_what, held, copy, merged) => {
  const result = mergeHeld('plan.md', held, held.at(-1)!.text, prose(...copy))
  expect(result).toMatchObject({ conflicts: [], text: prose(...merged) })
})

const LINES = {
  a: 'I ask for the price.',
  b: 'He asks for it.',
  c: 'Both of us wait.',
  d: 'Who goes there?',
}
const plan = (order: string) =>
  `# Plan\n\n${[...order].map((each) => LINES[each as 'a']).join('\n\n')}\n`

test('a paragraph that a teammate deleted is gone, though it came together here with others', () => {
  const texts = ['here ab', 'here abc', 'drive dab', 'here dabc', 'here dbc', 'drive dc']
  const held = texts.map((each): HeldText => {
    const [by, order] = each.split(' ') as [HeldText['by'], string]
    return { by, text: plan(order) }
  })
  const result = mergeHeld('plan.md', held, plan('dc'), plan('dbc'))
  expect(result).toMatchObject({ conflicts: [], text: plan('dc') })
})

const MINUTE_MS = 60_000

test.each([
  ['is merged back in with something new', 'abd', 1, 'bd'],
  ['is all that somebody wrote again', 'cab', 1, null],
  ['was deleted yesterday', 'abd', 24 * 60, null],
])('a paragraph that was deleted here and %s', (_what, came, minutes, left) => {
  const held: HeldText[] = ['abc', 'bc', 'b'].map((order) => ({ by: 'here', text: plan(order) }))
  const text = withoutDeleted('plan.md', held, plan(came), minutes * MINUTE_MS)
  expect(text).toBe(left && plan(left))
})

test('a research question that every app gives the same id tells nothing of who had what', () => {
  const asked = (id: string, ...more: string[]) =>
    prose(`- Why do people leave early?${id}`, ...more)
  const id = ' <!-- rq-people-leave-early -->'
  const held: HeldText[] = [
    { by: 'drive', text: asked('') },
    { by: 'here', text: asked('', HOUR) },
    { by: 'here', text: asked(id, HOUR) },
    { by: 'drive', text: asked(id, FILMED) },
  ]
  const merged = mergeHeld('plan.md', held, held[3]!.text, held[2]!.text)
  expect(merged.text).toContain(HOUR)
  expect(merged.text).toContain(FILMED)
})

test('a line that somebody went on with and a teammate broke there stays', () => {
  const held: HeldText[] = [
    known('drive', VISITS),
    known('here', VISITS, HOUR),
    known('here', VISITS, `${HOUR} ${FREE}`),
    known('here', VISITS, `${HOUR} ${FREE} We asked.`),
    known('here', `${VISITS} Mostly at home.`, `${HOUR} ${FREE} We asked.`),
    known('drive', VISITS, HOUR, `${FILMED} ${FREE} We asked.`),
  ].map((each, at) => ({ ...each, at }))
  const merged = mergeHeld('plan.md', held, held[5]!.text, held[4]!.text)
  for (const words of [HOUR, FREE, FILMED]) expect(merged.text).toContain(words)
})

test('a title that both went on with is asked about, not written twice', () => {
  const title = '# Queues cost us people. Some of them give up'
  const finding = (words: string) => `${title}${words}\n\n${HOUR}\n`
  const held: HeldText[] = [
    { by: 'drive', text: `# Queues cost us people.\n\n${HOUR}\n` },
    { by: 'here', text: finding('') },
    { by: 'here', text: finding(' without saying a word to anybody who works there.') },
    { by: 'drive', text: finding(' and go home by bus or on foot before noon.') },
  ]
  const merged = mergeHeld('f-0000000001.md', held, held[3]!.text, held[2]!.text)
  expect(merged).toMatchObject({ open: 1, text: held[3]!.text })
})
