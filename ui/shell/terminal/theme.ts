/*
 * Turns the page's CSS custom properties into colours for an xterm terminal, and passes on the
 * system's switch between light and dark. The theme is read afresh on each call. The colours of
 * references are measured once, on a probe element that is in the page just for that moment, and
 * then kept in a module variable until the switch.
 */
import type { ITheme } from '@xterm/xterm'

const dark = matchMedia('(prefers-color-scheme: dark)')

/** The widget draws by itself, so it is told the page's colours. */
export function themeFromTokens(): ITheme {
  const style = getComputedStyle(document.documentElement)
  const token = (name: string) => style.getPropertyValue(`--qm-${name}`).trim()
  // The preference is read at the moment of the call, so a theme made earlier keeps its old
  // colours. `black`, for example, is `--qm-ink` in light and `--qm-bg-sunken` in dark.
  const either = (light: string, inDark: string) => token(dark.matches ? inDark : light)
  return {
    background: token('bg-terminal'),
    foreground: token('ink'),
    cursor: token('accent'),
    cursorAccent: token('bg-terminal'),
    selectionBackground: token('selection'),
    black: either('ink', 'bg-sunken'),
    red: token('danger'),
    green: token('success'),
    yellow: token('cat-6'),
    blue: token('accent'),
    magenta: token('cat-3'),
    cyan: token('cat-5'),
    white: either('line-strong', 'ink-2'),
    brightBlack: token('ink-3'),
    brightRed: token('cat-1'),
    brightGreen: token('cat-4'),
    brightYellow: token('proposal-border'),
    brightBlue: token('cat-2'),
    brightMagenta: token('cat-3'),
    brightCyan: token('cat-5'),
    brightWhite: either('ink-disabled', 'ink'),
  }
}

/** The only form that the widget's decorations take. */
function hex(colour: string): string {
  // Painting one pixel and reading it back turns a CSS colour into bytes: `rgb(255, 136, 0)` gives
  // 255, 136, 0 and so `#ff8800`. The fourth byte, alpha, is cut off, and a part below 16 is
  // padded to two digits.
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (!pen) return '#000000'
  pen.fillStyle = colour
  pen.fillRect(0, 0, 1, 1)
  const [...rgb] = pen.getImageData(0, 0, 1, 1).data.slice(0, 3)
  return `#${rgb.map((part) => part.toString(16).padStart(2, '0')).join('')}`
}

interface ReferenceColours {
  background: string
  text: string
}
let cached: ReferenceColours | null = null

/** How references look, by the style sheet's own rule for them. */
export function referenceColours(): ReferenceColours {
  if (cached) return cached
  const probe = document.createElement('span')
  probe.className = 'qm-terminal__ref'
  // Styles are computed from the style sheet only for an element in the document, so the probe has
  // to be attached before they are read.
  document.body.append(probe)
  const { backgroundColor, color } = getComputedStyle(probe)
  cached = { background: hex(backgroundColor), text: hex(color) }
  probe.remove()
  return cached
}

/** Runs each time the system turns to light or dark. */
export const onColoursChanged = (listener: () => void): void =>
  dark.addEventListener('change', () => {
    // Emptied before the listener runs; otherwise a listener that asks for the reference colours
    // would get the old ones.
    cached = null
    listener()
  })
