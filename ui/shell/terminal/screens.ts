import { FitAddon } from '@xterm/addon-fit'
import { Terminal } from '@xterm/xterm'
import '@xterm/xterm/css/xterm.css'
import { flushSync } from 'react-dom'
import type { TerminalSize } from '../../../app/bridge/channels'
import { COMMANDS } from '../../../app/bridge/channels/commands'
import { quillmoor } from '../../bridge/quillmoor'
import { shortcutText } from '../../desktop/keys'
import { isTyping } from '../../kit/own-undo'
import { markReferences } from './mark-references'
import { restrain, withFewMarks } from './restrain'
import { speakOutput } from './speak-output'
import { onColoursChanged, themeFromTokens } from './theme'

/** One terminal's screen. It outlives the pane around it, which only shows and hides it. */
interface TerminalScreen {
  widget: Terminal
  fitting: FitAddon
  screen: HTMLElement
}

const screens = new Map<number, TerminalScreen>()
/** Ids are never used twice: what still comes from these is nobody's. */
const closed = new Set<number>()

const FONT_SIZE = 12

// Programs need Tab and Escape for themselves.
const { key: out = '' } = COMMANDS['terminal.toggle']
Terminal.strings.promptLabel = `Terminal. ${shortcutText(out)} leads out and back`

function createScreen(): TerminalScreen {
  const style = getComputedStyle(document.documentElement)
  const widget = new Terminal({
    fontFamily: style.getPropertyValue('--qm-font-mono'),
    fontSize: FONT_SIZE,
    // Of the letters' own height: 1.45 times the font's size.
    lineHeight: 1.17,
    cursorBlink: true,
    scrollback: 5000,
    theme: themeFromTokens(),
    // Programs choose pale colours for dark screens.
    minimumContrastRatio: 4.5,
    macOptionIsMeta: true,
    // A picture sent to the screen is thousands of mistakes, and telling them takes longer than it.
    logLevel: 'off',
    // Line decorations count as one.
    allowProposedApi: true,
    // Its own would open pages in a browser window.
    linkHandler: { activate() {} },
  })
  const made = { widget, fitting: new FitAddon(), screen: document.createElement('div') }
  made.screen.className = 'qm-terminal-screen'
  widget.loadAddon(made.fitting)
  return made
}

function screenOf(id: number): TerminalScreen {
  const known = screens.get(id)
  if (known) return known
  const made = createScreen()
  const { widget } = made
  widget.onData((data) => quillmoor.terminal.write(id, data))
  widget.onResize(({ cols, rows }) => quillmoor.terminal.resize(id, { cols, rows }))
  screens.set(id, made)
  restrain(widget)
  markReferences(widget)
  return made
}

export function disposeTerminal(id: number): void {
  closed.add(id)
  screens.get(id)?.widget.dispose()
  screens.delete(id)
}

/** The terminal that gets the keyboard once it shows, unless that is in use elsewhere by then. */
let toFocus: { id: number; unless?: (focused: Element | null) => boolean } | null = null

function giveFocus(): void {
  const widget = toFocus && screens.get(toFocus.id)?.widget
  if (!toFocus || !widget?.element?.checkVisibility()) return
  const { unless } = toFocus
  toFocus = null
  if (!unless?.(document.activeElement)) widget.focus()
}

/** Gives a terminal the keyboard as soon as it is shown. */
export function focusTerminal(id: number): void {
  toFocus = { id }
  requestAnimationFrame(giveFocus)
}

/** Letters that are being typed elsewhere mustn't end up in a terminal that just came up. */
export function offerFocus(id: number, unless: (focused: Element | null) => boolean = isTyping) {
  toFocus = { id, unless }
  requestAnimationFrame(giveFocus)
}

const isTypingOrWalking = (focused: Element | null): boolean =>
  isTyping(focused) || Boolean(focused?.closest('[role=tree]'))

let isQuiet = false

/** What comes back by itself, as with the room for it, leaves the keyboard where it is. */
export function showQuietly(show: () => void): void {
  isQuiet = true
  flushSync(show)
  isQuiet = false
}

/** Its screen is in front now. The first time, it may have come up by itself. */
export function cameForward(id: number): void {
  if (isQuiet) return
  if (screens.get(id)?.widget.element) focusTerminal(id)
  else if (toFocus?.id !== id) offerFocus(id, isTypingOrWalking)
}

/** The widget measures its letters once, when it is opened. */
const font = document.fonts.load(`${FONT_SIZE}px "IBM Plex Mono"`).catch(() => [])

/** When the pane isn't on the screen. */
const USUAL_SIZE: TerminalSize = { cols: 80, rows: 24 }

/**
 * What the pane has room for. A shell that starts at another size prints its prompt again, below
 * what the new size has made of the first one.
 */
export async function paneSize(): Promise<TerminalSize> {
  await font
  const others = [...screens.values()].map(({ widget }) => widget)
  const shown = others.find(({ element }) => element?.checkVisibility())
  if (shown) return { cols: shown.cols, rows: shown.rows }
  const pane = document.querySelector('.qm-terminal-right, .qm-terminal-bottom')
  if (!pane?.checkVisibility()) return USUAL_SIZE

  // The place of the first one, with its tab, for as long as it takes to measure.
  const box = (name: string, ...inside: HTMLElement[]) => {
    const element = document.createElement('div')
    element.className = name
    element.append(...inside)
    return element
  }
  const { widget, fitting, screen } = createScreen()
  const place = [
    box('qm-terminal-tabs', box('qm-terminal-tab')),
    box('qm-terminal-views', box('qm-terminal-view', screen)),
  ]
  pane.append(...place)
  widget.open(screen)
  const size = fitting.proposeDimensions()
  widget.dispose()
  for (const element of place) element.remove()
  return size ?? USUAL_SIZE
}

/** Shows a terminal's screen in a box, and fits it to that. Gives the way to take it out again. */
export function attach(id: number, box: HTMLElement): () => void {
  const { widget, fitting, screen } = screenOf(id)
  let gone = false
  const fit = () => {
    if (!gone && widget.element && box.checkVisibility()) fitting.fit()
  }
  const resized = new ResizeObserver(fit)
  box.append(screen)
  font.then(() => {
    if (gone) return
    if (!widget.element) {
      widget.open(screen)
      speakOutput(widget)
    }
    resized.observe(box)
    giveFocus()
  })
  return () => {
    gone = true
    resized.disconnect()
    screen.remove()
  }
}

quillmoor.terminal.onData((id, text) => {
  if (closed.has(id)) return
  const shown = () => quillmoor.terminal.shown(id, text.length)
  screenOf(id).widget.write(withFewMarks(text), shown)
})

quillmoor.terminal.onExit((id) => {
  screens.get(id)?.widget.write('\r\n\x1b[2m[process exited]\x1b[0m\r\n')
})

onColoursChanged(() => {
  const theme = themeFromTokens()
  for (const { widget } of screens.values()) widget.options.theme = theme
})
