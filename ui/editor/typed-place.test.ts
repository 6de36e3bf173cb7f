/*
 * Runs typing, pasting, dropping and deleting through the `typedPlace` filters on plain editor
 * states, without a view, and compares text and caret afterwards. Texts carry their selection in
 * them: `written` turns the signs into positions, applies the steps one after another and puts `|`
 * back where the caret ends. The tests that need a deletion first, or several kinds of steps, keep
 * a state of their own, because the filters go by what the step before left behind.
 */
import { EditorState, type TransactionSpec } from '@codemirror/state'
import { expect, test } from 'vitest'
import { scan } from '../../core/documents/model/scan-questions'
import { PLAN_STARTER } from '../../core/records/model/plan-starter'
import { typedPlace } from './typed-place'

const PLAN = 'studies/a/plan/plan.md'

/** The text after these steps, in which `|` is the caret, and `[` and `]` stand around what is selected. */
function written(text: string, steps: Iterable<string>, path = PLAN, userEvent = 'input.type') {
  // In `[One\n]Two` the anchor is 0 and `]` stands at 5; the head is 4, since the `[` before it is
  // taken out of the text, too.
  const anchor = text.search(/[[|]/)
  const end = text.indexOf(']')
  let state = EditorState.create({
    doc: text.replace(/[[\]|]/g, ''),
    selection: { anchor, head: end < 0 ? anchor : end - 1 },
    extensions: typedPlace(path),
  })
  // A string is iterated sign by sign, so 'Who?' makes four transactions, while `['Who?']` makes
  // one, as a paste does. Each step must start from the state that the last one returned.
  for (const step of steps) state = state.update(state.replaceSelection(step), { userEvent }).state
  const { head } = state.selection.main
  return `${state.sliceDoc(0, head)}|${state.sliceDoc(head)}`
}

/**
 * The section is all that stands between two headings, so a misplaced insert shows up as a changed
 * heading or blank line.
 */
const plan = (section: string) => `# Plan\n\n## Research questions\n\n${section}\n\n## Method\n`
/**
 * Without its line break, unlike a match that ends in `\n`: the rows below add the break
 * themselves.
 */
const EXAMPLE = /<!--.*-->/.exec(PLAN_STARTER('Study'))![0]

// `front` is what stands before the typed words and `behind` what follows the caret. Only the row
// “below all” needs the latter: the words go up into the empty item, and the break below it stays.
test.each([
  ['behind the dash', `${EXAMPLE}\n- |`, `${EXAMPLE}\n- `],
  ['before the dash', `${EXAMPLE}\n|- `, `${EXAMPLE}\n- `],
  ['on the dash', `${EXAMPLE}\n-| `, `${EXAMPLE}\n- `],
  ['behind a dash whose blank is gone', `${EXAMPLE}\n-|`, `${EXAMPLE}\n- `],
  ['above the example', `|\n${EXAMPLE}\n- `, `\n${EXAMPLE}\n- `],
  ['in the example', '<!-- One | -->\n- ', '<!-- One  -->\n- '],
  ['below all', `${EXAMPLE}\n- \n|`, `${EXAMPLE}\n- `, '\n'],
  ['over the example and its line break', `[${EXAMPLE}\n]- `, '- '],
  ['over the example', `[${EXAMPLE}]\n- `, '- '],
  ['over all', `[${EXAMPLE}\n- ]`, '- '],
  ['where the example was', '|\n- ', '\n- '],
  ['where both were', '|', '- '],
])('a new plan’s first question is one, written %s', (_where, section, front, behind = '') => {
  expect(written(plan(section), 'Who?')).toBe(plan(`${front}Who?|${behind}`))
  // Whoever types a mark of their own must not get two. The expectation strips the first word with
  // its blank, so '1. Who?' is read as 'Who?', while '*Who*?' has no blank and stays whole, as
  // emphasis.
  for (const text of ['- Who?', '* Who?', '1. Who?', '• Who?', '*Who*?'])
    expect(scan(written(plan(section), text).replace('|', ''))).toMatchObject([
      { text: text.replace(/^\S+ /, '') },
    ])
})

// The item's own mark replaces bullets that come with the text, and a last line break is dropped.
// Headings, indented lines and the words after a heading get no mark. The last two rows start
// outside an empty item, so their lines are pasted as they are.
test.each([
  ['- |', 'Who?\nWhy?', '- Who?\n- Why?|'],
  ['- Who?\n- |', '•\tWhy?\n\n•\tWhen?\n', '- Who?\n- Why?\n\n- When?|'],
  ['1. |', '1. Who?\n2. Why?', '1. Who?\n2. Why?|'],
  [
    '- |',
    'Who?\n  - their role\nWhy?\n## More\nWords',
    '- Who?\n  - their role\n- Why?\n## More\nWords|',
  ],
  ['- Who?\n\n|', 'Why?\nWhen?', '- Who?\n\nWhy?\nWhen?|'],
  ['- Who|', 'is it?\nWhy?', '- Whois it?\nWhy?|'],
])('pasted in “%s”, each line of %j is a question', (section, text, expected) => {
  expect(written(plan(section), [text], PLAN, 'input.paste')).toBe(plan(expected))
})

// The mark `- ` is two signs long. A drop at 0 or 2 therefore goes in front of the line, and one
// at 6, the end of `- Who?`, puts its break first: `\n- Why?`.
test.each([
  ['before the words', '- |Who?\n- When?', '- Why?\n- Who?\n- When?'],
  ['behind the words', '- Who?|\n- When?', '- Who?\n- Why?\n- When?'],
  ['before the mark', '|- Who?\n- When?', '- Why?\n- Who?\n- When?'],
])('a line that is pasted or dropped %s of another stays one', (_where, text, expected) => {
  for (const event of ['input.paste', 'move.drop'])
    expect(written(text, ['- Why?\n'], 'a.md', event).replace('|', '')).toBe(expected)
})

// The event is exactly 'input', which the filter treats as an empty text typed over the line: the
// words go, while mark and break stay.
test('Enter over a line that is selected with its break begins that line anew', () => {
  const text = written('Words\n[- Who?\n]- When?', ['\n'], 'a.md', 'input')
  expect(text).toBe('Words\n- |\n- When?')
})

test.each([
  ['[- Who?\n]- When?', 'Why?', '- Why?|\n- When?'],
  ['- Who?\n[- When?\n]', 'Why?', '- Who?\n- Why?|\n'],
  ['[- Who?\n]- When?', '* Why?', '* Why?|\n- When?'],
  ['- Who?\n[- When?\n- Where?]\n- How?', 'Why?', '- Who?\n- Why?|\n- How?'],
  ['[Who?\n]When?', 'Why? ', 'Why? |When?'],
])('after “%s” was deleted, what is typed is an item of its own', (section, typed, expected) => {
  // The same texts as in `written`, but the selection is deleted in a transaction of its own
  // before anything is typed.
  const before = plan(section)
  const [from, to] = [before.indexOf('['), before.indexOf(']') - 1]
  let state = EditorState.create({
    doc: before.replace(/[[\]]/g, ''),
    selection: { anchor: from, head: to },
    extensions: typedPlace('a.md'),
  })
  // Reads `state` anew at each call, so the text goes where the previous step left the caret.
  const write = (text: string, userEvent: string) => {
    state = state.update(state.replaceSelection(text), { userEvent }).state
  }
  write('', 'delete.selection')
  // The first sign brings back the mark and the line end that were deleted, unless it is a mark
  // itself, as the `*` of the third row. The signs after it must not add them again.
  for (const sign of typed) write(sign, 'input.type')
  const { head } = state.selection.main
  expect(`${state.sliceDoc(0, head)}|${state.sliceDoc(head)}`).toBe(plan(expected))
})

test('words whose dash was taken away are an introduction to the questions', () => {
  const { doc, selection } = {
    doc: plan('- '),
    selection: { anchor: plan('- ').indexOf('- ') + 2 },
  }
  // Needs the path of a plan: the dash before 'Why?' is expected only where lines are named.
  let state = EditorState.create({ doc, selection, extensions: typedPlace(PLAN) })
  const run = (step: TransactionSpec) => {
    state = state.update(step).state
  }
  const { from, to } = state.doc.lineAt(selection.anchor)
  // Deleting the mark of an empty item makes its line plain, so 'I' gets no dash. The line then
  // has words, which ends that state, and the empty line after Enter is an item again.
  run({ changes: { from, to }, userEvent: 'delete.backward' })
  for (const typed of ['I', 't is about:', '\n', 'Why?'])
    run({ ...state.replaceSelection(typed), userEvent: typed === '\n' ? 'input' : 'input.type' })
  expect(state.doc.toString()).toBe(plan('It is about:\n- Why?'))
})

// A mark survives in prose alone: in `a.R`, `# Say` is replaced as a whole. Typing `# Why?`
// replaces the dash, and two lines replace a heading's mark. A selection that starts inside a line
// or covers the whole document is simply replaced.
test.each([
  ['a.txt', '[One\n]Two', 'Three', 'Three|\nTwo'],
  ['a.R', 'x\n[# Say\n]y', 'z', 'x\nz|\ny'],
  ['a.md', 'Words\n\n[## Who?\n]\nMore', 'Why?', 'Words\n\n## Why?|\n\nMore'],
  ['a.md', 'Words\n[- Who?\n]- When?', 'Why?', 'Words\n- Why?|\n- When?'],
  ['a.md', 'Words\n[- Who?\n]- When?', '# Why?', 'Words\n# Why?|\n- When?'],
  ['a.md', 'Words\n[## Who?\n]More', 'One\nTwo', 'Words\nOne\nTwo|\nMore'],
  ['a.md', 'W[ords\n]More', 'x', 'Wx|More'],
  ['a.md', '[Words\nMore\n]', 'x', 'x|'],
])(
  'in %s, what is typed over the lines in %j stands in one of its own',
  (path, text, typed, expected) => {
    // Text of several lines goes in as one step, since its `\n` would otherwise be a step of its
    // own.
    expect(written(text, typed.includes('\n') ? [typed] : typed, path)).toBe(expected)
    expect(written(text, [typed], path, 'input.paste')).toBe(expected)
  },
)
