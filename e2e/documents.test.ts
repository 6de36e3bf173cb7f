/*
 * Drives the app in a browser page through reading, marking and converting a Document, and checks
 * what the page shows as well as what is stored. Each test opens a Workspace from a map of paths
 * to texts, then goes to its place through the sidebar. The thread through these tests is the
 * anchor: a start and end counted in the Markdown source, while the page shows the rendered text
 * without its signs. Notes, marks, citations and a converted Session must agree on that place.
 * Constants at the top are shared, so a test overrides single files by spreading its own after
 * them.
 */
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { openFromSidebar, sharedApp } from './harness'

const open = sharedApp()

const TEXT = `# Visit

They said the **export** worked, but only *the second* time.

- It takes a morning
- Nobody checks it
`
const FOLDER = 'studies/trips/sources/visit'

/**
 * Paths are relative to the root of the Workspace. The folder `next` needs its one file so that it
 * exists when a test opens it as another Workspace. The ids here are repeated in the tests, in
 * anchors and citations.
 */
const files = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'studies/trips/study.yaml': 'id: study-0123456789\nname: Trips\n',
  'next/notes.md': 'Another Workspace',
  'codebook/codebook.yaml': 'codes:\n  - { id: code-export, name: Exporting, colour: cat-2 }\n',
  [`${FOLDER}/source.yaml`]: 'id: src-0123456789\ntitle: A visit\nkind: field-notes\nformat: md\n',
  [`${FOLDER}/source.md`]: TEXT,
  'studies/trips/sessions/ana/session.yaml': 'id: S01\nname: Ana\n',
  'studies/trips/sessions/ana/notes.yaml':
    'notes:\n  - { id: note-0000000001, anchor: { kind: transcript, start: 65, end: 70 }, text: Gave up, quote: I went home, tags: [] }\n',
}

/** Selects with the mouse, from the start of some words to the end of others. */
async function select(page: Page, from: string, to: string) {
  // Looks for the words inside single text nodes, so words that formatting splits, such as "the
  // export", are not found and throw. The first occurrence in the text wins.
  const [start, end] = await page.evaluate(
    (...words) => {
      const text = document.querySelector('.qm-source-text')!
      return words.map((words, at) => {
        const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT)
        while (walker.nextNode()) {
          const offset = (walker.currentNode as Text).data.indexOf(words)
          if (offset < 0) continue
          const range = document.createRange()
          range.setStart(walker.currentNode, offset)
          range.setEnd(walker.currentNode, offset + words.length)
          const { left, right, top, height } = range.getBoundingClientRect()
          // Half a pixel inside the outer edges: the press lands before the first letter of
          // `from`, and the release behind the last letter of `to`, even when the drag goes
          // upwards.
          return { x: at === 0 ? left + 0.5 : right - 0.5, y: top + height / 2 }
        }
        throw new Error(`No ${words} in the text`)
      })
    },
    from,
    to,
  )
  await page.mouse.move(start!.x, start!.y)
  await page.mouse.down()
  // As a hand does, which the window keeps up with.
  for (let step = 1; step <= 8; step++) {
    // Even steps along a straight line: from 100 to 180 the first step is at 110 and the eighth
    // exactly at 180, so the release happens on the target itself.
    const at = (from: number, to: number) => from + ((to - from) * step) / 8
    await page.mouse.move(at(start!.x, end!.x), at(start!.y, end!.y))
    await page.evaluate(() => new Promise(requestAnimationFrame))
  }
  await page.mouse.up()
}

/**
 * Asks the app rather than reading notes.yaml, so the tests see the Notes with the anchors the app
 * gives them.
 */
const notes = (page: Page) =>
  page.evaluate(
    async () => (await quillmoor.run('research', 'readSourceNotes', 'src-0123456789')).notes,
  )

test('words of a Document are quoted and tagged, and each mark stands on exactly those', async () => {
  const { page, quit } = await open(files)
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Documents', 'A visit')
  await page.waitForSelector('.qm-source-text')

  // Upwards the pointer meets the bar, which stands above the words selected so far.
  await select(page, 'checks', 'said the')
  // The selection runs from the left of "checks" back to the right of "said the", so neither of
  // these words is part of it. Line breaks between blocks are folded into single spaces before
  // comparing.
  await page.waitForSelector('.qm-selection-bar')
  expect(await page.evaluate(() => getSelection()!.toString().replace(/\s+/g, ' '))).toBe(
    ' export worked, but only the second time. It takes a morning Nobody ',
  )
  // A press on selected words would drag them.
  await page.evaluate(() => getSelection()!.removeAllRanges())

  // Across marks and paragraphs, without the characters that make them.
  await select(page, 'export', 'takes a')
  await page.waitForSelector('.qm-selection-bar')
  await page.keyboard.press('h')
  // `#exp` is enough to find the code named Exporting. The Note gets its id as a tag, and the
  // typed `#exp` doesn't stay in the text.
  await page.keyboard.type('Works late #exp')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-source-text mark ::-p-text(export)')
  const [note] = await notes(page)
  // The quote has no Markdown signs, but the anchor counts them. "export" starts at 25, after the
  // 9 characters of the heading and its blank line, 14 of "They said the " and two asterisks;
  // "takes a" ends at 83.
  expect(note).toMatchObject({
    text: 'Works late',
    quote: 'export worked, but only the second time. It takes a',
    tags: ['code-export'],
    anchor: { start: TEXT.indexOf('export'), end: TEXT.indexOf(' morning') },
  })
  // One Note, but five marks: a mark can't reach across the edge of bold or italic text or of a
  // block, so the passage is cut at each of these. The bars show where.
  const marked = await page.$$eval('.qm-source-text mark', (all) =>
    all.map(({ textContent }) => textContent).join('|'),
  )
  expect(marked).toBe('export| worked, but only |the second| time.|It takes a')

  // A click on a paragraph says where the next Note goes.
  await page.locator('.qm-source-text ::-p-text(Nobody checks it)').click()
  await page.keyboard.press('n')
  await page.keyboard.type('Risky')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-note ::-p-text(Risky)')
  // The anchor covers the whole list item without its dash and without the line break that ends
  // the text: 94 to 110, in a text of 111 characters.
  const at = TEXT.indexOf('Nobody')
  expect((await notes(page)).at(-1)?.anchor).toMatchObject({ start: at, end: TEXT.length - 1 })

  // The smallest window, with all that stands around the view.
  await page.setViewport({ width: 900, height: 560 })
  // Both limits matter: the composer must stay wide enough to write in, and its lower edge must
  // not slip below the window's 560 pixels.
  const box = await page.$eval('.qm-composer', (box) => box.getBoundingClientRect().toJSON())
  expect(box.width).toBeGreaterThan(250)
  expect(box.bottom).toBeLessThan(560)
})

test('a summary cites Notes, and each citation leads to its place', async () => {
  const { page, root, quit, read, write } = await open({
    ...files,
    [`${FOLDER}/notes.yaml`]: `notes:\n  - { id: note-0000000002, anchor: { kind: source, source: src-0123456789, start: ${TEXT.indexOf('Nobody')}, end: ${TEXT.length - 1} }, text: Risky, quote: Nobody checks it, tags: [] }\n`,
  })
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Sessions', 'Ana')
  await page.locator('button ::-p-text(Summary)').click()
  await page.locator('.qm-action-bar ::-p-text(Write by hand)').click()

  await page.keyboard.type('She left [[note-0000000002]] and')
  // What was typed ends in "and" without a space, and the saved text has one before the citation,
  // so choosing from the menu adds it. The "!" then shows that the caret stands right behind the
  // citation.
  await page.select('[aria-label="Cite a note"]', 'note-0000000001')
  await page.keyboard.type('!')
  // Looking for a Note in the menu didn't save; going elsewhere does.
  await expect(read('studies/trips/sessions/ana/summary.md')).rejects.toThrow()
  // A press on the heading takes the focus out of the editor, and that is what saves. The evidence
  // list appears after it, so waiting for S01 also makes sure that the file can be read.
  await page.locator('.qm-view:not([hidden]) h1').click()
  await page.waitForSelector('.qm-evidence ::-p-text(S01)')
  expect(await read('studies/trips/sessions/ana/summary.md')).toContain(
    '## Summary\n\n- She left [[note-0000000002]] and [[note-0000000001]]!',
  )

  // Another Workspace opens while somebody writes, and an agent has written too.
  await page.locator('.qm-action-bar ::-p-text(Edit)').click()
  await page.keyboard.type('- Her last word')
  const summary = 'studies/trips/sessions/ana/summary.md'
  await write(
    summary,
    (await read(summary)).replace('## Summary\n', '## Summary\n\n- An agent was here'),
  )
  // The app must have taken in the agent's line before the Workspace changes. Otherwise the test
  // wouldn't show that two known versions are merged.
  await page.waitForFunction(async () =>
    (await quillmoor.run('research', 'readSummary', 'S01')).body.includes('agent'),
  )
  await page.evaluate((root) => quillmoor.workspace.openPath(root), `${root}/next`)
  // Leaving the Workspace has to save the open editor on top of the agent's text, not in place of
  // it. The group with `\n` is needed because a dot doesn't match line breaks.
  expect(await read(summary)).toMatch(/An agent was here(.|\n)*Her last word/)
  await page.evaluate((root) => quillmoor.workspace.openPath(root), root)
  await openFromSidebar(page, 'Sessions', 'Ana')
  await page.locator('.qm-session button ::-p-text(Summary)').click()

  await page.locator('.qm-evidence ::-p-text(A visit)').click()
  await page.waitForSelector('.qm-note-open')
  // The citation of note-0000000002 opens the Document and picks out the one mark that belongs to
  // it. The other citation, S01, leads into the Session instead.
  expect(await page.$eval('.qm-source-text mark.qm-chosen', (mark) => mark.textContent)).toBe(
    'Nobody checks it',
  )
  await page.locator('[role=tab] ::-p-text(Ana · Summary)').click()
  await page.locator('.qm-evidence ::-p-text(S01)').click()
  await page.waitForSelector('.qm-session .qm-note-open ::-p-text(Gave up)')
})

/**
 * Ten turns by two speakers, in the form "Name: words" with blank lines between them, so that the
 * text can be converted.
 */
const talk = 'Ann: And then?\n\nBen: I had to wait.\n\n'.repeat(5)
const talkFiles = {
  [`${FOLDER}/source.yaml`]:
    'id: src-0123456789\ntitle: A visit\nkind: field-notes\nformat: txt\nfile: original.txt\noriginal: talk.txt\n',
  [`${FOLDER}/source.md`]: talk,
  [`${FOLDER}/original.txt`]: talk,
}

/** Gives how many tabs have its name then. */
async function convert(page: Page): Promise<number> {
  await page.locator('.qm-view:not([hidden]) button ::-p-text(Convert to Session…)').click()
  await page.locator('.qm-text-banner .qm-button-primary').click()
  await page.waitForSelector('.qm-session h1 ::-p-text(A visit)')
  // One means that the Session took over the Document's tab, two that the Document kept its own
  // beside it.
  return (await page.$$('.qm-tab-name ::-p-text(A visit)')).length
}

test('a transcript becomes a Session, and a Document again by Undo', async () => {
  const { page, quit } = await open({ ...files, ...talkFiles })
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Documents', 'A visit')
  // The newest entry comes first in the list. An undo is an entry too, so calling this twice in a
  // row brings the Session back.
  const undo = () =>
    page.evaluate(async () => quillmoor.history.undo((await quillmoor.history.list())[0]!.id))
  expect(await convert(page)).toBe(1)
  await undo()
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(Convert to Session…)')
  // Undo is undone, too.
  await undo()
  await page.waitForSelector('.qm-session h1 ::-p-text(A visit)')
  await undo()
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(Convert to Session…)')

  // What is typed there and saved nowhere can still be copied.
  await page.locator('.qm-composer textarea').fill('half a thought')
  // The unsaved words in the composer keep the Document's tab open, so this time there are two.
  expect(await convert(page)).toBe(2)
  expect(await page.$eval('.qm-composer textarea', (box) => box.value)).toBe('half a thought')
  await undo()
  await page.waitForSelector('.qm-view:not([hidden]) ::-p-text(Convert to Session…)')
})

test('another Document that takes a converted one’s folder leaves the Session in its tab', async () => {
  const { page, quit, write } = await open({ ...files, ...talkFiles })
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Documents', 'A visit')
  await convert(page)
  // The folder is the same as before, but the id is another. The tab of the converted Document
  // must stay with its Session and not follow the folder to the newcomer.
  await write(`${FOLDER}/source.yaml`, 'id: src-9876543210\ntitle: Next visit\nkind: field-notes\n')
  await openFromSidebar(page, 'Documents', 'Next visit')
  await page.waitForSelector('.qm-tab-name ::-p-text(Next visit)')
  await page.locator('[role=tab] ::-p-text(A visit)').click()
  await page.waitForSelector('.qm-session:not([hidden]) h1 ::-p-text(A visit)')
})

test('a Note on a row of a transcript’s table stands at its line in the Session', async () => {
  const rows = [
    ['No.', 'Speaker', 'Text'],
    ['1', 'Ann', 'And then?'],
    ['2', 'Ben', 'I had to wait.'],
    ['3', 'Ann', 'For how long?'],
  ]
  // The same rows twice: as a Markdown table, whose ruler comes right after the header, and as
  // CSV. Joining the rows turns each inner array into comma-separated text, which works as long as
  // no cell holds a comma.
  const { page, quit } = await open({
    ...files,
    [`${FOLDER}/source.yaml`]:
      'id: src-0123456789\ntitle: A visit\nkind: field-notes\nformat: csv\nfile: original.csv\noriginal: talk.csv\n',
    [`${FOLDER}/source.md`]: rows
      .map((row, at) => `| ${row.join(' | ')} |\n${at ? '' : '| --- | --- | --- |\n'}`)
      .join(''),
    [`${FOLDER}/original.csv`]: rows.join('\n'),
  })
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Documents', 'A visit')
  await page.locator('.qm-source-text ::-p-text(And then?)').click()
  // The click chose the row of "And then?", and the arrow moves on to the next one, so the Note
  // belongs to Ben's row.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('n')
  await page.keyboard.type('Lost an hour')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-source-text mark ::-p-text(I had to wait.)')
  expect(await page.$$eval('.qm-source-text mark', (all) => all.length)).toBe(3)
  await page.locator('.qm-view:not([hidden]) button ::-p-text(Convert to Session…)').click()
  await page.locator('.qm-text-banner .qm-button-primary').click()
  await page.waitForSelector('.qm-session .qm-note ::-p-text(Line 2)')
})

test('a long Document with 300 Notes leads to each of them', async () => {
  const paragraph = (at: number) =>
    `Paragraph ${at}: ${'they waited for **somebody else** and then it was Monday. '.repeat(5)}`
  const paragraphs = Array.from({ length: 3300 }, (_, at) => paragraph(at))
  const notes = Array.from({ length: 300 }, (_, at) => {
    // Every eleventh paragraph gets a Note, the last one at paragraph 3289. The 2 stands for the
    // blank line between paragraphs: the first ten take 305 characters each and the eleventh 306,
    // so Note 1 starts at 3356.
    const start = paragraphs.slice(0, at * 11).reduce((sum, { length }) => sum + length + 2, 0)
    // Stops before the first asterisks, so the quote is as long in the source as on the page. It
    // holds a colon and a space, which is why it is put in quotation marks in the YAML.
    const quote = `Paragraph ${at * 11}: they waited`
    return `  - { id: note-${String(at).padStart(10, '0')}, anchor: { kind: source, source: src-0123456789, start: ${start}, end: ${start + quote.length} }, text: Number ${at}, quote: "${quote}", tags: [] }\n`
  })
  const { page, quit } = await open({
    ...files,
    [`${FOLDER}/source.md`]: paragraphs.join('\n\n'),
    [`${FOLDER}/notes.yaml`]: `notes:\n${notes.join('')}`,
  })
  onTestFinished(quit)
  await openFromSidebar(page, 'Trips', 'Documents', 'A visit')
  await page.waitForSelector('.qm-source-text mark')
  await page.evaluate(() => document.querySelector<HTMLElement>('.qm-note:last-child')?.click())
  // Having the mark isn't enough: it must lie fully inside the window. Until it exists the
  // function gives undefined, and the wait goes on.
  await page.waitForFunction(() => {
    const mark = document.querySelector('mark.qm-chosen')?.getBoundingClientRect()
    return mark && mark.top > 0 && mark.bottom < innerHeight
  })
})
