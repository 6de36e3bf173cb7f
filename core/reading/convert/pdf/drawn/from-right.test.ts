/*
 * Turns strings written as they are seen, from left to right, into pieces and checks the order in
 * which a line from the right is read.
 */
import { expect, test } from 'vitest'
import { signPiece, textOfPieces } from './from-right'

/** What was drawn first is in the second place, in its order; all else from left to right. */
const read = (seen: string, first = ''): string =>
  textOfPieces(
    Array.from(seen, (sign, at) =>
      signPiece(sign, first.includes(sign) ? first.indexOf(sign) - first.length : at),
    ),
    true,
  )

// '.1' is turned round, while '1.' already has the form of a list's label and stays. Beside
// Hebrew, 97-22 is kept whole; beside Arabic letters the stroke parts 56-16 into two numbers, read
// as 16-56. 'Hello (there).' has only Latin letters and stays, but the « that ends 'Zoom«' rules
// that out.
test.each([
  ['.םולש', 'שלום.'],
  ['.22–94 םולש', 'שלום 94–22.'],
  ['97-22 םולש', 'שלום 97-22'],
  ['2024- םולש', 'שלום 2024-'],
  ['56-16 نيب', 'بين 16-56'],
  ['%62 نم', 'من 62%'],
  ['%62', '62%'],
  ['Emma ³۔64 فرص', 'صرف 64۔³ Emma'],
  ['.1', '1.'],
  ['1.', '1.'],
  [':Facebook (Meta) םולש', 'שלום Facebook (Meta):'],
  ['(ףוס םולש)', '(שלום סוף)'],
  [')ףוס םולש(', '(שלום סוף)'],
  ['²51% םולש', 'שלום 51%²'],
  ['51%² םולש', 'שלום 51%²'],
  ['Hello (there).', 'Hello (there).'],
  ['= 48) and paid 25 euros.', '= 48) and paid 25 euros.'],
  ['٤٫٥ نم', 'من ٤٫٥'],
  ['.)56–23', '23–56).'],
  ['Dr.-ב', 'ב-Dr.'],
  ['Dr. Smith םולש', 'שלום Dr. Smith'],
  ['روا Zoom، Excel نم', 'من Zoom، Excel اور'],
  ['Excel ،Zoom نم', 'من Zoom، Excel'],
  ['UX Lab,-ב', 'ב-UX Lab,'],
  ['1,-ל םולש', 'שלום ל-1,'],
  ['2022-10--מ', 'מ-2022-10-'],
  ['.(Zoom) 10:34 םולש', 'שלום 10:34 (Zoom).'],
  ['iOS לע Android )Version 5( םולש', 'שלום (Version 5) Android על iOS'],
  ['Zoom«', '«Zoom'],
  ['יל םיאתמ Miro (beta)«', '«Miro (beta) מתאים לי'],
  ['19, Excel-ו', 'ו-19, Excel'],
  ['COVID-و ةجردب', 'بدرجة وCOVID-'],
  ['³«.םולש', 'שלום.»³'],
])('%s reads as %s', (seen, text) => {
  expect(read(seen)).toBe(text)
})

// Signs in the second argument get places below zero: '2' gets −3, before 'Android' at 0, so the
// two swap. In the last case the comma gets −6 and '2' only −4, so the name stays in front.
test('what was drawn first of two that look the same either way comes first', () => {
  expect(read('Android (2.0) םולש')).toBe('שלום Android (2.0)')
  expect(read('Android (2.0) םולש', '2.0')).toBe('שלום (2.0) Android')
  expect(read('םולש :Quist, C. (2016)', ',.2016')).toBe('Quist, C. (2016): שלום')
})
