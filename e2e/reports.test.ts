/*
 * Opens a report, goes through its preview as a document and as a deck, and exports it as a PDF.
 * The preview is an iframe, so the tests reach into it through its frame, while the buttons for
 * form, brand and export are in the page around it. The first test uses the workspace that the app
 * opens with; the other two write theirs from one shared set of files, in which the last replaces
 * the report. Each has its app quit when it is finished.
 */
import { copyFile, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, onTestFinished, test } from 'vitest'
import { pdfText } from '../core/reading/convert/pdf/drawn/pdf-extractor'
import { dropFiles, fill, openFromSidebar, pressKeys, sharedApp } from './harness'

const open = sharedApp()

test('a report is previewed in its brand, and its links stay inside the preview', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Reports')
  await page.locator('.qm-list button').click()
  // Fetches the frame anew each time, since a change of the report may put another iframe in the
  // place of the last, and a kept one would no longer be the one shown.
  const preview = async () => {
    const frame = await page.waitForSelector('.qm-report-preview iframe')
    return (await frame?.contentFrame())!
  }
  await (await preview()).waitForSelector('body')
  await app.picture('report')

  // It is read with the keyboard as every page is, and the window's keys hold there too.
  const place = async () => (await preview()).evaluate(() => scrollY)
  await expect
    .poll(async () => {
      // Pressed again in each round, so a press that comes before the frame takes keys does no
      // harm.
      await page.keyboard.press('PageDown')
      return place()
    })
    .toBeGreaterThan(0)
  await pressKeys(page, 'Control+k')
  await page.waitForSelector('.qm-palette input')
  await page.keyboard.press('Escape')

  // The preview is a page of its own, and the drop the window's.
  await dropFiles(page, RECORDING)
  await page.waitForSelector('.qm-import')
  await page.keyboard.press('Escape')
  await page.waitForSelector('.qm-import, .qm-drop-hint', { hidden: true })
  await page.locator('.qm-report [aria-label=Form] ::-p-text(Deck)').click()
  await expect
    .poll(async () => (await preview()).$$eval('.slide', (slides) => slides.length))
    .toBeGreaterThan(3)
  await app.picture('report-deck')
  // What a slide shows begins below its heading.
  const holes = await (await preview()).$$eval('.slide__head + .slide__body', (bodies) =>
    bodies.map((body) => {
      // The gap above the first element as a share of the body's height: 8 of 500 pixels are 0.016
      // and pass, 10 are 0.02 and fail.
      const top = body.firstElementChild!.getBoundingClientRect().top
      return (top - body.getBoundingClientRect().top) / body.clientHeight
    }),
  )
  expect(Math.max(...holes)).toBeLessThan(0.02)

  // A page that changes takes the place of the one being read, where that was.
  await (await preview()).evaluate(() => scrollTo(0, 700))
  // The set stays in the page and is filled there frame by frame; the handle only reads it. It
  // keeps each state once, in the order seen, so a single frame of the new page at its top would
  // add "document at 0" and break the exact list expected below.
  const seen = await page.evaluateHandle(() => {
    const seen = new Set<string>()
    const look = () => {
      for (const frame of document.querySelectorAll<HTMLIFrameElement>('.qm-report-preview iframe'))
        if (getComputedStyle(frame).visibility === 'visible') {
          const { document: page, scrollY } = frame.contentWindow!
          seen.add(`${page.querySelector('.slide') ? 'deck' : 'document'} at ${scrollY}`)
        }
      requestAnimationFrame(look)
    }
    look()
    return seen
  })
  await page.locator('.qm-report [aria-label=Form] ::-p-text(Document)').click()
  await expect
    .poll(() => seen.evaluate((all) => [...all]))
    .toEqual(['deck at 700', 'document at 700'])
  await page.locator('.qm-report [aria-label=Form] ::-p-text(Deck)').click()

  // A foreign address goes nowhere, and a section is scrolled to.
  await (await preview()).evaluate(() => {
    document.body.insertAdjacentHTML(
      'afterbegin',
      '<a id="away" href="https://example.org/">away</a><a id="to" href="#section-2">to</a>',
    )
    document.getElementById('away')?.click()
    document.getElementById('to')?.click()
  })
  // Slides are still found only if the click on the foreign link did not lead the preview away.
  await expect
    .poll(async () => (await preview()).evaluate(() => document.querySelectorAll('.slide').length))
    .toBeGreaterThan(3)

  await page.locator('.qm-report ::-p-text(Edit brand)').click()
  await fill(page, '[aria-label="Hex colour"]', '0a7d55')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-sample-page iframe')
  await expect.poll(() => app.output()).not.toContain('Error')
  await app.picture('brand')
})

const RECORDING = fileURLToPath(new URL('../resources/sample/team-lead.mp4', import.meta.url))
/**
 * The note spans one second, from 4 to 5, and the report shows it in a section of its own. The 300
 * sentences before that section push it off the first page in print.
 */
const FILES = {
  '.quillmoor/workspace.json': '{ "id": "ws-1", "format": 1 }',
  'studies/fees/study.yaml': 'id: study-aaaaaaaaaa\nname: Fees\n',
  'studies/fees/sessions/ana/session.yaml':
    'id: S01\nname: Ana\nrecording: { file: recording.mp4, kind: video, duration: 20 }\n',
  'studies/fees/sessions/ana/transcript.yaml': 'session: S01\nsegments: []\n',
  'studies/fees/sessions/ana/notes.yaml':
    'notes:\n  - id: note-aaaaaaaaaa\n    anchor: { kind: transcript, start: 4, end: 5 }\n    text: ""\n    quote: Too dear.\n    tags: [code-clip]\n',
  'studies/fees/reports/readout/report.md': `---
title: Fees
form: document
---

- They leave [→](#they-leave)

${'A long account of it. '.repeat(300)}

---

## They leave

[[note-aaaaaaaaaa]]
`,
}

test('a clip plays in the preview; the printed document names the pages its links lead to', async () => {
  const app = await open(FILES)
  const { page } = app
  onTestFinished(app.quit)
  await copyFile(RECORDING, join(app.root, 'studies/fees/sessions/ana/recording.mp4'))
  await openFromSidebar(page, 'Fees', 'Reports')
  await page.locator('.qm-list button').click()
  const frame = await (await page.waitForSelector('.qm-report-preview iframe'))?.contentFrame()
  const length = () => frame?.$eval('video', (video) => Math.round(video.duration))
  // Rounded, the clip lasts 3 seconds though its note spans 1, so it reaches beyond the note by
  // about 2 in all.
  await expect.poll(length).toBe(3)

  await page.locator('.qm-report ::-p-text(Export)').click()
  await page.locator('::-p-text(PDF…)').click()
  // The home has no Downloads: Enter counts once the dialog shows where it saves instead.
  await page.waitForSelector('dialog[open] ::-p-text(Research)')
  await page.keyboard.press('Enter')
  await page.waitForSelector('::-p-text(with 1 clip in “fees clips” next to it)')
  await app.picture('report-saved')
  // The note starts at 4, which the file name has as 0.04 and the printed page as 0:04.
  expect(await readdir(join(app.home, 'fees clips'))).toEqual(['Clip 1 - S01 0.04.mp4'])
  const { pages } = await pdfText(await readFile(join(app.home, 'fees.pdf')))
  const words = pages.map((items) => items.map(({ text }) => text).join(' '))
  // Pages count from 1: found at index 2, the clip is on page 3, and the first page must say p. 3.
  // Not found gives -1 + 1 = 0, which the next check refuses, as it does page 1.
  const there = words.findIndex((text) => text.includes('Clip 1 · S01, 0:04')) + 1
  expect(there).toBeGreaterThan(1)
  expect(words[0]).toContain(`p. ${there}`)
})

test('a slide on which a chart would cover the table below it is told of', async () => {
  // The later entry for report.md wins over the one in FILES. Its two sections are told of as
  // slides 2 and 3: the first has one chart, the second two charts and a table of nine rows.
  const app = await open({
    ...FILES,
    'studies/fees/analyses/steps/analysis.yaml': `id: an-aaaaaaaaaa
outputs:
  - { id: qr-aaaaaaaaaa, kind: chart, title: Left, files: [outputs/left.svg] }
  - { id: qr-bbbbbbbbbb, kind: table, title: Steps, files: [outputs/steps.csv] }
`,
    'studies/fees/analyses/steps/outputs/left.svg':
      '<svg xmlns="http://www.w3.org/2000/svg" width="700" height="400"><rect width="700" height="400"/></svg>',
    'studies/fees/analyses/steps/outputs/steps.csv': `Step,n\n${'Pay,1\n'.repeat(9)}`,
    'studies/fees/reports/readout/report.md':
      '---\nform: deck\n---\n## Left\n\n[[qr-aaaaaaaaaa]]\n\n---\n\n## Both\n\n[[qr-aaaaaaaaaa qr-aaaaaaaaaa qr-bbbbbbbbbb]]\n',
  })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Fees', 'Reports')
  await page.locator('.qm-list button').click()
  await page.waitForSelector(
    "::-p-text(Slide 3 doesn't fit, even set smaller: the chart runs into)",
  )
  // Checked only after the message on slide 3 has come, as before that it would also hold for a
  // report not yet looked at.
  expect(await page.$("::-p-text(Slide 2 doesn't fit)")).toBeNull()
})
