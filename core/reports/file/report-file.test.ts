/*
 * Checks how the text of a `report.md` is read: its parts, comments, front matter, citations,
 * section links and image paths. Most cases are pairs of a short text and its expected reading,
 * with parsed parts flattened to one string each by `shown`. Only the image test needs real files,
 * since it has to follow a symbolic link.
 */
import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { shortTexts } from '../../../test/short-texts'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { type ParsedPart, parseReport, reportMeta } from './parse-report'
import { reportCitations, reportImages, UNCLOSED, unwrap } from './scan-report'
import { sectionAnchor, sectionAnchors } from './section-anchors'
import { studyImage } from './study-images'

/** `cite note-a = first second` and so on, one line a part. */
const shown = (part: ParsedPart): string => {
  // Line breaks inside Markdown become `/`, so a part stays on one line and blank lines show as
  // `//`.
  const { kind } = part
  if (kind === 'image') return `image ${part.caption}: ${part.src}`
  if (kind === 'questions') return `questions ${part.ids.join(' ')}`
  if (kind !== 'cite') return `${kind} ${part.markdown.replaceAll('\n', '/')}`
  return `cite ${part.id}${part.translation === undefined ? '' : ` = ${part.translation}`}`
}

// An action line can turn out to be plain text only when a later line is read, so many
// combinations of lines are tried instead of a few chosen ones.
test('whatever stands below “What to do:”, no line of it is lost', () => {
  const lines = ['What to do:\n', '\n', '- a\n', 'b\n', '## c\n', '| d |\n', '[[f-e]]\n']
  for (const text of shortTexts(lines, 4)) {
    const parts = parseReport(text).sections.flatMap((section) => section.parts)
    // Puts back what parsing takes off, the label of an action and the brackets of a citation, so
    // that the parts can be joined into the source again.
    const read = parts.map((part) =>
      part.kind === 'action'
        ? `What to do: ${part.markdown}`
        : part.kind === 'cite'
          ? `[[${part.id}]]`
          : shown(part).slice('text '.length),
    )
    // Slashes go as well as blanks, because `shown` writes them for line breaks; none of the
    // source lines has one.
    expect(read.join('').replace(/[\s/]/g, '')).toBe(text.replace(/\s/g, ''))
  }
})

test.each([
  ['[[rq-a]]', ['cite rq-a']],
  ['## Ask\n[[rq-a]]\n\n[[rq-b rq-c]]', ['text ## Ask', 'questions rq-a rq-b rq-c']],
  ['[[rq-a f-b]]', ['cite rq-a', 'cite f-b']],
  ['[[note-a]]\n\n> first\n> second\n\n> later', ['cite note-a = first second', 'text > later']],
  ['[[note-a;note-b]]\n> text', ['cite note-a', 'cite note-b', 'text > text']],
  ['[[note-a]]\nSo.\n> text', ['cite note-a', 'text So./> text']],
  ['[[note-a see]]', ['text [[note-a see]]']],
  ['What to do: fix\nthe label\n[[f-a]]\nnow', ['action fix/the label', 'cite f-a', 'text now']],
  ['**What to do:** fix', ['action fix']],
  ['__what to do: fix__', ['action __fix__']],
  [
    '**What to do:**\n\n- Fix the label.\n- Tell them.\n\nSo.',
    ['action - Fix the label./- Tell them.', 'text So.'],
  ],
  ['So.\n\n**What to do:**\n\n## Next', ['text So.', 'text **What to do:**//## Next']],
  ['![A chart](<my chart (1).png> "Big")', ['image A chart: my chart (1).png']],
  ['- one\n- two\n- ', ['text - one/- two']],
  ['See ![A chart](a.png)', ['text See ![A chart](a.png)']],
  [
    '```\n[[note-a]]\n---\n![](a.png)\n~~~\n[[f-a]]',
    ['text ```/[[note-a]]/---/![](a.png)/~~~', 'cite f-a'],
  ],
])('%j reads as %j', (markdown, parts) => {
  // Two lines of empty front matter, a separator and a blank line put the Markdown on the fifth
  // line. The separators around it would open empty sections, which must vanish, and the `\r\n`
  // breaks must leave no `\r` behind.
  const { sections } = parseReport(
    `---\n---\n---\n\n${markdown.replaceAll('\n', '\r\n')}\n\n---\n---\n`,
  )
  expect(sections.map((section) => section.parts.map(shown))).toEqual([parts])
  expect(sections[0]?.line).toBe(5)
})

test('comments stay with those who write the report', () => {
  // The `---` inside the comment must not end a section, while the one after it does. The second
  // section still starts at 8, because a removed comment keeps its line breaks. Comments within
  // code are text and stay.
  const text =
    '# Why? <!-- rq-why -->\n<!-- not yet\n\n---\n[[f-gone]]\n-->\n---\n`<!-- a -->`\n```\n<!-- b -->\n```'
  expect(parseReport(text).sections).toEqual([
    { line: 1, parts: [{ kind: 'text', markdown: '# Why?' }] },
    { line: 8, parts: [{ kind: 'text', markdown: '`<!-- a -->`\n```\n<!-- b -->\n```' }] },
  ])
  expect(reportCitations(text)).toEqual([])
})

// Values that don't fit fall back: `Deck` is not `deck`, so the form is `document`, and `soon` is
// no date. An empty `date` gives way to `written`, and front matter that can't be read leaves the
// title empty.
test.each([
  ['form: Deck\ndate: soon\n', { form: 'document', date: null, language: 'en', brand: null }],
  [
    'form: deck\ndate: 2026-09-20T10:00\nlanguage: pt-BR',
    { form: 'deck', date: '2026-09-20', language: 'pt-br' },
  ],
  ['date:\nwritten: 2026-09-20\nbrand: " acme "', { date: '2026-09-20', brand: 'acme' }],
  ['title: [broken', { title: '' }],
])('the front matter %j reads as %j', (front, meta) => {
  expect(reportMeta(`---\n${front}\n---\n`)).toMatchObject(meta)
})

test('citations are found with their lines, broken ones too', () => {
  const body =
    'As [[note-a, note-b]] say [[x]]\n[[f-a]]\nSo [[note-c\nnote-d]] and [[note-e\n\nno]] more'
  expect(reportCitations(`---\na: 1\n---\n${body}`)).toEqual(
    [
      ['note-a', 4],
      ['note-b', 4],
      ['x', 4],
      ['f-a', 5, true],
      ['note-c', 6],
      ['note-d', 6],
      [UNCLOSED, 7],
      [UNCLOSED, 9],
    ].map(([id, line, block = false]) => ({ id, line, block })),
  )
  // Joins only the citation that closes; the one broken by a blank line stays as written.
  expect(unwrap(body)).toContain('So [[note-c note-d]] and [[note-e\n\n')
  // `block` is true just for an image alone on its line.
  expect(
    reportImages('![a](b.png)\nand ![c](d.png) ![e](f.png)').map(({ src, block }) => [src, block]),
  ).toEqual([
    ['b.png', true],
    ['d.png', false],
    ['f.png', false],
  ])
})

test('links lead to the first section of a title', () => {
  expect(sectionAnchor('Paying took **18 s** less')).toBe('paying-took-18-s-less')
  // The first section has no heading and takes its title from the question it cites. `Results`
  // comes twice, and its anchor keeps leading to section 1, not 3.
  const parsed = parseReport('[[rq-a]]\n\n---\n\n## Results\n---\n# Café — 結果\n\n---\n## Results')
  expect(sectionAnchors(parsed, new Map([['rq-a', { text: 'Why do they leave?' }]]))).toEqual({
    titles: ['Why do they leave?', 'Results', 'Café — 結果', 'Results'],
    anchors: new Map([
      ['why-do-they-leave', 0],
      ['results', 1],
      ['cafe-結果', 2],
    ]),
  })
})

test('a report shows images of its Study and no others', async () => {
  const root = await temporaryFolder()
  const report = 'studies/s/reports/r'
  await mkdir(join(root, report, 'images'), { recursive: true })
  await writeFile(join(root, 'private.png'), 'secret')
  await writeFile(join(root, report, 'images/my chart.png'), 'chart')
  // The link's own path lies within the Study, so only following it to its target shows that it
  // leads out.
  await symlink(join(root, 'private.png'), join(root, report, 'link.png'))
  const place = async (src: string) => {
    const placed = await studyImage(root, report, src)
    return 'problem' in placed ? placed.problem : placed.path
  }
  // An encoded blank and a plain one must find the same file.
  expect(await place('images/my%20chart.png')).toBe(`${report}/images/my chart.png`)
  expect(await place('images/my chart.png')).toBe(`${report}/images/my chart.png`)
  // Three steps up from the report is `studies`, so this would reach into a neighbouring Study.
  expect(await place('../../../other/x.png')).toContain('is outside the Study')
  expect(await place('https://example.org/x.png')).toContain('is not in the Study')
  expect(await place('x.bmp')).toContain('is not an image a report shows')
  expect(await place('x.png')).toMatch(/^there is no studies\/s\/reports\/r\/x\.png\./)
  expect(await place('link.png')).toContain('leads outside the Study')
})
