import { HighlightStyle, syntaxHighlighting } from '@codemirror/language'
import type { Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { tags } from '@lezer/highlight'

const box = EditorView.theme({
  '&': {
    height: '100%',
    color: 'var(--qm-ink)',
    backgroundColor: 'var(--qm-bg-view)',
    fontSize: 'var(--qm-text-ui)',
  },
  '.cm-scroller': { fontFamily: 'var(--qm-font-mono)', lineHeight: '1.65' },
  '.cm-content': {
    padding: 'var(--qm-space-3) 0',
    caretColor: 'var(--qm-accent)',
    // The browser's own, which doesn't show, would go on blinking.
    caretAnimation: 'manual',
  },
  '.cm-line': { padding: '0 var(--qm-space-4)' },
  '&.cm-focused': { outline: 'none' },
  '.cm-cursor, .cm-dropCursor': { borderLeft: '2px solid var(--qm-accent)' },
  // Blinks for some seconds after a key: for as long as it does, the whole window is drawn again.
  '&.cm-focused > .cm-scroller > .cm-cursorLayer': { animationIterationCount: '8' },
  '&.cm-focused > .cm-scroller > .cm-selectionLayer .cm-selectionBackground, .cm-selectionBackground, .cm-content ::selection':
    { backgroundColor: 'var(--qm-selection) !important' },
  '.cm-activeLine': {
    backgroundColor: 'color-mix(in srgb, var(--qm-bg-sunken) 60%, transparent)',
  },
  '&.qm-selecting .cm-activeLine': { backgroundColor: 'transparent' },
  '.cm-searchMatch, .cm-selectionMatch': { backgroundColor: 'var(--qm-cat-6-tint)' },
  // What was found last is selected too, and shows so.
  '.cm-searchMatch.cm-searchMatch-selected': { backgroundColor: 'transparent' },
  '.cm-gutters': {
    paddingLeft: 'var(--qm-space-2)',
    border: 'none',
    color: 'var(--qm-ink-disabled)',
    backgroundColor: 'var(--qm-bg-view)',
  },
  '.cm-lineNumbers .cm-gutterElement': { minWidth: '44px', padding: '0 5px 0 0' },
  '.cm-activeLineGutter': { color: 'var(--qm-ink-2)', backgroundColor: 'transparent' },
})

// Where two hold, as for the marks of a heading, the later one wins.
const colours = HighlightStyle.define([
  { tag: [tags.processingInstruction, tags.monospace], color: 'var(--qm-cat-5-fg)' },
  { tag: [tags.operator, tags.punctuation, tags.separator], color: 'var(--qm-ink-2)' },
  { tag: tags.emphasis, color: 'var(--qm-ink)', fontStyle: 'italic' },
  { tag: tags.strong, color: 'var(--qm-ink)', fontWeight: '600' },
  { tag: tags.heading, color: 'var(--qm-ink)', fontWeight: '600' },
  { tag: tags.heading1, color: 'var(--qm-ink)', fontWeight: '600', fontSize: '1.15em' },
  { tag: [tags.link, tags.url], color: 'var(--qm-accent)' },
  {
    tag: [tags.propertyName, tags.definition(tags.propertyName)],
    color: 'var(--qm-cat-2-fg)',
  },
  { tag: tags.keyword, color: 'var(--qm-cat-3-fg)' },
  { tag: [tags.string, tags.special(tags.string)], color: 'var(--qm-cat-4-fg)' },
  { tag: [tags.number, tags.bool, tags.null, tags.atom], color: 'var(--qm-cat-1-fg)' },
  { tag: tags.variableName, color: 'var(--qm-ink)' },
  { tag: tags.function(tags.variableName), color: 'var(--qm-cat-6-fg)' },
  { tag: [tags.comment, tags.meta], color: 'var(--qm-ink-3)', fontStyle: 'italic' },
])

/** The window's colours; they follow the system by themselves. */
export const editorTheme: Extension = [box, syntaxHighlighting(colours)]
