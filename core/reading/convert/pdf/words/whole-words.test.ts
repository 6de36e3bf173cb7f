/*
 * Checks how the lines of a paragraph are put together where the upper one ends within a word. The
 * same lines go to wordsOfText, which gathers what a text tells of its hyphens, quotes and dashes,
 * and then to withPartedWords, which drops a hyphen, keeps it or leaves the lines apart. The two
 * tables take a pair of lines alone; in the last test other words of the text decide.
 */
import { expect, test } from 'vitest'
import { withPartedWords } from './whole-words'
import { wordsOfText } from './words-of-text'

test.each([
  ['They are read-', 'only', 'read-only'],
  ['Their read-', 'ability', 'readability'],
  ['We high-', 'lighted it', 'highlighted'],
  ['A semi-', 'structured guide', 'semi-structured'],
  ['In right-', 'to-left scripts', 'right-to-left'],
  ['Das „Start“-', 'Feld', '„Start“-Feld'],
  ['Egy év alatt 31%-', 'ra', '31%-ra'],
  ['Den (Vor-', ')Test', '(Vor-)Test'],
  ['Many and/', 'or few', 'and/or'],
  ['See https://x.org/20', '26/guide.pdf', 'https://x.org/2026/guide.pdf'],
  ['See https:', '//x.org/26', 'https://x.org/26'],
  ['Most nine-', 'year-olds', 'nine-year-olds'],
  ['Oui, peut-', 'être', 'peut-être'],
  ['Scrivono un’e-', 'mail', 'un’e-mail'],
  ['Signalé d’elles-', 'mêmes', 'd’elles-mêmes'],
  ['Se, joka on asunto-', 'osake', 'asunto-osake'],
  ['Estes pediram-', 'lhes', 'pediram-lhes'],
  ['Aujour-', "d'hui", "Aujourd'hui"],
  ['Schritt-', 'für-Schritt', 'Schritt-für-Schritt'],
  ['Сделать по-', 'другому', 'по-другому'],
  ['Czesko-', 'niemiecki', 'Czesko-niemiecki'],
  ["בימים א'–", "ה' בלבד", "א'–ה'"],
  ['המחיר עלה מ-', '₪50', 'מ-₪50'],
  ['بدرجة في و', 'Excel', 'وExcel'],
  ['Write to ann@example.', 'com', 'ann@example.com'],
  ['Write to feedback\u00ad', '@port.org', 'feedback@port.org'],
  ['See https://www.-', 'port.org', 'https://www.port.org'],
  ['See https://example.org/report/', '2024', 'https://example.org/report/2024'],
  ['https://example.org/report/20', '24', 'https://example.org/report/2024'],
  ['See https://', 'example.org/2024', 'https://example.org/2024'],
  ['See https://example.org/vi‐', 'sits/24', 'https://example.org/visits/24'],
  ['Για όλες τις ε-', 'ρωτήσεις', 'ερωτήσεις'],
  ['कुछ माता-', 'पिता', 'माता-पिता'],
  ['സംസാരിക്കുമ്പോ', 'ൾ', 'സംസാരിക്കുമ്പോൾ'],
  ['මෙය ශ්\u200d', 'රද්ධාවෙන්', 'ශ්\u200dරද්ධාවෙන්'],
])('%s %s has %s', (above, line, word) => {
  // With 'TeX' an ordinary hyphen doesn't count as typed, so the words decide; one elsewhere in
  // the word, as in 'to-left', is enough to keep the one at the line's end.
  const [text] = withPartedWords([above, line], wordsOfText([above, line], 'TeX'))
  // What is left of the lower line becomes an entry of its own: 'We high-' and 'lighted it' give
  // 'We highlighted' and 'it'.
  expect(text!.split(' ').at(-1)).toBe(word)
})

test.each([
  ['le « menu » «', 'partition', 'le « menu » «|partition'],
  ['le «menu» «', 'partition', 'le «menu» «partition'],
  ['falló –dos veces–, y –', 'dicen', 'falló –dos veces–, y –dicen'],
  ['failed – twice, and –', 'they say', 'failed – twice, and –|they say'],
  ['a cost–', 'benefit analysis', 'a cost–benefit|analysis'],
  ['Kenttämuistiinpanot', ': Raha ja aika', 'Kenttämuistiinpanot:|Raha ja aika'],
  ['Notes sur les visites', ': les coûts', 'Notes sur les visites|: les coûts'],
])('%s %s keeps the blanks of its quotes and dashes', (above, line, whole) => {
  // A bar shows where two lines remain, which is where a blank belongs.
  expect(withPartedWords([above, line], wordsOfText([above, line])).join('|')).toBe(whole)
})

test('the words of a text tell more of those that its lines part', () => {
  // 'Open-plan' makes 'open' a first half, which speaks for 'open-ended'; 'és' lets 'válasz-' lose
  // its last two signs before 'szon'; 'Führung' has a capital and so says nothing of
  // 'Vor-führung'.
  const lines = [
    'Open-plan offices és auswählen, Information, Audio-Führung',
    'aus-',
    'führlich, Vor-',
    'führung, open-',
    'ended, válasz-',
  ]
  const text = wordsOfText([...lines, 'szon, Informa', 'tion'], 'TeX')
  expect(
    withPartedWords([...lines, 'szon'], text)
      .slice(1)
      .join(' '),
  ).toBe('ausführlich, Vorführung, open-ended, válasszon')
  // Without a hyphen, 'Informa' goes on because the text has 'Information' whole.
  expect(withPartedWords(['Informa', 'tion'], text)).toEqual(['Information'])
})
