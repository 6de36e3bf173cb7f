/*
 * Feeds small drawings to `drawsTooMuch`: some multiply when their references are followed, others
 * are merely long. The limit is 10,000 drawn elements or twenty for each element written,
 * whichever is more.
 */
import { expect, test } from 'vitest'
import { drawsTooMuch } from './heavy-drawing'

const svg = (...inside: string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${inside.join('')}</svg>`

/** Each part shows the one before it ten times. */
const nested = (show: (id: string) => string, part = 'g') =>
  svg(
    '<rect id="a0" width="1" height="1"/>',
    ...Array.from({ length: 9 }, (_, n) => {
      // Nine levels of ten make a billion rectangles out of about a hundred elements, so the limit
      // here is 10,000.
      return `<${part} id="a${n + 1}">${show(`a${n}`).repeat(10)}</${part}>`
    }),
    show('a9'),
  )

const points = (each: (n: number) => string) => Array.from({ length: 20_000 }, (_, n) => each(n))

// Many uses of many: 40,002 elements allow 800,040 drawn ones, but each use draws about 20,000, so
// some forty uses exceed that. The chart of points has 20,003 elements and draws only one more for
// each use, about 40,000 against a limit of 400,060.
test.each([
  ['nested uses', nested((id) => `<use href="#${id}"/>`), true],
  ['the same, written otherwise', nested((id) => `<x:use xlink:href = '&#35;${id}'/>`), true],
  ['nested patterns', nested((id) => `<rect fill="url(#${id})"/>`, 'pattern'), true],
  [
    'many uses of many',
    svg('<g id="all">', ...points(() => '<path/>'), '</g>', ...points(() => '<use href="#all"/>')),
    true,
  ],
  [
    'one inside as a picture',
    svg(
      `<image href="data:image/svg+xml;base64,${btoa(nested((id) => `<use href="#${id}"/>`))}"/>`,
    ),
    true,
  ],
  ['elements in an entity', `<!DOCTYPE svg [<!ENTITY a "<g/>">]>${svg('&a;')}`, true],
  ['one that shows itself', svg('<g id="a"><use href="#a"/></g>'), false],
  [
    'a chart of many points',
    svg('<defs><path id="m"/></defs>', ...points((n) => `<use href="#m" x="${n}"/>`)),
    false,
  ],
  [
    'a chart of many circles',
    svg(
      '<clipPath id="c"><rect/></clipPath>',
      ...points(() => '<g clip-path="url(#c)"><circle r="1"/></g>'),
    ),
    false,
  ],
  ['names of an editor', `<!DOCTYPE svg [<!ENTITY ns "http://ns.example/">]>${svg('<g/>')}`, false],
])('%s', (_, drawing, tooMuch) => {
  expect(drawsTooMuch(drawing)).toBe(tooMuch)
})
