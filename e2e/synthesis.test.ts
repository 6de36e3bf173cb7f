/*
 * Drives the Synthesis view in a browser page and checks what it shows and what reaches the
 * study's files. Clicks and keys play the researcher; writing to the files, or calling
 * `quillmoor.run` in the page, plays the agent. The first test is one long session on the sample
 * study, where later steps lean on the cards, viewport and focus that earlier ones left, so their
 * order matters. The later tests open small Workspaces of their own, given as a map from path to
 * text. What arrives late is polled for or awaited by selector.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import {
  fill,
  holdBack,
  openAsAgent,
  openFromSidebar,
  pressKeys,
  sharedApp,
  viewAtRest,
} from './harness'

const open = sharedApp()

test('Findings are edited, cited and laid out, and the agent’s changes meanwhile stay', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Synthesis')
  await page.waitForSelector('.qm-finding .qm-chip-evidence')
  await app.picture('synthesis')

  // The Markdown files behind the cards. Writing here goes round the app, which has to notice the
  // change by itself.
  const folder = join(
    app.home,
    'Documents/Quillmoor Sample/studies/why-teams-stall-in-onboarding/synthesis/findings',
  )
  // Read before anything is added, so `ids.length` stays the count at the start. The first two
  // cards are then addressed by id and not by place, which keeps the selectors on the same cards
  // when the list grows.
  const ids = await page.$$eval('[data-finding]', (items) =>
    items.map((item) => (item as HTMLElement).dataset.finding),
  )
  const file = join(folder, `${ids[0]}.md`)
  const [finding, next] = ids.map((id) => `[data-finding="${id}"]`) as [string, string]
  // A locator waits until its target is visible and has stopped moving before it clicks, which
  // matters here because cards shift while editors open and close. The text may be a part of what
  // the element says.
  const press = (selector: string, text: string) =>
    page.locator(`${selector} ::-p-text(${text})`).click()

  // A double click adds one, and what is typed at once is its headline.
  const add = await page.waitForSelector('.qm-action-bar ::-p-text(Add finding)')
  // Two presses in quick succession must not give two Findings; the count of `ids.length + 1`
  // further down settles that. There is no wait before the typing, so letters would be lost if the
  // headline field took the keyboard late.
  await add?.click({ count: 2 })
  await page.keyboard.type('People leave early')
  const headline = await page.waitForSelector('[data-finding] [aria-label=Headline]')
  expect(await headline?.evaluate((field) => (field as HTMLInputElement).value)).toBe(
    'People leave early',
  )
  // Beside its fields too, the undo key takes back nothing that was saved before.
  const tag = await page.waitForSelector('.qm-finding-editor ::-p-text(Positive)')
  // Focused and not clicked, so that the keyboard is on a button, where the undo key has no text
  // to work on. If the key then fell through to the app's own history, it would take back the
  // Finding just added, and the count below would be `ids.length`.
  await tag?.evaluate((text) => text.closest('button')?.focus())
  await page.keyboard.press('Space')
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  await page.keyboard.up('Control')
  await page.keyboard.press('Escape')
  await page.waitForSelector('[data-finding] [aria-label=Headline]', { hidden: true })
  await expect.poll(() => page.$$('[data-finding]')).toHaveLength(ids.length + 1)

  // The agent adds to the narrative while the researcher mends the headline.
  await press(finding, 'Edit')
  await fill(page, `${finding} [aria-label=Headline]`, 'Teams wait for one person')
  await app.picture('finding-editor')
  // A press between the fields doesn't leave the editor.
  await press(finding, 'Not applicable')
  // Written while the editor holds an unsaved headline. Done must therefore save that headline
  // without putting back the narrative as it was when the editor opened; the two waits after it
  // look for one change each.
  await writeFile(file, `${await readFile(file, 'utf8')}\nThe agent’s own sentence.\n`)
  await press(finding, 'Done')
  await page.waitForSelector(`${finding} ::-p-text(Teams wait for one person)`)
  await page.waitForSelector(`${finding} ::-p-text(The agent’s own sentence.)`)

  // The card whose button is pressed stays under the pointer while the editor above it closes.
  await press(finding, 'Edit')
  // The editor has to be up, and the view at rest, before the next press. Otherwise the cards
  // could be moving for another reason than the one under test, the first editor closing above the
  // second card.
  await page.waitForSelector(`${finding} textarea`)
  // What is cited there comes a moment later, and moves the cards below.
  await viewAtRest(page)
  await press(next, 'Edit')
  // An empty headline must not cost the researcher the narrative. Opening the other card's editor
  // leaves this one without Done, and the text is then expected on the card.
  await fill(page, `${next} [aria-label=Headline]`, '')
  await fill(page, `${next} textarea`, 'Typed before there was a headline.')
  await press(finding, 'Edit')
  await page.waitForSelector(`${next} ::-p-text(Typed before there was a headline.)`)
  await press(finding, 'Cancel')

  // What the agent writes under an open editor outlives it.
  const summary = join(folder, '../summary.md')
  await press('.qm-takeaway', 'Edit')
  await page.waitForSelector('.qm-takeaway textarea')
  // The takeaway's editor is open and untouched here. The second wait for its textarea checks that
  // the change on disk doesn't close it, and Done must not write the older text over the agent's
  // line.
  await writeFile(summary, `${await readFile(summary, 'utf8')}\nThe agent’s takeaway.\n`)
  await page.waitForSelector('.qm-takeaway textarea')
  await press('.qm-takeaway', 'Done')
  await page.waitForSelector('.qm-takeaway ::-p-text(The agent’s takeaway.)')

  // A Note is typed by name to its end: others that begin like it aren't cited in passing.
  await page.evaluate(async () => {
    const anchor = { kind: 'transcript', start: 1, end: 2 } as const
    // The two texts are alike up to their last word, so while "Never mind " is being typed both of
    // them fit. A list that cited on each change would cite one on the way to the other.
    for (const text of ['Never mind one', 'Never mind two'])
      await quillmoor.run('research', 'createNote', 'S02', { anchor, text })
  })
  await press(next, 'Edit')
  const cite = `${next} [aria-label="Cite supporting evidence"]`
  await expect
    .poll(async () => {
      // The list is focused anew in each try before it is read, so the poll doesn't rely on
      // options being filled in while the keyboard is elsewhere.
      await page.focus(cite)
      return page.$eval(cite, (list) => list.textContent)
    })
    .toContain('Never mind two')
  const cited = () => page.$$eval(`${next} .qm-cited-item`, (items) => items.length)
  // Counted before typing, because the card may have evidence already. One more afterwards means
  // that the second Note was cited and the first wasn't.
  const already = await cited()
  await page.keyboard.type('Never mind two')
  await page.keyboard.press('Tab')
  await page.waitForSelector(`${next} .qm-cited-item [aria-label$="Never mind two"]`)
  expect(await cited()).toBe(already + 1)
  // Nothing moves in an open list while the agent writes.
  await page.focus(cite)
  await page.keyboard.press('ArrowDown')
  const offered = () => page.$eval(cite, (list) => list.textContent)
  const asOpened = await offered()
  await page.evaluate(async () => {
    const anchor = { kind: 'transcript', start: 0, end: 1 } as const
    await quillmoor.run('research', 'createNote', 'S01', { anchor, text: 'Put above them' })
  })
  // That something does not change can't be polled for, since the first look would already
  // succeed. Half a second gives the new Note time to arrive; after Escape it has to show up,
  // which proves that it was held back and not lost.
  await wait(500)
  expect(await offered()).toBe(asOpened)
  await page.keyboard.press('Escape')
  await expect.poll(offered).toContain('Put above them')
  await press(next, 'Cancel')

  // Opened again, a list doesn't begin with what it offered last: a press would meet another item.
  const insights = () =>
    page.$eval(`${finding} ::-p-text(Add to insight…)`, async (text) => {
      // The click and the reading happen in one call inside the page, frame by frame, so the first
      // filled list is what comes back. Separate calls from the test could arrive after a stale
      // list had been put right.
      text.closest('button')?.click()
      for (;;) {
        await new Promise(requestAnimationFrame)
        const items = document.querySelectorAll('.qm-add-to-insight .qm-menu-item')
        // A single item doesn't count as the filled list yet, so the loop goes on to the next
        // frame.
        if (items.length > 1) return [...items].map((item) => item.textContent)
      }
    })
  const known = (await insights()).length
  await page.keyboard.press('Escape')
  await page.evaluate(() => quillmoor.run('research', 'createInsight', { statement: 'They ask' }))
  // The exact length matters: a menu that first showed its former items would give `known` and not
  // `known + 1`.
  expect(await insights()).toHaveLength(known + 1)
  await page.keyboard.press('Escape')

  // A Note dragged from the drawer is cited as the researcher says.
  await press('.qm-action-bar', 'Uncited notes')
  await page.waitForSelector('.qm-uncited-card')
  await app.picture('synthesis-drawer')

  // With both docks open in a small window, the Findings stay beside or above it.
  await page.setViewport({ width: 900, height: 700 })
  await app.picture('synthesis-drawer-small')
  // Hidden parts measure 0 by 0 and would pull both minimums down, so they are left out before the
  // sizes are compared.
  const sizes = await page.$$eval('.qm-view-columns > *', (parts) =>
    parts
      .filter((part) => part.checkVisibility())
      .map(({ clientWidth, clientHeight }) => [clientWidth, clientHeight] as const),
  )
  expect(Math.min(...sizes.map(([width]) => width))).toBeGreaterThan(280)
  expect(Math.min(...sizes.map(([, height]) => height))).toBeGreaterThanOrEqual(199)
  // Back to a wide window, because the steps below go on in the same page.
  await page.setViewport({ width: 1440, height: 900 })
  const chips = () => page.$$eval(`${finding} .qm-evidence`, (found) => found.length)
  const before = await chips()
  await page.evaluate((target) => {
    // One DataTransfer serves the three events, so what the card puts in at dragstart is there to
    // be read at the drop. The events bubble to reach listeners further up, and are cancelable
    // because a drop target accepts by preventing the default.
    const dataTransfer = new DataTransfer()
    const send = (selector: string, type: string) =>
      document
        .querySelector(selector)
        ?.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
    send('.qm-uncited-card', 'dragstart')
    send(target, 'dragover')
    send(target, 'drop')
  }, finding)
  // The drop alone doesn't cite; the role is asked for afterwards, and the chip is counted once it
  // has been given.
  await press('.qm-cite-dropped', 'Contradicts')
  await expect.poll(chips).toBe(before + 1)

  await press('.qm-action-bar', 'Matrix')
  await page.locator('.qm-cell-supports').click()
  await page.waitForSelector('.qm-cell-evidence .qm-chip-evidence')
  // The keyboard starts on the button in the row's heading. Two steps right and one down lead from
  // row 1, column 1 to row 2, column 3, and `nth-child(3)` counts the heading cell as the first.
  await page.focus('.qm-matrix tbody tr:first-child button')
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowDown'] as const)
    await page.keyboard.press(key)
  const cell = await page.$('.qm-matrix tbody tr:nth-child(2) td:nth-child(3) button')
  expect(await cell?.evaluate((button) => button === document.activeElement)).toBe(true)

  // From a pressed cell Tab goes on to its evidence; a Finding shown in the document has the keyboard.
  const focused = (selector: string) =>
    page.evaluate((selector) => document.activeElement?.closest(selector) !== null, selector)
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-matrix [aria-pressed=true]:focus')
  await page.keyboard.press('Tab')
  expect(await focused('.qm-cell-evidence')).toBe(true)
  // Enter on what Tab reached closes the evidence, and the keyboard must return to the cell it
  // came from. The arrow keys below count on that: two steps left end on the heading of row 2,
  // whose Enter shows the second Finding.
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-cell-evidence', { hidden: true })
  expect(await cell?.evaluate((button) => button === document.activeElement)).toBe(true)
  await app.picture('matrix')
  for (const key of ['ArrowLeft', 'ArrowLeft', 'Enter'] as const) await page.keyboard.press(key)
  await expect.poll(() => focused('[data-finding]:nth-child(2)')).toBe(true)
})

test('a Finding far down is in sight once it is shown, however long those above are', async () => {
  // The ids run from f-0000000000 to f-0000000039, and summary.md lists them in that order, so the
  // thirtieth card is f-0000000029. The narrative is 50 characters repeated 40 times, which puts
  // 29 texts of 2,000 characters above it.
  const ids = Array.from({ length: 40 }, (_, n) => `f-${`${n}`.padStart(10, '0')}`)
  const narrative = 'They wait for an hour, and nobody tells them why. '.repeat(40)
  const finding = (id: string) => `---\nid: ${id}\n---\n\n# They wait\n\n${narrative}\n`
  const folder = 'studies/calls/synthesis'
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    'studies/calls/sessions/kim/session.yaml': 'id: S01\nname: Kim\n',
    [`${folder}/summary.md`]: `---\nfindings: [${ids.join(', ')}]\n---\n`,
    ...Object.fromEntries(ids.map((id) => [`${folder}/findings/${id}.md`, finding(id)])),
  })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Calls', 'Synthesis')
  await page.locator('.qm-action-bar ::-p-text(Matrix)').click()
  await page.locator('.qm-matrix tbody tr:nth-child(30) th button').click()
  const shown = await page.waitForSelector('[data-finding]:nth-child(30)')
  // Being in the document isn't enough, and scrolling may take a while, so its place in the
  // viewport is polled.
  await expect.poll(() => shown?.isIntersectingViewport()).toBe(true)

  // Who writes in one goes on there when the agent shows another.
  await page.locator('[data-finding]:nth-child(30) ::-p-text(Edit)').click()
  // The agent shows the first Finding while the thirtieth is being edited. The first gets its
  // mark, yet the field in the thirtieth must still have the keyboard.
  const view = { id: 'research.synthesis', ref: 'study-0123456789', title: 'Calls' }
  await openAsAgent(page, { view, at: { time: 0, note: ids[0]! } })
  await page.waitForSelector('[data-finding]:first-child.qm-focused')
  expect(await page.$('[data-finding]:nth-child(30) input:focus')).not.toBeNull()
})

test('evidence taken off is off once the editor is left, and the last Note cited can still be turned', async () => {
  const finding = 'studies/calls/synthesis/findings/f-0000000001.md'
  // Text and id are the same, so a Note can be recognised by its id wherever its text is shown.
  const note = (id: string) =>
    `  - { id: ${id}, text: ${id}, tags: [], anchor: { kind: transcript, start: 0, end: 1 } }\n`
  const app = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    'studies/calls/sessions/kim/session.yaml': 'id: S01\nname: Kim\n',
    'studies/calls/sessions/kim/notes.yaml': `notes:\n${note('note-0000000001')}${note('note-0000000002')}`,
    [finding]:
      '---\nid: f-0000000001\nevidence:\n  - { type: transcript-note, v: 1, id: note-0000000001, role: supports }\n---\n\n# They wait\n\nSo they say [[note-0000000002]]\n',
  })
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, 'Calls', 'Synthesis')
  // Cited in the text alone.
  await page.waitForSelector('[data-finding] .qm-cited ::-p-text(S01 “note-0000000002”)')
  const begin = async () => {
    // Used twice below. It waits for a cited item, so the second round also proves that Escape in
    // the first one brought the evidence back.
    await page.locator('[data-finding] ::-p-text(Edit)').click()
    await page.waitForSelector('.qm-cited-item')
  }
  const takeOff = async () => {
    await begin()
    // It moves while the editor comes up, and a press beside it takes nothing off.
    await page.locator('.qm-cited-item [aria-label=Remove]').click()
    await page.waitForSelector('.qm-cited-item', { hidden: true })
    // The button that was pressed disappears with its item. The keyboard has to land inside the
    // editor again, or the Escape that follows would go elsewhere.
    await page.waitForSelector('.qm-finding-editor:focus-within')
  }
  // Reads the saved file. The `[[note-0000000002]]` in the narrative has no `id: ` before it and
  // doesn't count, so the result is empty once the evidence entry is gone.
  const cited = async () => [...(await app.read(finding)).matchAll(/id: (note-.*) }/g)].join()

  // Whichever way it is left: the pressed button is gone.
  await takeOff()
  await page.keyboard.press('Escape')
  await page.waitForSelector('.qm-finding-editor', { hidden: true })
  await takeOff()
  // Unlike Escape, a press outside the editor keeps what was done in it, so here the removal
  // reaches the file.
  await page.locator('.qm-view:not([hidden]) h1').click()
  await expect.poll(cited).toBe('')

  await page.locator('[data-finding] ::-p-text(Edit)').click()
  for (const text of ['note-0000000001', 'note-0000000002']) {
    await page.locator('[aria-label="Cite supporting evidence"]').wait()
    await page.focus('[aria-label="Cite supporting evidence"]')
    await page.select('[aria-label="Cite supporting evidence"]', text)
  }
  // The Workspace has two Notes, and with both cited there is nothing left to offer. A disabled
  // list can't keep the keyboard, so Enter has to reach the item cited last and turn it from
  // supports to contradicts.
  await page.waitForSelector('[aria-label="Cite supporting evidence"]:disabled')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.qm-cited-item ::-p-text(contradicts)')
  await pressKeys(page, 'Control+Enter')
  // The dot doesn't match a line break, so the two entries must stand on lines that follow each
  // other, in the order they were cited, with just the second one turned.
  await expect
    .poll(() => app.read(finding))
    .toMatch(/note-0000000001, role: supports }\n.*note-0000000002, role: contradicts }/)
})

// Each row gives the name for the title, the part of the view, the command whose save is held
// back, and the file it ends up in.
test.each([
  ['Key takeaway', '.qm-takeaway', 'writeKeyTakeaway', 'summary.md'],
  ['Finding', '[data-finding]', 'updateFinding', 'findings/f-0000000001.md'],
])('what is typed into a %s while it is being saved is saved, too', async (_, part, save, file) => {
  const { page, read, quit } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    'studies/calls/synthesis/summary.md': 'They wait.\n',
    'studies/calls/synthesis/findings/f-0000000001.md': '# Slow\n\nThey wait.\n',
  })
  onTestFinished(quit)
  await openFromSidebar(page, 'Calls', 'Synthesis')
  await page.locator(`${part} ::-p-text(Edit)`).click()
  const goOn = await holdBack(page, save)
  // Leaving the field for a button starts a save. The second round types while the first save is
  // still held, so "They wait." has to grow to "They wait. So long that they go." with neither
  // piece lost.
  for (const words of [' So long', ' that they go.']) {
    await page.focus(`${part} textarea`)
    // Focus alone doesn't say where the cursor stands, and the words have to go at the end.
    await pressKeys(page, 'Control+End')
    await page.keyboard.type(words)
    await page.focus('.qm-view:not([hidden]) .qm-action-bar button')
  }
  await goOn()
  await expect
    .poll(() => read(`studies/calls/synthesis/${file}`))
    .toContain('They wait. So long that they go.')
  await page.waitForSelector(`${part} textarea`, { hidden: true })
})
