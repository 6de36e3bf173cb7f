/*
 * Searches the Notes of the sample Study, opens the one that is found at its place, and then goes
 * on to the Machine Room by keyboard. The total of notes is matched as any number, so the sample
 * may grow.
 */
import { expect, onTestFinished, test } from 'vitest'
import { fill, openFromSidebar, pressKeys, startApp } from './harness'

test('all Notes of a Study are found as one types, and lead to their moment', async () => {
  const app = await startApp()
  const { page } = app
  onTestFinished(app.quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await openFromSidebar(page, 'Why teams stall in onboarding', 'Notes')
  const title = () => page.$eval('.qm-study-notes h1', (heading) => heading.textContent)
  await expect.poll(title).toMatch(/^\d+ notes$/)
  await app.picture('study-notes')

  // Capitals and a double space: the search must ignore case and look for the words, not for this
  // exact string.
  await fill(page, '[aria-label="Search notes and quotes"]', 'CERTIFICATE  issue')
  await expect.poll(title).toMatch(/^1 of \d+ notes$/)
  await app.picture('study-notes-found')
  // Needs no text to pick the card, as the search has left just one.
  await page.locator('.qm-note-card').click()
  await page.waitForSelector('.qm-note-open ::-p-text(certificate)')

  await pressKeys(page, 'Control+6')
  await page.locator('::-p-text(Machine Room)').click()
  await page.locator('.qm-link ::-p-text(Open the Codebook)').wait()
  await app.picture('machine-room')
})
