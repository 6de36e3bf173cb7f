import { invertedEffects } from '@codemirror/commands'
import {
  type ChangeSpec,
  Compartment,
  EditorState,
  type Extension,
  Facet,
  type Line,
  StateEffect,
  StateField,
  Text,
  type Transaction,
} from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { NAMED_LINES } from '../../core/base/line-id'
import { GUIDE_FILE } from '../../core/documents/model/plan'
import { SURVEY_FILE } from '../../core/documents/model/survey'
import { passOn, recall, rememberName } from './line-ids-known'
import {
  atWords,
  changedLines,
  isNameTaken,
  lineNames,
  linesFrom,
  type NamePlace,
  placeAfter,
  withEnds,
} from './line-ids-places'
import { idIn, lineWords, type NamedText, withoutEnds, wordsFrom } from './line-ids-text'

/**
 * The hidden comment that names a line's research question is in the file, and not in the editor, where
 * any key at the line's end would meet it. The editor knows which words each belongs to.
 */

interface Named {
  /** Its words are remembered with their IDs; empty for none. */
  study: string
  /** In a guide or survey, several lines may serve one research question. */
  isShared: boolean
}

const named = Facet.define<Named, Named | undefined>({ combine: ([first]) => first })

/** What others made of the lines' ends. */
const setEnds = StateEffect.define<NamedText['ends']>()

/** A line that a step changed, as it was before: undoing that brings back its places, too. */
interface LineBefore {
  from: number
  text: string
  /** How many changed lines above it were the same. */
  same: number
  /** Counted from the line's start. */
  places: readonly NamePlace[]
}
interface LinesBefore {
  lines: readonly LineBefore[]
  /** Of the text that they are in; null once others changed it, and the lines go by their words. */
  length: number | null
}
const bringBack = StateEffect.define<LinesBefore>({
  // Earlier steps that are undone at once know themselves what they changed.
  map: ({ lines, length }, changes) =>
    length !== changes.length
      ? { lines, length: null }
      : {
          lines: lines
            .filter(({ from, text }) => !changes.touchesRange(from, from + text.length))
            .map((line) => ({ ...line, from: changes.mapPos(line.from) })),
          length: changes.newLength,
        },
})

const places = StateField.define<readonly NamePlace[]>({
  create: () => [],
  update(known, step) {
    const isBack = step.isUserEvent('undo') || step.isUserEvent('redo')
    let now = step.docChanged ? afterStep(known, step, isBack) : known
    for (const effect of step.effects) {
      if (effect.is(bringBack)) now = withLinesBefore(now, effect.value, step, known)
      if (effect.is(setEnds))
        return withEnds(now, effect.value, step.newDoc, step.startState.facet(named)!.isShared)
    }
    return step.docChanged && !isBack ? withWritten(now, step) : now
  },
})

function afterStep(known: readonly NamePlace[], step: Transaction, isBack: boolean): NamePlace[] {
  const { startState, changes, newDoc } = step
  const { doc, selection } = startState
  const { study } = startState.facet(named)!
  const lines = changedLines(doc, changes)
  const [first, last] = [lines[0]!.from, lines.at(-1)!.to]
  const isNear = ({ at }: NamePlace) => first <= at && at <= last
  const names = lineNames(known.filter(isNear), doc)
  const isTheirs = step.effects.some((effect) => effect.is(setEnds))
  const theirs = step.effects.flatMap((effect) =>
    effect.is(setEnds) ? [...effect.value.values()].map(idIn) : [],
  )
  if (step.isUserEvent('input.copyline'))
    for (const { from, to } of selection.ranges)
      rememberLines(startState, doc.lineAt(from).from, doc.lineAt(to).to)
  return known.flatMap((place) => {
    if (place.at < first) return [place]
    if (place.at > last) return [{ ...place, at: changes.mapPos(place.at) }]
    const { number, text } = doc.lineAt(place.at)
    const after = placeAfter(place, step, isBack)
    const isGone = !after || !lineWords(newDoc.lineAt(after.at).text)
    if (isGone && lineWords(text) && names.get(number) === place)
      rememberName(study, lineWords(text), place.end, !theirs.includes(idIn(place.end)))
    // What others write there is another line, which has its own.
    if (!isGone && !lineWords(text) && place.end && !isTheirs) passOn(study, place.end)
    return after ? [after] : []
  })
}

/** Whose words are copied from here to there. */
function rememberLines(state: EditorState, from: number, to: number): void {
  const { study } = state.facet(named)!
  const names = lineNames(state.field(places), state.doc)
  for (const { number, text, from: start } of linesFrom(state.doc, from, to)) {
    const words = lineWords(text)
    const at = start + wordsFrom(text)
    if (from === to || (from <= at && at + words.length <= to))
      rememberName(study, words, names.get(number)?.end ?? '')
  }
}

/** Words that go with what somebody moves or pastes. Typed ones may only begin like others. */
const BROUGHT = ['input.paste', 'input.drop', 'input.copyline', 'move']

/** With a place in each line that was written in, and with the IDs of lines that came from elsewhere. */
function withWritten(known: readonly NamePlace[], step: Transaction): readonly NamePlace[] {
  const { study, isShared } = step.startState.facet(named)!
  const { changes, newDoc: doc } = step
  const isBrought = BROUGHT.some((event) => step.isUserEvent(event))
  let now = known
  changes.iterChanges((from, to, start, end) => {
    const [first, last] = [doc.lineAt(start), doc.lineAt(end)]
    for (const line of isBrought ? linesFrom(doc, start, end) : new Set([first, last])) {
      const words = lineWords(line.text)
      const at = line.from + wordsFrom(line.text)
      if (!words) continue
      const isHere = (place: NamePlace) => line.from <= place.at && place.at <= line.to
      const isNew = at >= start && at + words.length <= end
      if (!isNew) {
        // The words that were there first.
        const oldest = at < start ? at : atWords(doc, end)
        if (!now.some(isHere)) now = [...now, { key: Symbol(), at: oldest, end: '' }]
        continue
      }
      const name = isBrought ? recall(study, words, isShared) : ''
      const isFree = isShared || !isNameTaken(now, name, words, doc)
      if (!name || !isFree || (from < to && now.some((place) => isHere(place) && place.end)))
        continue
      const others = now.filter(
        (place) => !isHere(place) && (isShared || idIn(place.end) !== idIn(name)),
      )
      now = [...others, { key: Symbol(), at, end: name }]
      rememberName(study, words, name)
    }
  })
  return now
}

/** An ID that came since then stays with its words. */
function withLinesBefore(
  now: readonly NamePlace[],
  before: LinesBefore,
  { startState, changes, newDoc: doc }: Transaction,
  known: readonly NamePlace[],
): readonly NamePlace[] {
  const { study } = startState.facet(named)!
  const alike = new Map<string, Line[]>()
  for (const line of changedLines(doc, changes.invertedDesc)) {
    const lines = alike.get(line.text)
    if (lines) lines.push(line)
    else alike.set(line.text, [line])
  }
  const live = new Map(known.map((place) => [place.key, place]))
  const back = new Map<number, NamePlace[]>()
  for (const { from, text, same, places } of before.lines) {
    const lines = alike.get(text) ?? []
    const isSame = before.length === doc.length && doc.lineAt(from).text === text
    const line = isSame ? doc.lineAt(from) : (lines[same] ?? lines.at(-1))
    if (!line) continue
    const here = places.map((place) => ({
      ...(live.get(place.key) ?? place),
      at: line.from + place.at,
    }))
    back.set(line.number, here)
    const name = here.find((place) => place.end)
    if (name) rememberName(study, lineWords(text), name.end)
  }
  const all = [...back.values()].flat()
  const keys = new Set(all.map(({ key }) => key))
  const others = now.filter(({ key, at }) => !keys.has(key) && !back.has(doc.lineAt(at).number))
  return [...others, ...all]
}

const linesBefore = invertedEffects.of(({ startState, changes }) => {
  if (changes.empty) return []
  const { doc } = startState
  const lines = changedLines(doc, changes)
  const byLine = new Map(lines.map(({ number }) => [number, [] as NamePlace[]]))
  const [first, last] = [lines[0]!.from, lines.at(-1)!.to]
  for (const place of startState.field(places)) {
    if (place.at < first || place.at > last) continue
    const { number, from } = doc.lineAt(place.at)
    byLine.get(number)?.push({ ...place, at: place.at - from })
  }
  const counts = new Map<string, number>()
  const before = lines.flatMap(({ number, from, text }): LineBefore[] => {
    const same = counts.get(text) ?? 0
    counts.set(text, same + 1)
    const here = byLine.get(number)!
    return here.length > 0 ? [{ from, text, same, places: here }] : []
  })
  return before.length > 0 ? [bringBack.of({ lines: before, length: doc.length })] : []
})

/** Of a line copied in place, the one with the caret is the copy: the other keeps its place. */
const copyAtCaret = EditorState.transactionFilter.of((step) => {
  if (!step.isUserEvent('input.copyline')) return step
  const changes: ChangeSpec[] = []
  step.changes.iterChanges((at, _to, _start, _end, copy) => {
    const { length } = copy
    const below = step.startState.doc.slice(at, at + length - 1)
    const isAbove = copy.eq(below.append(BREAK))
    changes.push(
      isAbove
        ? { from: at + length - 1, insert: BREAK.append(below) }
        : { from: at - length + 1, insert: copy.slice(1).append(BREAK) },
    )
  })
  return {
    changes,
    selection: step.newSelection,
    scrollIntoView: true,
    userEvent: 'input.copyline',
  }
})
const BREAK = Text.of(['', ''])

/** What is copied means the same research question where it is pasted. Other programs get its words alone. */
const clipboard: Extension = [
  EditorView.clipboardOutputFilter.of((copied, state) => {
    for (const { from, to } of state.selection.ranges) rememberLines(state, from, to)
    return copied
  }),
  EditorView.clipboardInputFilter.of((pasted, state) => {
    const { study } = state.facet(named)!
    const { text, ends } = withoutEnds(pasted.replace(/\r\n?/g, '\n'))
    const lines = text.split('\n')
    for (const [line, end] of ends)
      rememberName(study, lineWords(lines[line - 1]!), end.trimEnd(), true)
    return lines.join(state.lineBreak)
  }),
]

const home = new Compartment()

function namedAt(path: string, root: string): Extension | null {
  const study = NAMED_LINES.exec(path)?.[1]
  if (study === undefined) return null
  const isShared = [GUIDE_FILE, SURVEY_FILE].some((file) => path === `${study}/${file}`)
  return named.of({ study: `${root}/${study}`, isShared })
}

/** For a file whose lines aren't named, nothing. `root` tells the Workspace from others. */
export function lineIds(path: string, root = ''): Extension {
  const study = namedAt(path, root)
  return study ? [home.of(study), places, linesBefore, copyAtCaret, clipboard] : []
}

/** Its Study was renamed while it was open: what is cut here is pasted in editors of the new name. */
export function lineIdsMoved(path: string, root = ''): StateEffect<unknown>[] {
  const study = namedAt(path, root)
  return study ? [home.reconfigure(study)] : []
}

/** The text as its file has it. */
export function fileText(state: EditorState): string {
  const { doc, lineBreak } = state
  const names = lineNames(state.field(places, false) ?? [], doc)
  if (names.size === 0) return state.sliceDoc()
  const lines = doc.toString().split('\n')
  for (const [number, { end }] of names) if (lineWords(lines[number - 1]!)) lines[number - 1] += end
  return lines.join(lineBreak)
}

/** The file's text as the editor has it, with `\n` for line breaks. */
export const editorText = (state: EditorState, text: string): NamedText =>
  state.facet(named) ? withoutEnds(text) : { text, ends: new Map() }

/** What goes with a text that others wrote. */
export const endsOf = ({ ends }: NamedText): StateEffect<NamedText['ends']> => setEnds.of(ends)

/** The same names for another state with the same text. What is undone there is still cut here. */
export function sameLineIds(state: EditorState): Extension {
  const known = state.field(places, false)
  if (!known) return []
  return [named.of({ ...state.facet(named)!, study: '' }), places.init(() => known), linesBefore]
}
