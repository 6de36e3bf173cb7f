/*
 * Selects a starter plan's example comment, types over it and compares the resulting text with the
 * list item that should stand there instead.
 */
import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { PLAN_STARTER } from '../../core/records/model/plan-starter'
import { typedOverHint } from './typed-over-hint'

const PLAN = PLAN_STARTER('Study')
/**
 * Takes the line break along: `HINT[0].length - 1` is thus the comment alone, and 20 signs end
 * before its closing mark.
 */
const HINT = /<!--.*-->\n/.exec(PLAN)!

test.each([
  ['with its line break', HINT[0].length, 'W', '- W\n'],
  ['without it', HINT[0].length - 1, 'Who?\nWhy?', '- Who?\n- Why?\n'],
  ['half', 20, 'W', null],
])('a plan’s example typed over %s', (_what, length, typed, item) => {
  const state = EditorState.create({
    doc: PLAN,
    selection: { anchor: HINT.index, head: HINT.index + length },
    extensions: typedOverHint,
  })
  // `state.update` runs the filter, which looks at the user event.
  const step = state.update(state.replaceSelection(typed), { userEvent: 'input.type' })
  const plain = PLAN.replace(HINT[0].slice(0, length), typed)
  expect(step.newDoc.toString()).toBe(item ? PLAN.replace(`${HINT[0]}- \n`, item) : plain)
  if (item) expect(step.newSelection.main.head).toBe(HINT.index + item.length - 1)
})
