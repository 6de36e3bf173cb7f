import { expect, test } from 'vitest'
import { matches, ownKeyText, shortcutText, withKeys } from './keys'

/** `C` Ctrl, `M` Meta, `S` Shift, `A` Alt, then the sign typed and where its key lies. */
function pressed(notation: string) {
  const [held = '', key = '', code = ''] = notation.split(' ')
  return {
    key,
    code,
    ctrlKey: held.includes('C'),
    metaKey: held.includes('M'),
    shiftKey: held.includes('S'),
    altKey: held.includes('A'),
  }
}

const linux = { mac: false }
const terminal = { mac: false, terminal: true }
const mac = { mac: true }

test.each([
  ['Cmd+S', 'C s KeyS', linux, true],
  ['Cmd+S', 'M s KeyS', linux, false],
  ['Cmd+S', 'M s KeyS', mac, true],
  ['Cmd+Shift+N', 'CS N KeyN', linux, true],
  ['Cmd+S', 'CS S KeyS', linux, false],
  // In a terminal letters and brackets need Shift as well; the other keys don't.
  ['Cmd+K', 'C k KeyK', terminal, false],
  ['Cmd+K', 'CS K KeyK', terminal, true],
  ['Cmd+[', 'C [ BracketLeft', terminal, false],
  ['Cmd+[', 'CS { BracketLeft', terminal, true],
  ['Cmd+1', 'C 1 Digit1', terminal, true],
  ['Ctrl+`', 'C ` Backquote', terminal, true],
  ['Ctrl+`', 'C ` Backquote', mac, true],
  // A French keyboard has A where others have Q: selecting all must not quit.
  ['Cmd+Q', 'C a KeyQ', linux, false],
  ['Cmd+A', 'C a KeyQ', linux, true],
  // A Russian one has no Latin letters, so the place counts.
  ['Cmd+S', 'C ы KeyS', linux, true],
])('%s by %s (%o): %s', (shortcut, keys, where, expected) => {
  expect(matches(shortcut, pressed(keys), where)).toBe(expected)
})

test('keys are written as people of the desktop write them, and as they work in a terminal', () => {
  expect(shortcutText('Cmd+Shift+N', mac)).toBe('⇧⌘N')
  expect(shortcutText('Cmd+Shift+N', linux)).toBe('Ctrl+Shift+N')
  expect(['Cmd+K', 'Cmd+1', 'Cmd+[', 'Ctrl+`'].map((key) => shortcutText(key, terminal))).toEqual([
    'Ctrl+Shift+K',
    'Ctrl+1',
    'Ctrl+Shift+[',
    'Ctrl+`',
  ])
  expect(withKeys('Done (⌘↵)', linux)).toBe('Done (Ctrl+↵)')
  expect(withKeys('Done (⌘↵)', mac)).toBe('Done (⌘↵)')
})

test('of two menu items that are pressed alike in a terminal, the one that the keys mean shows them', () => {
  const keys = ['Cmd+W', 'Cmd+Shift+W']
  const shown = (where: object) => keys.map((key) => ownKeyText(key, keys, where))
  expect(shown(linux)).toEqual(['Ctrl+W', 'Ctrl+Shift+W'])
  expect(shown(terminal)).toEqual(['Ctrl+Shift+W', null])
  expect(shortcutText('Ctrl+Cmd+F', mac)).toBe('⌃⌘F')
})
