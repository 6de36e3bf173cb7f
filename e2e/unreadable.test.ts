/*
 * Breaks YAML files on disk while someone types in the app, and checks that the open page keeps
 * its content and the typed text, names the file at fault and recovers once it is mended. The one
 * test goes from a Study's file to the codebook, and then starts the app again on the same home
 * folder.
 */
import { expect, onTestFinished, test } from 'vitest'
import { openFromSidebar, startApp } from './harness'

const CODEBOOK = `codes:
  - id: code-0123456789
    name: Trust
    definition: Whom people believe.
`
const STUDY = 'id: study-0123456789\nname: Onboarding\n'
const FILES = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'codebook/codebook.yaml': CODEBOOK,
  'studies/onboarding/study.yaml': STUDY,
  'studies/onboarding/plan/plan.md': '# Plan\n\nWhy they stop.\n',
}

test('a page whose file doesn’t parse stays as it was, with all that is typed, and says which and why', async () => {
  const app = await startApp({ files: FILES })
  const { page } = app
  onTestFinished(app.quit)
  const see = (text: string) => page.locator(`.qm-views ::-p-text(${text})`).wait()
  const gone = (text: string) =>
    page.waitForFunction((text) => !document.body.textContent?.includes(text), {}, text)

  await openFromSidebar(page, 'Onboarding', 'Plan')
  await page.locator('.cm-line ::-p-text(Why they stop.)').click()
  await page.keyboard.press('End')
  // Not awaited yet: 34 characters at 50 ms each take about 1.7 seconds, so the broken file
  // arrives in the middle of the typing.
  const typing = page.keyboard.type(' And who helps them then, and how.', { delay: 50 })
  await app.write('studies/onboarding/study.yaml', 'id: study-0123456789\nname: Onboarding\narch')
  await typing
  await see('studies/onboarding/study.yaml can')
  await see('Line 3: This line is no "key: value"')
  await app.picture('unreadable-study')
  await app.write('studies/onboarding/study.yaml', STUDY)
  await gone('study.yaml can')
  await expect
    .poll(() => app.read('studies/onboarding/plan/plan.md'))
    .toContain('Why they stop. And who helps them then, and how.')

  // What belongs to the Study goes on while its file is mended.
  await openFromSidebar(page, 'Codebook')
  await app.write('studies/onboarding/study.yaml', `${STUDY}arch`)
  await see('study.yaml can')
  await page.locator('::-p-text(New code)').click()
  await page.keyboard.type('Time', { delay: 50 })
  await page.keyboard.press('Enter')
  await expect
    .poll(() => app.read('studies/onboarding/codebook.yaml').catch(() => ''))
    .toContain('Time')
  await app.write('studies/onboarding/study.yaml', STUDY)
  await gone('study.yaml can')

  await page.locator('::-p-text(New code)').click()
  await page.keyboard.type('Effort', { delay: 50 })
  await app.write('codebook/codebook.yaml', `${CODEBOOK}  - id: co`.replace('id: co', 'id'))
  await see('codebook/codebook.yaml can')
  await see('Whom people believe.')
  await app.picture('unreadable-codebook')
  // Typed without another click: the input must have kept both its text and the keyboard through
  // the error.
  await page.keyboard.type(' it takes', { delay: 50 })
  expect(
    await page.$eval('.qm-views input:focus', (field) => (field as HTMLInputElement).value),
  ).toBe('Effort it takes')

  // Opened anew, there is nothing to show from before.
  await app.end()
  const next = await startApp({ home: app.home })
  onTestFinished(next.quit)
  await openFromSidebar(next.page, 'Codebook')
  await next.page.locator("::-p-text(This can't be read now)").wait()
  await next.picture('unreadable-anew')
  // An unreadable codebook must not pass for an empty one.
  expect(await next.page.$('::-p-text(No codes yet)')).toBeNull()
})
