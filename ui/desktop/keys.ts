/** A key as the menus write it, such as `Cmd+Shift+N`: Cmd is Ctrl where there is no command key. */
interface Shortcut {
  key: string
  cmd: boolean
  ctrl: boolean
  shift: boolean
  alt: boolean
}

export interface PressedKey {
  key: string
  /** The place on the keyboard, which a shifted or foreign letter keeps. */
  code: string
  metaKey: boolean
  ctrlKey: boolean
  shiftKey: boolean
  altKey: boolean
}

export const isMac = (): boolean => /^mac/i.test(globalThis.navigator?.platform ?? '')

function parse(shortcut: string): Shortcut {
  const parts = shortcut.split('+')
  const key = parts.pop() ?? ''
  return {
    key,
    cmd: parts.includes('Cmd'),
    ctrl: parts.includes('Ctrl'),
    shift: parts.includes('Shift'),
    alt: parts.includes('Alt'),
  }
}

const SIGNS: Record<string, string> = {
  Comma: ',',
  Backquote: '`',
  BracketLeft: '[',
  BracketRight: ']',
}

/**
 * The key by its Latin letter, wherever the keyboard has it; what another script or Shift turned
 * into something else goes by its place.
 */
export const keyName = ({ key, code }: Pick<PressedKey, 'key' | 'code'>): string =>
  /^[a-z]$/i.test(key) ? key.toUpperCase() : (SIGNS[code] ?? code.replace(/^(Key|Digit)/, ''))

/** While a terminal has the keyboard, Ctrl with a letter or bracket belongs to it. */
const isTerminals = (key: string): boolean => /^[A-Z[\]]$/i.test(key)

/** What tells how keys are pressed: the desktop, and whether a terminal has the keyboard. */
interface Keyboard {
  mac?: boolean
  terminal?: boolean
}

/** Whether the pressed keys are the shortcut. In a terminal the app's letters need Shift as well. */
export function matches(
  shortcut: string,
  pressed: PressedKey,
  { mac = isMac(), terminal = false }: Keyboard = {},
): boolean {
  const { key, cmd, ctrl, shift, alt } = parse(shortcut)
  if (pressed.key !== key && keyName(pressed) !== key) return false
  const needsShift = shift || (terminal && !mac && cmd && isTerminals(key))
  return (
    pressed.metaKey === (mac && cmd) &&
    pressed.ctrlKey === (ctrl || (!mac && cmd)) &&
    pressed.shiftKey === needsShift &&
    pressed.altKey === alt
  )
}

/** A shortcut as people of this desktop write it: ⇧⌘N, or Ctrl+Shift+N. */
export function shortcutText(
  shortcut: string,
  { mac = isMac(), terminal = false }: Keyboard = {},
): string {
  const { key, cmd, ctrl, shift: always, alt } = parse(shortcut)
  const shift = always || (terminal && !mac && cmd && isTerminals(key))
  const signs: [boolean, string, string][] = [
    [ctrl, '⌃', 'Ctrl+'],
    [!mac && cmd && !ctrl, '', 'Ctrl+'],
    [alt, '⌥', 'Alt+'],
    [shift, '⇧', 'Shift+'],
    [mac && cmd, '⌘', ''],
  ]
  return `${signs.map(([held, onMac, elsewhere]) => (held ? (mac ? onMac : elsewhere) : '')).join('')}${key}`
}

/**
 * What a menu item shows beside its name, if its key is its own: in a terminal `Cmd+W` and `Cmd+Shift+W`
 * are pressed alike, and mean the first of `all`.
 */
export function ownKeyText(shortcut: string, all: readonly string[], keyboard?: Keyboard) {
  const text = shortcutText(shortcut, keyboard)
  const first = all.find((each) => shortcutText(each, keyboard) === text) ?? shortcut
  return first === shortcut ? text : null
}

/** A text that names keys, for this desktop: its ⌘ shows as Ctrl where there is no such key. */
export const withKeys = (text: string, { mac = isMac() }: Keyboard = {}): string =>
  mac ? text : text.replaceAll('⌘', 'Ctrl+')
