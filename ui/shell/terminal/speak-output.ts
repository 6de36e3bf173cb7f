import type { IBuffer, IMarker, Terminal } from '@xterm/xterm'
import { say } from '../../kit/say'
import { isEcho, markedLines, newLines, spokenText } from './new-lines'

/** Then a program has said what it had to say. */
const QUIET_MS = 400
/** One that never rests is heard all the same, as far as it leaves its lines alone. */
const AT_WORK_MS = 2000
const MOST_LINES = 30
const REMEMBERED_LINES = 1000

interface Line {
  text: string
  /** Its last row in the buffer. */
  row: number
}

/** The lines from a row on, each in one piece however the screen's width has cut it. */
function readLines(buffer: IBuffer, from: number): Line[] {
  const lines: Line[] = []
  for (let row = from; row < buffer.length; row++) {
    const here = buffer.getLine(row)
    const goesOn = buffer.getLine(row + 1)?.isWrapped
    const text = here?.translateToString(!goesOn) ?? ''
    const last = lines.at(-1)
    if (here?.isWrapped && last) Object.assign(last, { text: last.text + text, row })
    else lines.push({ text, row })
  }
  return lines
}

/**
 * Gives the screen's lines to screen readers, and says what is new on it while the terminal has the
 * keyboard. The widget would say every sign a program sends, so also those that only turn.
 */
export function speakOutput(widget: Terminal): void {
  widget.options.screenReaderMode = true
  const { _core: core } = widget as unknown as {
    _core: { _accessibilityManager: { value: object } }
  }
  Object.assign(core._accessibilityManager.value, { _handleChar() {}, _handleKey() {} })

  /** Stands on the screen's first row at the last look: programs can't change what is above. */
  let top: IMarker | undefined
  /** The lines from there on that need no more telling, and those before them. */
  let known: string[] = []
  let past: string[] = []
  /** New at the last look, when the program wasn't done. */
  let growing: string[] = []
  let typed = ''
  let isSent = false
  let isSteered = false
  let quiet: ReturnType<typeof setTimeout> | undefined
  let atWork: ReturnType<typeof setTimeout> | undefined

  const hasKeyboard = () => widget.element?.contains(document.activeElement) ?? false
  const remember = (lines: readonly Line[]) => {
    const { active } = widget.buffer
    const isAbove = ({ row }: Line) => row < active.baseY
    const texts = (some: readonly Line[]) => some.map(({ text }) => text)
    past = [...past, ...texts(lines.filter(isAbove))].slice(-REMEMBERED_LINES)
    known = texts(lines.filter((line) => !isAbove(line)))
    top?.dispose()
    top = widget.registerMarker(-active.cursorY)
  }

  const look = (isDone: boolean) => {
    clearTimeout(atWork)
    atWork = undefined
    if (!hasKeyboard()) return
    const { active } = widget.buffer
    // Whoever wipes the screen may draw all of it again.
    const isWiped = !top || top.isDisposed
    const lines = readLines(active, isWiped ? 0 : Math.min(top?.line ?? 0, active.baseY))
    const texts = lines.map(({ text }) => text)
    const before = isWiped ? [...past, ...known] : known
    if (isWiped) past = []

    const fresh = newLines(texts, before)
    const echo = fresh.find((at) => isEcho(texts[at] ?? '', typed))
    const chosen = isSteered ? markedLines(texts, before) : []
    const moves = (at: number) =>
      !isDone && (lines[at]?.row ?? 0) >= active.baseY && !growing.includes(texts[at] ?? '')
    const waits = new Set(fresh.filter(moves))
    const told = [...new Set([...fresh, ...chosen])]
      .filter((at) => at !== echo && !waits.has(at))
      .sort((a, b) => a - b)
      .map((at) => spokenText(texts[at] ?? ''))
    growing = [...waits].map((at) => texts[at] ?? '')
    isSteered = false
    if (isSent && (isDone || echo !== undefined)) typed = ''
    remember(lines.filter((_, at) => !waits.has(at)))
    if (told.length > MOST_LINES) told.splice(0, told.length - MOST_LINES, 'Much output, its end:')
    if (told.length > 0) say(told.join('\n'))
  }

  widget.onWriteParsed(() => {
    if (!hasKeyboard()) return
    clearTimeout(quiet)
    quiet = setTimeout(() => look(true), QUIET_MS)
    atWork ??= setTimeout(() => look(false), AT_WORK_MS)
  })
  widget.textarea?.addEventListener('focus', () => {
    // What came while the keyboard was elsewhere is there to be read.
    past = []
    growing = []
    remember(readLines(widget.buffer.active, widget.buffer.active.baseY))
  })
  widget.buffer.onBufferChange(() => top?.dispose())
  const type = (words: string) => {
    typed = isSent ? words : typed + words
    isSent = false
  }
  widget.onKey(({ key, domEvent }) => {
    if (key === '\r') isSent = true
    else if (key === '\x7f') typed = typed.slice(0, -1)
    else if (domEvent.key.length === 1 && !domEvent.ctrlKey) type(key)
    else isSteered = true
  })
  onDictation(widget, (words) => {
    type(words)
    widget.input(words)
  })
}

/**
 * Words that come without a key, as from dictation or a list of signs: the widget leaves them out
 * once it writes for screen readers.
 */
function onDictation(widget: Terminal, take: (words: string) => void): void {
  let isPressed = false
  const { textarea } = widget
  // The widget keeps its keys to itself.
  for (const kind of ['keydown', 'keyup'] as const) {
    const note = () => {
      isPressed = kind === 'keydown'
    }
    textarea?.addEventListener(kind, note, { capture: true })
  }
  textarea?.addEventListener('input', (event) => {
    const { data, inputType, isComposing } = event as InputEvent
    if (data && inputType === 'insertText' && !isComposing && !isPressed) take(data)
  })
}
