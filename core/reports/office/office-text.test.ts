/*
 * Checks that the blank before a headline's last word becomes a no-break space, also across runs,
 * and that two words, a long ending or text without blanks stay unchanged.
 */
import { expect, test } from 'vitest'
import { withoutLoneWord } from './office-text'

test.each([
  [['Costs make people leave'], 'Costs make people~leave'],
  [['Costs make **', 'people', ' leave '], 'Costs make **people~leave '],
  [['Two words'], 'Two words'],
  [
    ['Zu viele Datenschutzgrundverordnungen gelesen'],
    'Zu viele Datenschutzgrundverordnungen gelesen',
  ],
  [['送料が最後に'], '送料が最後に'],
])('%j keeps its last two words together', (texts, kept) => {
  const runs = withoutLoneWord(texts.map((text) => ({ text })))
  // `~` marks the no-break space, which couldn't be told from a blank above.
  expect(runs.map(({ text }) => text).join('')).toBe(kept.replace('~', '\u00a0'))
})
