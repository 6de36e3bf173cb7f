import {
  deleteCharBackward,
  history,
  isolateHistory,
  redo,
  undo,
  undoDepth,
} from '@codemirror/commands'
import { deleteMarkupBackward, insertNewlineContinueMarkup } from '@codemirror/lang-markdown'
import { EditorState, type StateCommand, Transaction } from '@codemirror/state'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Random } from '../../scripts/endurance/random'
import { languageFor } from './languages'
import { idsInHistory, keepLineIds } from './line-ids'

const [ONE, TWO] = ['<!-- rq-one -->', '<!-- rq-two -->']

// The editor reads a text for some milliseconds at a time. It comes to the end where no time passes.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** `[` to `]` is replaced; `|` is a place where nothing is. */
const replaced = (before: string, insert: string) => {
  const [from, to] = [before.search(/[[|]/), before.indexOf(']') - 1]
  const state = EditorState.create({
    doc: before.replace(/[[\]|]/g, ''),
    extensions: keepLineIds,
  })
  const changes = { from, to: Math.max(from, to), insert }
  return state.update({ changes, userEvent: 'input' }).newDoc.toString()
}

test.each([
  ['Enter behind the words', `- Why?| ${ONE}`, '\n- ', `- Why? ${ONE}\n- `],
  ['Enter between them', `## Why| now ${ONE}\nText`, '\n', `## Why ${ONE}\n now\nText`],
  ['Enter before them', `- |Why? ${ONE}`, '\n- ', `- \n- Why? ${ONE}`],
  ['Enter right before it', `- Why? |${ONE}`, '\n- ', `- Why?  ${ONE}\n- `],
  ['Enter within it', '- Why? <!-- |rq-one -->', '\n- ', `- Why? ${ONE}\n- `],
  ['Enter behind all', `- Why? ${ONE}|`, '\n- ', `- Why? ${ONE}\n- `],
  ['words behind it', `- Why ${ONE}|`, ' not?', `- Why not? ${ONE}`],
  ['a word right before it', `- Why |${ONE}`, 'not', `- Why not ${ONE}`],
  ['a line that goes', `- Why? ${ONE}[\n- How?] ${TWO}`, '', `- Why? ${ONE}`],
  ['two lines made one', `- Why ${ONE}[\n- ]How? ${TWO}`, ' and ', `- Why and How? ${ONE}`],
  ['the end of one and all of the next', `- Why[? ${ONE}\n- How?] ${TWO}`, '', `- Why ${ONE}`],
  ['the line above taken out', `[- Why? ${ONE}\n]- How? ${TWO}`, '', `- How? ${TWO}`],
  ['other words in the line', `- [Why]? ${ONE}`, 'How', `- How? ${ONE}`],
  [
    'a pasted line with its own',
    `|- Why? ${ONE}`,
    `- How? ${TWO}\n`,
    `- How? ${TWO}\n- Why? ${ONE}`,
  ],
  ['a comment taken out by hand', `- Why?[ ${ONE}]`, '', '- Why?'],
])('%s: the comment stays with its line', (_what, before, typed, after) => {
  expect(replaced(before, typed)).toBe(after)
})

test('what is undone takes along the comment written behind it, and redone brings it back', () => {
  const idsAfter = idsInHistory()
  let state = EditorState.create({
    doc: `- Why? ${ONE}`,
    extensions: [history(), keepLineIds],
  })
  const dispatch = (step: Transaction) => {
    const ids = idsAfter(step)
    state = ids ? step.state.update(ids).state : step.state
  }
  // Enter is pressed behind the words.
  let from = '- Why?'.length
  for (const insert of ['\n- ', 'How', ' many?']) {
    const annotations = [isolateHistory.of('full'), Transaction.userEvent.of('input.type')]
    dispatch(state.update({ changes: { from, insert }, annotations }))
    from = state.doc.length
  }
  const changes = { from, insert: ` ${TWO}` }
  dispatch(state.update({ changes, annotations: Transaction.addToHistory.of(false) }))

  const seen = [undo, undo, undo, redo, redo, redo].map((step) => {
    step({ state, dispatch })
    return state.doc.toString().slice(`- Why? ${ONE}`.length)
  })
  const typed = ['', '\n- ', `\n- How ${TWO}`, `\n- How many? ${TWO}`]
  expect(seen).toEqual([typed[2], typed[1], typed[0], typed[1], typed[2], typed[3]])
})

test('a line undone in one step with its Enter leaves and takes no other comment', () => {
  const idsAfter = idsInHistory()
  let state = EditorState.create({ doc: `- Why? ${ONE}`, extensions: [history(), keepLineIds] })
  const dispatch = (step: Transaction) => {
    const ids = idsAfter(step)
    state = ids ? step.state.update(ids).state : step.state
  }
  const changes = { from: '- Why?'.length, insert: '\n- How?' }
  dispatch(state.update({ changes, userEvent: 'input' }))
  const id = { from: state.doc.length, insert: ` ${TWO}` }
  dispatch(state.update({ changes: id, annotations: Transaction.addToHistory.of(false) }))
  const seen = [undo, redo, undo].map((step) => {
    step({ state, dispatch })
    return state.doc.toString()
  })
  const [before, after] = [`- Why? ${ONE}`, `- Why? ${ONE}\n- How? ${TWO}`]
  expect(seen).toEqual([before, after, before])
})

test('a question typed over a plan’s example takes its comment along when it is undone', () => {
  const idsAfter = idsInHistory()
  const doc = '<!-- e.g. Why? -->\n- \n'
  let state = EditorState.create({ doc, extensions: [history(), keepLineIds] })
  const dispatch = (step: Transaction) => {
    const ids = idsAfter(step)
    state = ids ? step.state.update(ids).state : step.state
  }
  const changes = { from: 0, to: doc.length - 1, insert: '- How?' }
  dispatch(state.update({ changes, userEvent: 'input.type' }))
  const id = { from: '- How?'.length, insert: ` ${TWO}` }
  dispatch(state.update({ changes: id, annotations: Transaction.addToHistory.of(false) }))
  undo({ state, dispatch })
  expect(state.doc.toString()).toBe(doc)
})

test('a question typed above another one leaves it its comment', () => {
  let state = EditorState.create({
    doc: `Text\n- Why? ${ONE}`,
    extensions: [keepLineIds, languageFor('plan.md')],
  })
  const typeAt = (anchor: number, words: string) => {
    state = state.update({ selection: { anchor } }).state
    state = state.update(state.replaceSelection(words), { userEvent: 'input.type' }).state
    insertNewlineContinueMarkup({ state, dispatch: (step) => (state = step.state) })
  }
  typeAt('Text\n- '.length, 'How?')
  expect(state.doc.toString()).toBe(`Text\n- How?\n- Why? ${ONE}`)
  // Words that were there when the caret came are the question's own.
  typeAt('Text\n- How?\n- Why'.length, ' not')
  expect(state.doc.toString()).toBe(`Text\n- How?\n- Why not ${ONE}\n- ?`)
})

test('a comment stays with words that it names, whenever it came while they were typed', () => {
  for (let seed = 1; seed <= 2000; seed++) {
    const random = new Random(seed)
    // Each sign stands for itself alone, wherever it goes.
    const signs = [...'abcdefghijklmnopqrstuvwxyz']
    const say = () => signs.splice(0, 1 + random.below(2)).join('')
    const old = random.below(2) ? say() : ''
    let state = EditorState.create({
      doc: `- ${old}${old && random.pick(['', ` ${ONE}`])}\n- z`,
      selection: { anchor: 2 },
      extensions: [keepLineIds, languageFor('plan.md')],
    })
    const dispatch = (step: Transaction) => {
      state = step.state
    }
    const run = (command: unknown) => (command as StateCommand)({ state, dispatch })
    const words = () => state.doc.line(1).text.slice(2).replace(` ${ONE}`, '')
    const hasId = () => state.doc.line(1).text.includes(ONE)
    // More may be typed between the save and the comment that the app gives for it.
    let named = old
    const save = () => {
      if (!hasId()) named = words()
    }
    const giveId = () => {
      if (hasId() || !words()) return
      named ||= words()
      dispatch(state.update({ changes: { from: state.doc.line(1).to, insert: ` ${ONE}` } }))
    }
    const type = () => {
      const anchor = 2 + random.below(words().length + 1)
      dispatch(state.update({ selection: { anchor } }))
      if (anchor > 2 && random.below(4) === 0) run(deleteCharBackward)
      else dispatch(state.update(state.replaceSelection(say()), { userEvent: 'input.type' }))
    }
    for (let steps = 2 + random.below(5); steps > 0; steps--)
      random.pick([type, type, save, giveId])()
    giveId()
    dispatch(state.update({ selection: { anchor: 2 + random.below(words().length + 1) } }))
    run(insertNewlineContinueMarkup)
    const [front = '', behind = ''] = state.doc.toString().split('\n')
    const has = (line: string, signs: string) => {
      const words = line.replace(ONE, '').slice(2)
      return [...signs].some((sign) => words.includes(sign))
    }
    const lines = `seed ${seed}: ${front} / ${behind}`
    const [home, other] = front.includes(ONE) ? [front, behind] : [behind, front]
    if (has(other, named)) expect(has(home, named), lines).toBe(true)
    // What stood there before stays in front, if any of it does.
    if (has(front, old)) expect(home, lines).toBe(front)
    else if (has(behind, old)) expect(home, lines).toBe(behind)
  }
})

test('each undo and redo gives back every line with its comment, whatever was typed', () => {
  const ID = /[ \t]?<!-- (rq-\w+) -->/g
  for (let seed = 1; seed <= 500; seed++) {
    const random = new Random(seed)
    const idsAfter = idsInHistory()
    let state = EditorState.create({
      doc: `# Plan\n- One two ${ONE}\n- Three ${TWO}\n- Four five <!-- rq-three -->\nEnd`,
      extensions: [history({ newGroupDelay: -1 }), keepLineIds, languageFor('plan.md')],
    })
    const dispatch = (step: Transaction) => {
      const ids = idsAfter(step)
      state = ids ? step.state.update(ids).state : step.state
    }
    const run = (command: unknown) => (command as StateCommand)({ state, dispatch })
    const idsIn = (text: string) => [...text.matchAll(ID)].map(([, id]) => id!)
    const lines = () =>
      [...state.doc.iterLines()].map((line) => ({ words: line.replace(ID, ''), ids: idsIn(line) }))
    const type = (words: string) =>
      dispatch(state.update(state.replaceSelection(words), { userEvent: 'input.type' }))
    let given = 0
    const acts = [
      () => type(random.pick(['new ', 'x', ' y'])),
      () => run(insertNewlineContinueMarkup) || type('\n'),
      () => run(deleteMarkupBackward) || run(deleteCharBackward),
      function theAppGivesIds() {
        const changes = Array.from({ length: state.doc.lines }, (_, at) => state.doc.line(at + 1))
          .filter(({ text }) => /^- [^<\s]/.test(text) && !text.includes('<!--'))
          .map(({ to }) => ({ from: to, insert: ` <!-- rq-new${++given} -->` }))
        dispatch(state.update({ changes, annotations: Transaction.addToHistory.of(false) }))
      },
    ]
    const before: ReturnType<typeof lines>[] = []
    for (let steps = 5; steps > 0; steps--) {
      const [was, depth] = [lines(), undoDepth(state)]
      const line = state.doc.line(2 + random.below(state.doc.lines - 1))
      const end = line.text.replace(ID, '').length
      const places = [
        0,
        Math.min(2, end),
        end,
        Math.min(end + 1, line.length),
        random.below(end + 1),
      ]
      const anchor = line.from + random.pick(places)
      if (random.below(2)) state = state.update({ selection: { anchor } }).state
      random.pick(acts)()
      if (undoDepth(state) > depth) before.push(was)
    }
    const after: typeof before = []
    for (const was of before.reverse()) {
      after.push(lines())
      run(undo)
      const known = new Set(was.flatMap(({ ids }) => ids))
      const now = lines().map(({ words, ids }) => ({
        words,
        ids: ids.filter((id) => known.has(id)),
      }))
      expect(now, `seed ${seed}`).toEqual(was)
    }
    for (const was of after.reverse()) {
      run(redo)
      expect(lines(), `seed ${seed}`).toEqual(was)
    }
  }
})
