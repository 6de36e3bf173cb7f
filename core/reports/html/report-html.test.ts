/*
 * Renders small reports to HTML and searches the result for pieces of markup, so only the quoted
 * pieces are fixed. The shared parts below are never changed; each test spreads them into new
 * objects and passes these through `report`. The tests cover how slides are laid out by content,
 * how a printed clip is placed in a document, and how names end up in markup and in the style
 * sheet.
 */
import { expect, test } from 'vitest'
import { BUILT_IN_BRAND } from '../model/default-brand'
import { fontStack } from '../model/fonts'
import type { FindingPart, QuotePart, ReportModel, ReportPart } from '../model/report-model'
import { reportHtml } from './report-html'

const text = (markdown: string): ReportPart => ({ kind: 'text', markdown })
const finding: FindingPart = {
  kind: 'finding',
  headline: 'They <leave>',
  count: '5/8 sessions',
  n: 5,
  of: 8,
  who: ['S01'],
  exceptions: ['S02'],
  support: [],
  severity: null,
}
/**
 * `n` is the clip's number: it shows in the caption as "Clip 3" and is the key under which the
 * printed picture is looked up.
 */
const clip = { note: 'note-a', media: '/a', kind: 'audio', start: 0, end: 2, at: 1, n: 3 } as const
const quote: QuotePart = {
  kind: 'quote',
  quote: 'I “left”.',
  text: '',
  who: '',
  at: '1:02',
  note: 'note-a',
}
/**
 * Each argument is one section, in order, so the third gets the id `section-3`.
 */
const report = (...sections: ReportPart[][]): ReportModel => ({
  title: 'Fees',
  subtitle: '',
  form: 'deck',
  date: null,
  brand: null,
  language: 'en',
  study: 'Checkout',
  sessions: 1,
  sections,
  leftOut: new Map(),
  problems: [],
  warnings: [],
  questionsLeftOut: [],
  look: BUILT_IN_BRAND,
  logo: null,
})
/**
 * Cuts off the head, whose style sheet holds the same class names the tests look for. Line breaks
 * go because `.*` in a pattern does not cross them.
 */
const body = (html: string) => html.slice(html.indexOf('<body')).replace(/\n/g, '')

test('slides get the layout that fits what they hold', () => {
  const html = body(
    reportHtml(
      report(
        [text('# Why\n\n## A *reason*'), { ...finding, repeats: true }, quote],
        [{ kind: 'question', n: 2, text: 'Who?', findings: 1 }],
        [{ kind: 'clip', kicker: 'Fees', quote: { ...quote, clip } }],
      ),
    ),
  )
  // The `#` heading moves to the slide's head, while the `##` one stays in the left half. With
  // `repeats` set, the finding shows its figure and exceptions but not its headline.
  expect(html).toContain(
    '<section class="slide slide--split" id="section-1"><div class="slide__inner"><header class="slide__head"><h2>Why</h2></header><div class="slide__body split"><div class="split__main"><h3>A <em>reason</em></h3><div class="finding finding--titled"><p class="finding__figure"><span class="finding__n">5</span><span class="finding__of">of 8 sessions</span></p><div class="finding__body"><p class="finding__note">Except S02</p></div></div></div>',
  )
  expect(html).toContain('<p class="kicker">Checkout · 1 session</p>')
  expect(html).toMatch(/slide--chapter" id="section-2".*Answered by 1 Finding</)
  // The accent `#2b4c7e` goes into the address without its `#`, which would start a fragment
  // there. The empty `who` reads "Unattributed", and section 3 carries slide number 4.
  expect(html).toMatch(
    /slide--clip" id="section-3".*waveform\?colour=2b4c7e.*Clip 3 · Unattributed, 1:02.*<span class="slide__n">4</,
  )
})

test('printed clips are pictures, and a document puts them below their words', () => {
  const model: ReportModel = { ...report([{ ...quote, clip }]), form: 'document' }
  const html = body(reportHtml(model, new Map([[3, 'data:image/png;base64,AA']])))
  expect(html).toContain(
    '<div class="clip clip--print clip--audio"><img src="data:image/png;base64,AA" alt="Clip 3"><span class="clip__caption">▶︎ Clip 3 · Unattributed, 1:02</span></div>',
  )
  expect(html).not.toContain('quillmoor-media')
  // A phone's: as a page of its own it would leave the one before half empty.
  const png = (width: number, height: number) => {
    // A PNG keeps its width at byte 16 and its height at byte 20, both big-endian, so 24 bytes are
    // enough to state a size. The rest stays zero.
    const head = Buffer.alloc(24)
    head.writeUInt32BE(width, 16)
    head.writeUInt32BE(height, 20)
    return new Map([[3, `data:image/png;base64,${head.toString('base64')}`]])
  }
  // 9 by 16 is upright and goes beside the words; 16 by 9 goes below them. The closing quote in
  // the second check proves that no further class follows.
  expect(body(reportHtml(model, png(9, 16)))).toContain('"quote quote--clip quote--beside"')
  expect(body(reportHtml(model, png(16, 9)))).toContain('"quote quote--clip"')
})

test('no name that people chose can run or restyle the page', () => {
  // Tries to end the style sheet, start a script, and then close a quoted CSS string and the block
  // around it.
  const bad = '</style><script>alert(1)</script>"; } body { display: none'
  const look = {
    ...BUILT_IN_BRAND,
    footer: bad,
    fonts: { heading: `A\n${bad}`, body: '-x; } * {' },
  }
  const model = { ...report([finding, text(bad)]), title: bad, study: bad, look }
  // Both forms are needed: they build their bodies separately, and only a document writes the
  // footer into its style sheet.
  for (const form of ['deck', 'document'] as const) {
    const html = reportHtml({ ...model, form })
    expect(html).not.toContain('<script')
    // The single match is the page's own closing tag.
    expect(html.match(/<\/style>/g)).toHaveLength(1)
    expect(html).toContain('They &lt;leave&gt;')
  }
  expect(fontStack('-x; } * {', 'serif')).toBe('"-x; } * {", serif')
  // This name stands for a whole list of system fonts, and the fallback asked for gives way to
  // `sans-serif`.
  expect(fontStack('system ui', 'serif')).toBe(
    '-apple-system, "Segoe UI", "Helvetica Neue", "Arial", sans-serif',
  )
})
