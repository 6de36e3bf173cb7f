/*
 * Checks that the comment naming a line's research question stays with the right line through
 * typing, splitting, moving, copying, cutting, pasting, undo and redo, also while others write the
 * file. No view is drawn: edit() holds an editor state, and whatever is run on it replaces that
 * state. Files go in with write() and come out with file(), so the tests compare whole files,
 * comments included. The last two tests try random steps from numbered seeds, and a failure names
 * its seed so that it can be run again.
 */
import {
  copyLineDown,
  copyLineUp,
  deleteCharBackward,
  deleteCharForward,
  history,
  moveLineDown,
  moveLineUp,
  redo,
  undo,
  undoDepth,
} from '@codemirror/commands'
import { deleteMarkupBackward, insertNewlineContinueMarkup } from '@codemirror/lang-markdown'
import { EditorState, type StateCommand, Transaction } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { textChanges } from '../../core/base/text-changes'
import { Random } from '../../scripts/endurance/random'
import { shortTexts } from '../../test/short-texts'
import { aroundTyped } from './follow'
import { languageFor } from './languages'
import { editorText, endsOf, fileText, lineIds, lineIdsMoved } from './line-ids'

const [ONE, TWO] = ['<!-- rq-one -->', '<!-- rq-two -->']

// The editor reads a text for some milliseconds at a time. It comes to the end where no time passes.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/**
 * What is known of words and their IDs is kept by Study and outlives an editor. With a number of
 * its own, no test finds the words of the one before.
 */
let studies = 0
beforeEach(() => void studies++)

/** An editor of a Study's file with this text; `[` to `]` is selected, `|` is the caret. */
function edit(marked: string, file = 'plan.md', newGroupDelay = -1) {
  // The clock stands still in these tests, so with a delay above zero neighbouring steps could
  // join into one undo step; -1 keeps them apart. With the line separator set, a “\r” stays in the
  // text as a sign and isn't read as a line break.
  let state = EditorState.create({
    extensions: [
      EditorState.lineSeparator.of('\n'),
      history({ newGroupDelay }),
      lineIds(`studies/${studies}/plan/${file}`),
      languageFor(file),
    ],
  })
  const dispatch = (step: Transaction) => {
    state = step.state
  }
  // The state is looked up at each call, since every step replaces it; one that a test held on to
  // would be out of date after the next step.
  const editor = {
    get state() {
      return state
    },
    file: () => fileText(state),
    movedTo: (path: string) => dispatch(state.update({ effects: lineIdsMoved(path) })),
    /** Others write the file. */
    write(text: string) {
      const theirs = editorText(state, text)
      const changed = textChanges(state.doc.toString(), theirs.text)
      // Where a change begins and ends is counted in the old text, and what it puts in is cut from
      // the new one. The state must still be the one before the write, as its history is undone in
      // there to find the better place.
      const changes = aroundTyped(state, changed, theirs.text).map(({ from, to, start, end }) => ({
        from,
        to,
        insert: theirs.text.slice(start, end),
      }))
      // Undo is to take back only what was done in this editor. The file's first text comes this
      // way too, so undoing can't empty the editor.
      const annotations = Transaction.addToHistory.of(false)
      dispatch(state.update({ changes, effects: endsOf(theirs), annotations }))
    },
    select: (anchor: number, head = anchor) =>
      dispatch(state.update({ selection: { anchor, head } })),
    run: (command: unknown) => (command as StateCommand)({ state, dispatch }),
    type: (words: string, userEvent = 'input.type') =>
      dispatch(state.update(state.replaceSelection(words), { userEvent })),
  }
  // The places are found in the text that still has the signs, so “]” stands one too far right,
  // behind “[”. In “- [Why?]” they are at 2 and 7, which selects 2 to 6. With a lone “|” the end
  // comes out as -2, and the larger of both makes it a caret.
  editor.write(marked.replace(/[[\]|]/g, ''))
  const text = editorText(state, marked).text
  const [from, to] = [text.search(/[[|]/), text.indexOf(']') - 1]
  if (from >= 0) editor.select(from, Math.max(from, to))
  return editor
}

/** As the editor does, which also looks where the lines are drawn. */
const cutLine: StateCommand = ({ state, dispatch }) => {
  // The line break behind goes with the line. The last line has none, so there the range ends with
  // the text.
  const { from, to } = state.doc.lineAt(state.selection.main.head)
  const changes = { from, to: Math.min(to + 1, state.doc.length) }
  dispatch(state.update({ changes, userEvent: 'delete.line' }))
  return true
}

test('an editor gives back just the text that it got, wherever its comments stand', () => {
  // One editor takes all the texts in turn, so each write is also a change from the text before
  // it.
  const editor = edit('')
  for (const text of shortTexts(['\n', ' ', '- ', 'a', '#', '\r', ONE, TWO], 4)) {
    editor.write(text)
    const file = editor.file()
    if (file !== text) expect([text, file]).toEqual([text, text])
  }
})

// Where lines become one, a single comment is left. “When” replaces the words of two named lines,
// and the first name stays; with “ and ” the first line has no name, so the second line's moves up
// to it.
test.each([
  ['Enter behind the words', `- Why?| ${ONE}`, '\n- ', `- Why? ${ONE}\n- `],
  ['Enter between them', `## Why| now ${ONE}\nText`, '\n', `## Why ${ONE}\n now\nText`],
  ['Enter before them', `- |Why? ${ONE}`, '\n- ', `- \n- Why? ${ONE}`],
  ['a letter at the end', `- Why|? ${ONE}`, ' not', `- Why not? ${ONE}`],
  ['a line that goes', `- Why?[\n- How?] ${TWO}`, '', '- Why?'],
  ['two lines made one', `- Why[\n- ]How? ${TWO}`, ' and ', `- Why and How? ${TWO}`],
  ['the line above taken out', `[- Why? ${ONE}\n]- How? ${TWO}`, '', `- How? ${TWO}`],
  ['other words in the line', `- [Why]? ${ONE}`, 'How', `- How? ${ONE}`],
  ['other words for all', `- [Why?] ${ONE}`, 'How', `- How ${ONE}`],
  ['another line for all', `[- Why?] ${ONE}`, 'How', `How ${ONE}`],
  ['words for two lines', `- [Why? ${ONE}\n- How?] ${TWO}`, 'When', `- When ${ONE}`],
  ['all words deleted', `- [Why?] ${ONE}`, '', '- '],
])('%s: the comment stays with its line', (_what, before, typed, after) => {
  const editor = edit(before)
  editor.type(typed)
  // Undo and redo have to bring back the comments too, not just the words, so the whole file is
  // compared after each.
  expect(editor.file()).toBe(after)
  editor.run(undo)
  expect(editor.file()).toBe(before.replace(/[[\]|]/g, ''))
  editor.run(redo)
  expect(editor.file()).toBe(after)
})

test('lines copied in place in a guide serve the same questions', () => {
  // The selection touches both lines, so both are copied. In a guide the copies keep their IDs,
  // while in a plan one of two equal lines goes without.
  const guide = edit(`## W[hy? ${ONE}\n## H]ow? ${TWO}`, 'discussion-guide.md')
  const before = guide.file()
  guide.run(copyLineUp)
  expect(guide.file()).toBe(`${before}\n${before}`)
})

test('several steps undone at once give each question its ID back, though all read alike', () => {
  const before = `- A ${ONE}\n- |A ${TWO}\n- A <!-- rq-three -->`
  // No time passes between the two deletions, so a delay of 500 makes them one undo step. The
  // first takes the only letter of the second item, the next one the line break behind it, and a
  // single undo has to sort out three equal items again.
  const editor = edit(before, 'plan.md', 500)
  editor.run(deleteCharForward)
  editor.run(deleteCharForward)
  editor.run(undo)
  expect(editor.file()).toBe(before.replace('|', ''))
})

test('a question whose words are deleted keeps its ID for the next ones', () => {
  const editor = edit(`- [Why?] ${ONE}\n- How? ${TWO}`)
  // The mark is left without words, and the ID waits there until the first new letter comes.
  editor.run(deleteCharBackward)
  for (const sign of 'When') editor.type(sign)
  expect(editor.file()).toBe(`- When ${ONE}\n- How? ${TWO}`)
})

test.each([
  ['moved up', moveLineUp, `- B ${TWO}\n- A ${ONE}\n- C`],
  ['moved down', moveLineDown, `- A ${ONE}\n- C\n- B ${TWO}`],
  // The one with the caret is the copy.
  ['copied up', copyLineUp, `- A ${ONE}\n- B\n- B ${TWO}\n- C`],
  ['copied down', copyLineDown, `- A ${ONE}\n- B ${TWO}\n- B\n- C`],
])('a question that is %s keeps its ID', (_what, command, after) => {
  const before = `- A ${ONE}\n- B| ${TWO}\n- C`
  const editor = edit(before)
  editor.run(command)
  expect(editor.file()).toBe(after)
  editor.run(undo)
  expect(editor.file()).toBe(before.replace('|', ''))
  editor.run(redo)
  expect(editor.file()).toBe(after)
})

// An ID comes along if its question was cut, or if the words go into a guide or survey. It doesn't
// where other words stand in the line already, as behind “Because”, and a line with an ID of its
// own keeps that.
test.each([
  // what is done in the plan, and what its words name where they are pasted
  ['cut', '- |', 'plan.md', `- Why? ${ONE}`],
  ['cut', 'Because |', 'plan.md', 'Because Why?'],
  ['copied', '- |', 'other.md', '- Why?'],
  ['copied', '## |', 'discussion-guide.md', `## Why? ${ONE}`],
  ['copied', `## [How?] ${TWO}`, 'survey.md', `## Why? ${TWO}`],
])(
  'words %s in a plan, whose editor is gone, and pasted into “%s” of %s',
  (how, to, file, after) => {
    const plan = edit(`- [Why?] ${ONE}\n- How?`)
    // A copy changes nothing in the text, so no step could tell of it. The filters that a view
    // runs on copied text are called by hand instead, and have to go by the selection, as the text
    // they get is empty.
    for (const filter of plan.state.facet(EditorView.clipboardOutputFilter)) filter('', plan.state)
    if (how === 'cut') plan.type('', 'delete.cut')
    const other = edit(to, file)
    other.type('Why?', 'input.paste')
    expect(other.file()).toBe(after)
    // Only a question that was moved leaves the plan.
    plan.run(undo)
    // The question stands in the plan again after the undo, or never left it when copied. The same
    // words pasted into a plan must not put its ID on a second line.
    const next = edit('- |')
    next.type('Why?', 'input.paste')
    expect(next.file()).toBe('- Why?')
  },
)

// In the first case the agent puts the ID behind words of its own, in the second it writes into
// the line that was left without words. Either way the ID has to end up with the pasted question
// alone.
test.each([
  ['line', `[- Why? ${ONE}\n]- How?`, `- Because. ${ONE}\n- How?`],
  ['words', `- [Why?] ${ONE}\n- How?`, '- Because.\n- How?'],
])(
  'a question whose %s is cut has its ID again where it is pasted, though an agent wrote there',
  (_what, before, theirs) => {
    const editor = edit(before)
    editor.type('', 'delete.cut')
    editor.write(theirs)
    editor.select(editor.state.doc.length)
    editor.type('\n- Why?', 'input.paste')
    expect(editor.file()).toBe(`- Because.\n- How?\n- Why? ${ONE}`)
  },
)

test('a question that is cut has its ID in other editors, though its Study was renamed meanwhile', () => {
  const plan = edit(`[- Why? ${ONE}\n]- How?`)
  // The other editor opens under the new number. The plan has to hear of its new path before the
  // cut, or the words would be known under the old Study.
  studies++
  plan.movedTo(`studies/${studies}/plan/plan.md`)
  plan.type('', 'delete.cut')
  const other = edit('- |')
  other.type('Why?', 'input.paste')
  expect(other.file()).toBe(`- Why? ${ONE}`)
})

test('words that are cut leave their ID to those typed in their place', () => {
  const editor = edit(`- [Why?] ${ONE}\n- `)
  editor.type('', 'delete.cut')
  // From here on the ID belongs to these words, so what was cut comes back as a new question.
  editor.type('When?')
  editor.select(editor.state.doc.length)
  editor.type('Why?', 'input.paste')
  expect(editor.file()).toBe(`- When? ${ONE}\n- Why?`)
})

test('typed words never take the ID of a question that was deleted', () => {
  const editor = edit(`[- Why? ${ONE}\n]- How? ${TWO}`)
  // This is neither a cut nor are the words below pasted, and equal words alone are no ground to
  // give an ID back.
  editor.type('')
  for (const sign of '- Why?\n') editor.type(sign)
  expect(editor.file()).toBe(`- Why?\n- How? ${TWO}`)
})

test('a comment stays with words that it names, whenever it came while they were typed', () => {
  for (let seed = 1; seed <= 1000; seed++) {
    const random = new Random(seed)
    // Each sign stands for itself alone, wherever it goes.
    const signs = [...'abcdefghijklmnopqrstuvwxyz']
    // One or two letters leave the alphabet at a time, so none comes twice. One call for the old
    // words and six for the steps use 14 at most, and the “z” of the second item is never reached.
    const say = () => signs.splice(0, 1 + random.below(2)).join('')
    const old = random.below(2) ? say() : ''
    const editor = edit(`- ${old}${old && random.pick(['', ` ${ONE}`])}\n- z`)
    const lines = () => editor.file().split('\n')
    const words = () => editor.state.doc.line(1).text.slice(2)
    const hasId = () => lines()[0]!.includes(ONE)
    // More may be typed between the save and the comment that the app gives for it.
    let named = old
    const save = () => {
      if (!hasId()) named = words()
    }
    const giveId = () => {
      if (hasId() || !words()) return
      // Without a save before it, the ID is given for the words of this moment.
      named ||= words()
      editor.write(lines().with(0, `- ${words()} ${ONE}`).join('\n'))
    }
    const type = () => {
      // The words begin at 2, behind the mark, so the sign before a caret at 3 is the first of
      // them, with index 0. At 2 it would be the mark's own blank, which must not be deleted.
      const anchor = 2 + random.below(words().length + 1)
      editor.select(anchor)
      // Without its first sign, a question is named by the next one.
      const isFirst = words()[anchor - 3] === named[0]
      if (anchor > 2 && !isFirst && random.below(4) === 0) editor.run(deleteCharBackward)
      else editor.type(say())
    }
    for (let steps = 2 + random.below(5); steps > 0; steps--)
      random.pick([type, type, save, giveId])()
    giveId()
    editor.select(2 + random.below(words().length + 1))
    editor.run(insertNewlineContinueMarkup)
    const [front = '', behind = ''] = lines()
    const has = (line: string, signs: string) => {
      const words = line.replace(ONE, '').slice(2)
      return [...signs].some((sign) => words.includes(sign))
    }
    const both = `seed ${seed}: ${front} / ${behind}`
    const [home, other] = front.includes(ONE) ? [front, behind] : [behind, front]
    // The words that the ID was given for may be split over both lines, but they must not all
    // stand in the line without it.
    if (has(other, named)) expect(has(home, named), both).toBe(true)
    // What stood there before stays in front, if any of it does.
    if (has(front, old)) expect(home, both).toBe(front)
    else if (has(behind, old)) expect(home, both).toBe(behind)
  }
})

test('each undo and redo gives back every line with its comment, whatever was typed', () => {
  const ID = / <!-- (rq-\w+) -->/g
  for (let seed = 1; seed <= 300; seed++) {
    const random = new Random(seed)
    const editor = edit(
      `# Plan\n- One two ${ONE}\n- Three ${TWO}\n- Four five <!-- rq-three -->\nEnd`,
    )
    const idsIn = (text: string) => [...text.matchAll(ID)].map(([, id]) => id!)
    const lines = () =>
      editor
        .file()
        .split('\n')
        .map((line) => ({ words: line.replace(ID, ''), ids: idsIn(line) }))
    const did: string[] = []
    let given = 0
    // The Markdown commands return false where they have nothing to do, such as Enter outside a
    // list. The plain step then takes their place.
    const acts = [
      () => editor.type(random.pick(['new ', 'x', ' y'])),
      () => editor.run(insertNewlineContinueMarkup) || editor.type('\n'),
      () => editor.run(deleteMarkupBackward) || editor.run(deleteCharBackward),
      () => editor.run(deleteCharForward),
      () => editor.run(cutLine),
      () => editor.run(random.pick([moveLineUp, moveLineDown, copyLineUp, copyLineDown])),
      function theAppGivesIds() {
        // Only items with words and without any “<” match, so a line that has a comment gets no
        // second one, and the count makes each new ID differ.
        const all = editor
          .file()
          .replace(/^- [^<\s][^<\n]*$/gm, (line) => `${line} <!-- rq-new${++given} -->`)
        editor.write(all)
      },
    ]
    const before: ReturnType<typeof lines>[] = []
    for (let steps = 5; steps > 0; steps--) {
      const [was, depth] = [lines(), undoDepth(editor.state)]
      const { doc } = editor.state
      const line = doc.line(1 + random.below(doc.lines))
      // The line's start, the place behind its mark and its end are picked more often than chance
      // would, as marks and line breaks are taken or split there.
      const places = [0, Math.min(2, line.length), line.length, random.below(line.length + 1)]
      const anchor = line.from + random.pick(places)
      const head = random.below(3) ? anchor : random.below(doc.length + 1)
      if (random.below(2)) editor.select(anchor, head)
      const act = random.pick(acts)
      act()
      // A function in a template gives its source, so the story tells which steps were taken.
      did.push(`${act} at ${anchor}-${head}: ${editor.file()}`)
      // A step that adds nothing to the history, such as the app's IDs or a line that can't move
      // further, has no undo of its own. Counted here, it would put the list out of step with the
      // undos.
      if (undoDepth(editor.state) > depth) before.push(was)
    }
    const story = `seed ${seed}: ${did.join('\n')}`
    const after: typeof before = []
    // Undo goes from the newest step back, so the list is turned round. What stands before an undo
    // is what the redo of that step must give back.
    for (const was of before.reverse()) {
      after.push(lines())
      editor.run(undo)
      // IDs that the app gave later stay when an older step is undone, as they are no part of the
      // history. They are left out, and the rest has to match.
      const known = new Set(was.flatMap(({ ids }) => ids))
      const now = lines().map(({ words, ids }) => ({
        words,
        ids: ids.filter((id) => known.has(id)),
      }))
      expect(now, story).toEqual(was)
    }
    // Nothing is written between the undos and the redos, so here the IDs are compared in full.
    for (const was of after.reverse()) {
      editor.run(redo)
      expect(lines(), story).toEqual(was)
    }
  }
})
