import {
  defaultKeymap,
  history,
  historyKeymap,
  indentWithTab,
  redo,
  undo,
} from '@codemirror/commands'
import { search, searchKeymap } from '@codemirror/search'
import {
  Compartment,
  EditorSelection,
  EditorState,
  Prec,
  Text,
  Transaction,
} from '@codemirror/state'
import {
  drawSelection,
  EditorView,
  highlightActiveLine,
  highlightActiveLineGutter,
  keymap,
  lineNumbers,
} from '@codemirror/view'
import { textChanges } from '../../core/base/text-changes'
import { keptFor } from '../kit/kept'
import type { EditorHandle } from '../kit/view'
import { lineDirections } from './direction'
import type { TypedText } from './edited-file'
import { aroundTyped, followCaret, followHistory } from './follow'
import { keepItemMark } from './item-mark'
import { languageFor } from './languages'
import { editorText, endsOf, fileText, lineIds, lineIdsMoved } from './line-ids'
import {
  keepEnd,
  keepRoom,
  lineBehindOthers,
  roomAround,
  roomAtCaret,
  roomForTyping,
  wasAtEnd,
} from './room'
import { editorTheme } from './theme'
import { typedPlace } from './typed-place'

/** Code to run: what is selected, or the whole text with the cursor's line. */
export type RunRequest = { code: string } | { doc: string; line: number }

interface CodeEditorOptions {
  path: string
  onChange(): void
  /** The keyboard went elsewhere. */
  onLeave(): void
  /** Called at each press of ⌘↵; null when there is nothing to run code with. */
  runner(): ((code: RunRequest) => void) | null
}

export interface CodeEditor extends TypedText, Omit<EditorHandle, 'save' | 'movedTo' | 'showLine'> {
  /** `path` names it. */
  showIn(parent: HTMLElement, path: string): void
  focus(): void
  hasFocus(): boolean
  destroy(): void
}

const SEARCH_WORDS = {
  next: 'Next',
  previous: 'Previous',
  all: 'All',
  'match case': 'Match case',
  regexp: 'Pattern',
  'by word': 'Whole words',
  replace: 'Replace',
  'replace all': 'Replace all',
  close: 'Close',
}

/**
 * Back and Forward and importing hold in an editor too; Tab indents. The last one opens the palette from
 * a terminal, and would delete the line here.
 */
const APP_KEYS = ['Mod-[', 'Mod-]', 'Mod-i', 'Shift-Mod-k']

const EDITOR_KEYS = [...searchKeymap, ...defaultKeymap, ...historyKeymap].filter(
  ({ key }) => !key || !APP_KEYS.includes(key),
)

/**
 * A file with Windows line breaks throughout keeps them for new lines. In any other file a carriage
 * return is a character like the others, so that it is written back where it was.
 */
const lineBreakOf = (text: string): string =>
  text.includes('\r\n') && !/(?<!\r)\n|\r(?!\n)/.test(text) ? '\r\n' : '\n'

export function createCodeEditor(options: CodeEditorOptions): CodeEditor {
  const { path, onChange, onLeave, runner } = options
  const lineBreak = new Compartment()
  const name = new Compartment()
  const past = new Compartment()
  const named = (path: string) =>
    EditorView.contentAttributes.of({
      'aria-label': path,
      'aria-description': 'Tab indents. Escape, then Tab, leads out of the editor.',
    })

  const runCode = ({ state }: EditorView): boolean => {
    const run = runner()
    if (!run) return false
    const { from, to } = state.selection.main
    run(cursorOf(state) ?? { code: state.sliceDoc(from, to) })
    return true
  }

  /** Where somebody pressed before there was a text. */
  let pressed: { x: number; y: number } | null = null
  const view = new EditorView({
    dispatchTransactions(steps, view) {
      view.update(steps)
      const last = steps.at(-1)
      const isRedo = last?.isUserEvent('redo')
      // What was typed may be gone already, by others: the key means the step before that.
      if (last && !last.docChanged && (isRedo || last.isUserEvent('undo')))
        return void (isRedo ? redo : undo)(view)
      // No filter sees what is redone.
      const around = isRedo && last ? roomAround(last) : null
      if (around) view.dispatch({ ...around, annotations: Transaction.addToHistory.of(false) })
    },
    state: EditorState.create({
      extensions: [
        lineBreak.of(EditorState.lineSeparator.of('\n')),
        EditorView.clipboardInputFilter.of((text, { lineBreak }) =>
          text.replace(/\r\n?|\n/g, lineBreak),
        ),
        name.of(named(path)),
        lineNumbers(),
        highlightActiveLine(),
        highlightActiveLineGutter(),
        // The line's band lies over what is selected in it.
        EditorView.editorAttributes.compute(['selection'], ({ selection }) => ({
          class: selection.ranges.some(({ empty }) => !empty) ? 'qm-selecting' : '',
        })),
        drawSelection(),
        keepItemMark,
        lineIds(path, keptFor()),
        roomForTyping,
        lineBehindOthers,
        // So all others see the words where they belong.
        typedPlace(path),
        history(),
        past.of([]),
        EditorView.lineWrapping,
        lineDirections,
        Prec.highest(keymap.of([{ key: 'Mod-Enter', run: runCode }])),
        keymap.of([
          ...EDITOR_KEYS,
          { key: 'Mod-Shift-z', run: redo, preventDefault: true },
          indentWithTab,
        ]),
        search({ top: true }),
        EditorState.phrases.of(SEARCH_WORDS),
        languageFor(path),
        editorTheme,
        EditorView.updateListener.of(({ docChanged }) => {
          if (docChanged) onChange()
        }),
        EditorView.domEventHandlers({
          blur: onLeave,
          mousedown({ clientX: x, clientY: y }, { state }) {
            pressed = state.doc.length === 0 ? { x, y } : null
          },
          // Files dropped here are imported, as anywhere in the window: their text is not typed in.
          drop: ({ dataTransfer }) => dataTransfer?.types.includes('Files') ?? false,
        }),
      ],
    }),
  })

  return {
    read: () => fileText(view.state),
    replace(text, isBack) {
      const wanted = lineBreakOf(text)
      if (wanted !== view.state.lineBreak)
        view.dispatch({ effects: lineBreak.reconfigure(EditorState.lineSeparator.of(wanted)) })
      const before = view.state
      const { doc } = before
      const theirs = editorText(before, wanted === '\n' ? text : text.replaceAll(wanted, '\n'))
      const whole = view.hasFocus ? withLastBlank(before, theirs.text) : theirs.text
      const next = Text.of(whole.split('\n'))
      const changed = aroundTyped(view.state, textChanges(doc.toString(), whole), whole)
      const effects = endsOf(theirs)
      if (changed.length === 0) return view.dispatch({ effects })
      const changes = view.state.changes(
        changed.map(({ from, to, start, end }) => ({ from, to, insert: next.slice(start, end) })),
      )
      const known = followHistory(view.state, changes)
      view.dispatch({
        changes,
        effects,
        selection:
          doc.length === 0 ? EditorSelection.single(0) : followCaret(view.state, changes, isBack),
        annotations: Transaction.addToHistory.of(false),
      })
      if (known) view.dispatch({ effects: past.reconfigure(known) })
      const room = view.hasFocus && !isBack && roomAtCaret(before, changes, view.state, path)
      if (room) view.dispatch({ effects: keepRoom.of(room) })
      else if (wasAtEnd(before, view.state)) view.dispatch({ effects: keepEnd.of(null) })
      // Who has begun to write goes on there.
      if (pressed && doc.length === 0)
        view.dispatch({ selection: { anchor: view.posAtCoords(pressed, false) } })
      pressed = null
    },
    moveToLine(line) {
      const { doc } = view.state
      const at = line > doc.lines ? doc.length : doc.line(Math.max(1, line)).from
      view.dispatch({ selection: { anchor: at }, scrollIntoView: true, userEvent: 'select' })
    },
    cursor: () => cursorOf(view.state),
    selection() {
      const { doc, selection } = view.state
      const { from, to, empty } = selection.main
      if (empty) return null
      return {
        from: doc.lineAt(from).number,
        to: doc.lineAt(to).number,
        code: view.state.sliceDoc(from, to),
      }
    },
    showIn(parent, path) {
      parent.append(view.dom)
      view.dispatch({
        effects: [name.reconfigure(named(path)), ...lineIdsMoved(path, keptFor())],
      })
    },
    focus: () => view.focus(),
    hasFocus: () => view.hasFocus,
    destroy: () => view.destroy(),
  }
}

function cursorOf(state: EditorState): { doc: string; line: number } | null {
  const { empty, head } = state.selection.main
  return empty ? { doc: state.sliceDoc(), line: state.doc.lineAt(head).number } : null
}

/**
 * The text with the blank that was just typed, or the indentation of a line that is yet to be written: many
 * programs take out those behind a line, and the next word would run into the last, or stand elsewhere.
 */
export function withLastBlank({ doc, selection }: EditorState, text: string): string {
  const { head, empty } = selection.main
  const { to, text: typed } = doc.lineAt(head)
  const blanks = /(?<=\S) $|^[ \t]+$/.exec(typed)?.[0]
  if (!empty || head !== to || !blanks) return text
  // Without all such blanks, a line that lost one is still the same.
  const end = withoutBlanks(doc.sliceString(0, head - blanks.length)).length
  let place = end
  for (const change of textChanges(withoutBlanks(doc.toString()), withoutBlanks(text))) {
    if (change.from >= end) break
    if (change.to > end) return text
    place += change.end - change.start - (change.to - change.from)
  }
  const above = withoutBlanks(text).slice(0, place).split('\n')
  const lines = text.split('\n')
  const [at, words] = [above.length - 1, above.at(-1)!.length]
  const [line, more] = [lines[at]!.slice(0, words), lines[at]!.slice(words)]
  // Somebody may have ended the sentence there.
  const isOpen = line ? /^(?:[.,;:!?]|$)/.test(more) : !more.trim()
  return isOpen ? lines.with(at, line + blanks + more.trimStart()).join('\n') : text
}

const withoutBlanks = (text: string): string => text.replace(/(?<![ \t])[ \t]+$/gm, '')
