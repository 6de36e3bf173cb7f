/*
 * Checks that form answers are read in the right place among the printed text. Hand-made items and
 * notes go through withFormAnswers, and pageLines then turns the result into the lines that are
 * compared. The parts of a form are stacked in many orders, so that each must keep its answers
 * beside different neighbours.
 */
import { expect, test } from 'vitest'
import { shortTexts } from '../../../../../test/short-texts'
import { pageLines } from '../printed-lines'
import { type PdfNote, withFormAnswers } from './pdf-answers'

/**
 * Five units a letter let places be counted: 19 letters from x 50 end at 145.
 */
const printed = (text: string, x: number, y: number, endsLine = true) => ({
  text,
  x,
  y,
  width: text.length * 5,
  size: 10,
  endsLine,
})
const field = (fieldValue: string, rect: PdfNote['rect'], more = {}): PdfNote => ({
  subtype: 'Widget',
  rect,
  fieldValue,
  ...more,
})
/**
 * Ticked means that the field's value equals its export value.
 */
const box = (x: number, y: number, isTicked: boolean) =>
  field(isTicked ? 'Yes' : 'Off', [x, y, x + 10, y + 10], { checkBox: true, exportValue: 'Yes' })

/** A part of a form whose lowest line stands at `y`, and how it reads. */
const PARTS: Record<string, (y: number) => [ReturnType<typeof printed>[], PdfNote[], string[]]> = {
  words: (y) => [
    [printed('Thank', 50, y, false), printed(' ', 75, y, false), printed('you', 80, y)],
    [],
    ['Thank you'],
  ],
  // The question's height, y + 37.5, lies over the field's top at y + 30, so the answer gets lines
  // of its own.
  above: (y) => [
    [printed('What did you do?', 50, y + 35)],
    [field('I gave up\nthere', [50, y, 300, y + 30])],
    ['What did you do?', 'I gave up', 'there'],
  ],
  left: (y) => [[printed('Name:', 50, y)], [field('Bo', [200, y - 4, 300, y + 14])], ['Name: Bo']],
  // The field's middle, 85, is equally far from the blanks around the underscores; the first wins,
  // so 25 precedes them.
  within: (y) => [
    [printed('I am ____ years old', 50, y)],
    [field('25', [75, y - 4, 95, y + 14])],
    ['I am 25 ____ years old'],
  ],
  // The second box's middle, 120, falls into the wide gap from 107 to 137, where the text is
  // parted.
  boxes: (y) => [
    [printed('Very easy      Very hard', 62, y)],
    [box(50, y, false), box(115, y, true)],
    ['☐ Very easy ☒ Very hard'],
  ],
}

test('each answer stands where it was given', () => {
  const names = Object.keys(PARTS)
  for (const order of shortTexts(['0', '1', '2', '3', '4'], 4)) {
    const parts = [...order].map((at, index) => PARTS[names[Number(at)]!]!(700 - 50 * index))
    // Notes come reversed, since their order must not matter.
    const items = withFormAnswers(
      parts.flatMap(([lines]) => lines),
      parts.flatMap(([, notes]) => notes).reverse(),
    )
    const read = pageLines(items, 0).map(({ text }) => text)
    expect(read, order).toEqual(parts.flatMap(([, , lines]) => lines))
  }
})

test('a form that nobody filled in stays as it was printed', () => {
  const items = [printed('Yes', 62, 700)]
  // Without a tick or text there is no answer, and the very same array comes back.
  expect(withFormAnswers(items, [box(50, 700, false), field('', [50, 600, 90, 620])])).toBe(items)
})

test('a Hebrew line has its answers where they are read', () => {
  const line = (text: string, x: number, y: number) => ({
    ...printed(text, x, y),
    isFromRight: true,
  })
  const items = withFormAnswers(
    [line('שם:', 485, 700), line('אני בן ____ שנים', 420, 650)],
    [field('דנה', [300, 696, 400, 714]), field('25', [445, 646, 465, 664])],
  )
  expect(pageLines(items, 0).map(({ text }) => text)).toEqual(['שם: דנה', 'אני בן 25 ____ שנים'])
})
