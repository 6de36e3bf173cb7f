/*
 * Checks what a second press does when the first has already changed the page. Real double clicks
 * test that what opened stays open; for presses that must hit an exact moment, a helper watches
 * the page and presses from within it as soon as something shows. Where work must still be running
 * at the second press, one call of the app is held back and let go later. Before a final reading
 * the tests let the view come to rest, so that a wrong late change would be seen.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { holdBack, openAsAgent, openFromSidebar, pressKeys, sharedApp, viewAtRest } from './harness'

const open = sharedApp()
/**
 * Other views stay in the page but hidden, so nearly all selectors for a view's content start with
 * this.
 */
const VIEW = '.qm-view:not([hidden])'
const STUDY = 'Why teams stall in onboarding'

/** As people do who double-click everything. */
async function twice(page: Page, button: string): Promise<void> {
  const found = await page.waitForSelector(button, { visible: true })
  // Waits before the click, as a button that still moves could be missed by it.
  await viewAtRest(page)
  await found?.click({ count: 2 })
}

test('what a double click opens stays open', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  // It isn't enough that the thing appears, as the second press could close it a moment later. So
  // it is looked for again once the view is at rest. Escape then clears the way for the next case,
  // and the button is given as the message, to tell which case failed.
  const stays = async (button: string, opened: string) => {
    await twice(page, button)
    await page.waitForSelector(opened)
    await viewAtRest(page)
    expect(await page.$(opened), button).not.toBeNull()
    await page.keyboard.press('Escape')
    await page.waitForSelector(opened, { hidden: true })
  }
  await stays('[data-menu="1"]', '.qm-menu')
  await openFromSidebar(page, STUDY)
  await stays(`${VIEW} ::-p-text(Import recording…)`, 'dialog[open]')
  await stays(`${VIEW} ::-p-text(Add document…)`, 'dialog[open]')
  await openFromSidebar(page, 'Synthesis')
  await stays('.qm-action-bar ::-p-text(Export)', '.qm-popover')
  await stays('.qm-finding ::-p-text(Add to insight…)', '.qm-popover')
  await stays('.qm-takeaway ::-p-text(Edit)', '.qm-takeaway [data-editing]')
  await page.locator('.qm-action-bar ::-p-text(Matrix)').click()
  await twice(page, 'td .qm-cell')
  await page.waitForSelector('.qm-cell-evidence')
  await viewAtRest(page)
  expect(await page.$('.qm-cell-evidence')).not.toBeNull()
})

test('a double click on a tag chooses it in the place of another', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  const [insight] = await page.evaluate(() => quillmoor.run('research', 'listInsights'))
  await openAsAgent(page, { view: { id: 'research.insight', ref: insight!.id, title: 'Insight' } })
  const chosen = () =>
    page.$$eval(`${VIEW} [aria-label="Insight type"] [aria-pressed=true]`, (tags) =>
      tags.map((tag) => tag.textContent),
    )
  await expect.poll(chosen).toEqual(['UX issue'])
  // If both presses counted, the second would take off the tag that the first has put on.
  await twice(page, `${VIEW} [aria-label="Insight type"] ::-p-text(Gain)`)
  await expect.poll(chosen).toEqual(['Gain'])
  // The poll above could be content with the moment between the two presses, so the tags are read
  // once more at rest.
  await viewAtRest(page)
  expect(await chosen()).toEqual(['Gain'])
})

test('quick presses that are meant count', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'Interview' } })
  const forward = await page.waitForSelector(`${VIEW} ::-p-text(+5s)`)
  const time = () => page.$eval('video', (video) => video.currentTime)
  // Three presses go 15 seconds forward, and a shorter video would stop them at its end. Until the
  // video is loaded its duration is NaN, which isn't greater than 20, so this also waits for
  // loading.
  await page.waitForFunction(() => document.querySelector('video')!.duration > 20)
  await viewAtRest(page)
  await forward!.click({ count: 3 })
  await expect.poll(time).toBe(15)

  // The first press makes the line the current one.
  await page.locator(`${VIEW} [role=tab] ::-p-text(Transcript)`).click()
  const words = await page.waitForSelector(`${VIEW} [data-line="5"] [data-text]`)
  await viewAtRest(page)
  // A double click selects a word, but the line changes under its first press. The pattern allows
  // only letters from start to end, so an empty selection or one with a space fails.
  await words!.click({ count: 2, offset: { x: 60, y: 10 } })
  expect(await page.evaluate(() => getSelection()!.toString())).toMatch(/^\p{L}+$/u)
})

/**
 * In the moment in which something shows, however slow the machine. It looks from now on, as a press made
 * at once may come before what the page was asked earlier; the function given back tells what was pressed.
 */
async function pressOnce(page: Page, shown: string, place: { x: number; y: number }) {
  // The promise is wrapped in an object, as a bare one would be awaited and nobody could make the
  // first press meanwhile. What comes back is a handle to that object in the page.
  const press = await page.evaluateHandle(
    (shown, { x, y }) => ({
      pressed: new Promise<string>((pressed) => {
        // An observer is called right after the change and before the browser paints, so no press
        // could come sooner. It reacts to changes only: what is shown already isn't noticed before
        // the next one.
        const changes = new MutationObserver(() => {
          if (!document.querySelector(shown)) return
          // Stops looking before it presses, so that what the press changes can't set off another.
          changes.disconnect()
          // Takes whatever lies at the point now, which needn't be what was there when the point
          // was measured.
          const there = document.elementFromPoint(x, y)!
          const press = { bubbles: true, cancelable: true, clientX: x, clientY: y, detail: 1 }
          there.dispatchEvent(new PointerEvent('pointerdown', press))
          there.dispatchEvent(new MouseEvent('click', press))
          pressed(there.textContent)
        })
        // Attributes are watched too, as some of the awaited states are a class or an aria
        // attribute and add no element.
        changes.observe(document.body, { subtree: true, childList: true, attributes: true })
      }),
    }),
    shown,
    place,
  )
  // Waits until the press was made, then tells the text of what it hit.
  return () => press.evaluate(({ pressed }) => pressed)
}

test('the second press doesn’t do the same to what came under the pointer', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  const history = () => page.evaluate(() => quillmoor.history.list())
  // Three changes that can be undone, so that a row above the chosen one has an Undo button as
  // well.
  for (const name of ['One', 'Two', 'Three'])
    await page.evaluate((name) => quillmoor.run('research', 'createStudy', name), name)
  await openAsAgent(page, { view: { id: 'app.history', ref: 'workspace', title: 'History' } })
  const before = (await history()).length

  const undo = await page.waitForSelector('.qm-history li:nth-child(2) ::-p-text(Undo)')
  // Measured before the press, as the row moves away from here.
  const place = await undo!.clickablePoint()
  // Undoing is a change itself and comes in at the top. So the second row becomes the third, and
  // the button of the former first row slides under the pointer.
  const isUndone = '.qm-history li:nth-child(3).qm-undone'
  const pressed = await pressOnce(page, isUndone, place)
  await page.mouse.click(place.x, place.y)
  // It lies on another change's button now.
  expect(await pressed()).toBe('Undo')
  await viewAtRest(page)
  // One more entry, for the one change undone. Had the second press counted, it would have undone
  // a neighbour and made it two.
  expect((await history()).length).toBe(before + 1)
  await undo!.dispose()

  // Of tabs, each press closes one.
  const tabs = () => page.$$eval('.qm-tabs [role=tab]', (all) => all.length)
  for (const path of ['a.md', 'b.md', 'c.md']) {
    await app.write(path, path)
    await openAsAgent(page, { file: path })
  }
  // The history and the three files.
  await expect.poll(tabs).toBe(4)
  const close = await page.waitForSelector('.qm-tab:nth-child(3) .qm-tab-close')
  // Here the second press is meant. It falls on the tab that has moved into the place of the
  // closed one, so four tabs become two.
  await close!.click({ count: 2 })
  await expect.poll(tabs).toBe(2)
})

test('a double click on a Study opens nothing in it', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  const study = await page.waitForSelector(`[role=treeitem] ::-p-text(${STUDY})`)
  const place = await study!.clickablePoint()
  // Opening a Study unfolds it in the tree, and one of its entries comes to lie where the Study's
  // own row was.
  const pressed = await pressOnce(page, '[role=treeitem][aria-expanded=true]', place)
  await page.mouse.click(place.x, place.y)
  expect(await pressed()).toMatch(/Plan|Guide/)
  await page.waitForSelector(`${VIEW} h1 ::-p-text(${STUDY})`)
  await viewAtRest(page)
  // The tab of the Study alone: an entry reached by the second press would have opened another, or
  // taken its place.
  expect(await page.$$eval('.qm-tabs [role=tab]', (tabs) => tabs.length)).toBe(1)
})

test('who goes from word to word in a transcript meets no button that just came', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await page.setViewport({ width: 1440, height: 900 })
  await openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'Interview' } })
  await page.locator(`${VIEW} [role=tab] ::-p-text(Transcript)`).click()
  await page.locator(`${VIEW} .qm-segments ::-p-text(Edit)`).click()
  const lines = `${VIEW} [data-line]`
  await page.waitForSelector(`${lines} textarea`)
  await viewAtRest(page)
  const count = () => page.$$eval(lines, (all) => all.length)
  const before = await count()
  // Both points are measured before the first press, while no line is open yet: 60 pixels in from
  // the left and 12 down from the top of the first two fields.
  const [first, next] = await page.$$eval(`${lines} textarea`, (texts) =>
    texts.slice(0, 2).map((text) => {
      const { left, top } = text.getBoundingClientRect()
      return { x: left + 60, y: top + 12 }
    }),
  )
  // Opening the first line brings buttons to where the next line was. So a press meant for that
  // line's words meets 'Join with next'.
  const pressed = await pressOnce(page, '.qm-edit-line-open', next!)
  await page.mouse.click(first!.x, first!.y)
  expect(await pressed()).toBe('Join with next')
  await viewAtRest(page)
  // Had the press joined the two lines, there would be one less.
  expect(await count()).toBe(before)
})

test('a double click in a menu reaches nothing below it', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, STUDY)
  await page.click('[data-menu="2"]')
  const copy = await page.waitForSelector('.qm-menu ::-p-text(Copy)')
  const { x, y } = await copy!.clickablePoint()
  // What the app does to a text comes as a key without a name: here as soon as the menu has closed, as the
  // real one may take long on a busy machine, and then a press is one of its own.
  await page.evaluate(() => {
    const changes = new MutationObserver(() => {
      if (document.querySelector('.qm-menu')) return
      changes.disconnect()
      // The key event without a name comes first, then the mark on the body for which the press
      // below waits. So the press falls after the key, the order being tested.
      document.body.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }))
      document.body.toggleAttribute('data-copied', true)
    })
    changes.observe(document.body, { subtree: true, childList: true })
  })
  const pressed = await pressOnce(page, '[data-copied]', { x, y })
  await page.mouse.click(x, y)
  // The sidebar row that lay beneath the menu was hit, yet the title below must still be the
  // Study's.
  expect(await pressed()).toMatch('Survey Questions')
  await viewAtRest(page)
  expect(await page.$eval(`${VIEW} h1`, (title) => title.textContent)).toBe(STUDY)
})

test('what is still at work isn’t begun again', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  const reports = () => page.$$eval(`${VIEW} .qm-list button`, (rows) => rows.length)
  await openFromSidebar(page, STUDY, 'Reports')
  await page.waitForSelector(`${VIEW} .qm-list`)
  const before = await reports()
  // Keeps the call at work until goOn, so that both clicks surely come before the report is there.
  const goOn = await holdBack(page, 'createReport')
  const button = await page.waitForSelector(`${VIEW} ::-p-text(New report)`)
  await button!.click()
  await button!.click()
  await goOn()
  await page.waitForSelector(`${VIEW} .qm-report-preview`)
  await page.locator('.qm-tab ::-p-text( · Reports)').click()
  // First waits until a report has come at all. A poll for exactly one more could end before a
  // second one arrives, so the exact count is taken at rest.
  await expect.poll(reports).toBeGreaterThan(before)
  await viewAtRest(page)
  expect(await reports()).toBe(before + 1)
})

test('a tag that is being taken off isn’t put on again', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'Interview' } })
  await page.locator(`${VIEW} .qm-note`).click()
  const remove = await page.waitForSelector(`.qm-note-open .qm-chip-remove`)
  // Read now, as the button goes away together with the tag.
  const name = await remove!.evaluate((button) => button.getAttribute('aria-label'))
  const goOn = await holdBack(page, 'updateNote')
  await remove!.click()
  // The saving is still held back. A press that saw the tag as taken off already and switched it
  // would put it on again.
  await remove!.click()
  await goOn()
  await page.waitForSelector(`${VIEW} [aria-label="${name}"]`, { hidden: true })
  await viewAtRest(page)
  expect(await page.$(`${VIEW} [aria-label="${name}"]`)).toBeNull()
})

test('Enter or Space pressed again in the file picker neither opens another one nor cancels', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  for (const name of ['one.md', 'two.md', 'research plan.md'])
    await writeFile(join(app.home, 'Documents', name), 'Some words about a call')
  await openFromSidebar(page, STUDY)
  const pick = async (name: string) => {
    await page.locator(`${VIEW} ::-p-text(Add document…)`).click()
    await page.locator('.qm-picker ::-p-text(Documents)').click()
    await page.locator(`.qm-picker ::-p-text(${name})`).click()
  }
  // The first is the name of the key for pressing it, the second what a key event in the page
  // carries: for the space bar that is a space.
  for (const [name, key] of [
    ['Enter', 'Enter'],
    ['Space', ' '],
  ] as const) {
    await pick('one.md')
    // Adds the row below to the one that was clicked, which makes the two files that the next
    // dialog speaks of.
    await pressKeys(page, 'Shift+ArrowDown')
    // Enter takes the files from the list itself, while Space needs the button that is to be
    // pressed.
    if (name === 'Space') await page.focus('.qm-picker .qm-button-primary')
    // One comes as soon as the next dialog has the keyboard.
    const third = page.evaluate(
      (key) =>
        new Promise((resolve) =>
          addEventListener('focusin', function look({ target }) {
            if (!(target instanceof HTMLButtonElement) || target.type !== 'submit') return
            // Removed at once, so that a later change of focus sends no further key.
            removeEventListener('focusin', look)
            const again = { key, bubbles: true, cancelable: true }
            // An event whose default was prevented gives false here. So 'ignored' means that the
            // app has caught the key, and 'imports' that it would have worked the button.
            const counts = target.dispatchEvent(new KeyboardEvent('keydown', again))
            resolve(counts ? 'imports' : 'ignored')
          }),
        ),
      key,
    )
    await pressKeys(page, name, name)
    await page.waitForSelector('dialog[open] ::-p-text(Import 2 files)')
    // The second press must not have opened another dialog on top.
    expect(await page.$$('dialog[open]')).toHaveLength(1)
    expect(await third).toBe('ignored')
    await page.keyboard.press('Escape')
  }

  // A plan has no title to type: the next Enter adds it.
  await pick('research plan.md')
  await page.keyboard.press('Enter')
  await page.waitForSelector('dialog[open] [type=submit]:focus')
  await page.keyboard.press('Escape')
})

test('a prompt that ends late closes no other', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  const goOn = await holdBack(page, 'createStudy')
  const ask = async (name: string) => {
    await page.click('[data-menu="1"]')
    await page.locator('.qm-menu ::-p-text(New Study…)').click()
    await page.waitForSelector('.qm-prompt input')
    await page.keyboard.type(name)
  }
  await ask('Slow')
  // Enter starts the creation, which is held back, and Escape closes the prompt while it is still
  // going on.
  await pressKeys(page, 'Enter', 'Escape')
  await page.waitForSelector('.qm-prompt', { hidden: true })
  await ask('Next')
  // The first Study is finished only now, with the prompt for the next one open. Its end must not
  // close that prompt or empty the field.
  await goOn()
  await page.waitForSelector(`${VIEW} h1 ::-p-text(Slow)`)
  await viewAtRest(page)
  expect(await page.$eval('.qm-prompt input', (field) => field.value)).toBe('Next')
  await page.keyboard.press('Escape')
})

test('at a page’s end a Finding stays where it is as its editor closes for a drag', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await openFromSidebar(page, STUDY, 'Synthesis')
  await page.locator('.qm-action-bar ::-p-text(Uncited notes)').click()
  const last = '.qm-findings > li:last-child'
  await page.locator(`${last} ::-p-text(Edit)`).click()
  await page.waitForSelector(`${last} [data-editing]`)
  // With the Finding at the lower edge, the page has little or nothing below it. As the editor
  // closes, the page gets shorter and the browser would have to scroll back, which would move the
  // Finding from under the pointer.
  await page.$eval(last, (item) => item.scrollIntoView({ block: 'end', behavior: 'instant' }))
  // Rounded, as fractions of a pixel don't count as moving.
  const top = () => page.$eval(last, (item) => Math.round(item.getBoundingClientRect().top))
  const before = await top()
  await page.locator('.qm-uncited-card').click()
  await page.waitForSelector(`${last} [data-editing]`, { hidden: true })
  await viewAtRest(page)
  expect(await top()).toBe(before)
})

test('a Note that is dragged from beside an open editor lands where it is let go', async () => {
  const app = await open()
  const { page } = app
  onTestFinished(app.quit)
  await page.setViewport({ width: 1440, height: 1000 })
  await openFromSidebar(page, STUDY, 'Synthesis')
  const drawer = await page.$('.qm-uncited')
  // The drawer may be open already, so the button is pressed only when it isn't there.
  if (!drawer) await page.locator('.qm-action-bar ::-p-text(Uncited notes)').click()
  await page.locator('.qm-findings > li:first-child ::-p-text(Edit)').click()
  await page.waitForSelector('.qm-findings [data-editing]')
  const next = await page.waitForSelector('.qm-findings > li:nth-child(2)')
  await next!.evaluate((item) => item.scrollIntoView({ block: 'center', behavior: 'instant' }))
  await viewAtRest(page)
  // Taken while the editor above is open. The drag closes that editor, and this point must still
  // belong to the second Finding afterwards.
  const { x, y } = await next!.clickablePoint()
  await page.locator('.qm-uncited-card').hover()
  await page.mouse.down()
  // The browser leaves out moves of a drag while it is busy.
  const dragUntil = async (there: string) => {
    // Goes to and fro by one pixel, as a move to the same place would be none, until the awaited
    // state is there.
    for (let at = 0; !(await page.$(there)); at = 1 - at) await page.mouse.move(x + at, y)
  }
  // The two steps are kept apart: first the editor has to close through the drag, and only then is
  // a Finding looked for that is ready to take the Note.
  await dragUntil('.qm-findings:not(:has([data-editing]))')
  await dragUntil('.qm-findings > .qm-drop-over')
  await page.mouse.up()
  // Looked for within the second Finding, so a Note that landed in a neighbour would fail the
  // test.
  await next!.waitForSelector('fieldset.qm-cite-dropped')
})
