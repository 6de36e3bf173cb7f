/*
 * Checks what a Study's lists show for each item, and that tabs follow when a Study is renamed.
 * Both tests open an app on the same files, the second with one more Study. Lists and tabs are
 * read from the page as plain strings and polled, since they fill in or change some time after the
 * step that causes it.
 */
import { expect, onTestFinished, test } from 'vitest'
import { openFromSidebar, sharedApp } from './harness'

const open = sharedApp()

/**
 * Two Sessions have the id S01, so one of them is listed as a duplicate. The recording lies beside
 * the Session folders, not in one, and is offered to be made into a Session. Its 48,000 bytes are
 * shown as 48 KB, counted in thousands; by 1024 it would be about 47.
 */
const files = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'studies/onboarding/study.yaml': 'id: study-0123456789\nname: Onboarding\n',
  'studies/onboarding/sessions/anna/session.yaml':
    'id: S01\nname: Anna\nattributes:\n  role: Office manager\n  team: 40 people\ndate: 2025-05-12\n',
  'studies/onboarding/sessions/copy-of-anna/session.yaml': 'id: S01\nname: Anna (copy)\n',
  'studies/onboarding/sessions/call with karin.m4a': 'x'.repeat(48_000),
  'studies/onboarding/sources/report/source.yaml':
    'id: src-0123456789\ntitle: Market report\nkind: desk-research\nformat: pdf\ndate: 2025-04-02\n',
  'studies/onboarding/sources/report/source.md': '# Market report\n',
  'studies/onboarding/reports/results/report.md':
    '---\ntitle: Results\nform: deck\ndate: 2025-06-01\nsource: agent\n---\n\n# Results\n',
}

test('a Study’s lists show what each item is, and open it', async () => {
  const app = await open(files)
  onTestFinished(app.quit)
  const { page } = app
  // Makes one string of each row, such as 'Anna | S01 | …', with the buttons included. Icons are
  // left out and empty cells dropped, so no separator stands without a text.
  const rows = (list: string) =>
    page.$$eval(`.qm-list[aria-label="${list}"] > li`, (found) =>
      found.map((row) =>
        [...row.querySelectorAll('.qm-list-cells > :not(.qm-icon), .qm-button')]
          .map((cell) => cell.textContent)
          .filter(Boolean)
          .join(' | '),
      ),
    )
  await openFromSidebar(page, 'Onboarding', 'Sessions')
  await expect
    .poll(() => rows('Sessions'))
    .toEqual([
      expect.stringMatching(/^Anna \| S01 \| Office manager · 40 people \| .*2025.* \| 0 notes/),
      expect.stringMatching(/^Anna \(copy\) \| S01 \| Duplicate of S01 \| .*Give new id$/),
      expect.stringMatching(/^call with karin.m4a \| Not in a Session \| 48 KB \| Make Session…$/),
    ])
  await app.picture('sessions-list')

  await openFromSidebar(page, 'Documents')
  await expect
    .poll(() => rows('Documents'))
    .toEqual([expect.stringMatching(/^Market report \| Desk research \| PDF \| .* \| 0 notes$/)])
  await openFromSidebar(page, 'Reports')
  // The label is matched exactly, and this one is in lower case, unlike the name in the sidebar.
  await expect
    .poll(() => rows('reports'))
    .toEqual([expect.stringMatching(/^Results \| Deck \| .*2025.* \| By the agent$/)])
  await app.picture('reports-list')
  await openFromSidebar(page, 'Datasets')
  await page.locator('::-p-text(No datasets yet)').wait()
  await app.picture('datasets-list')
})

test('a renamed Study’s tabs get its name, also without an id, and the one in front stays whole', async () => {
  // This Study has neither id nor name, so its name comes from its folder: 'visits' is shown as
  // 'Visits', and the new folder gives 'Visits to customers in spring'.
  const app = await open({ ...files, 'studies/visits/study.yaml': 'archived: false\n' })
  onTestFinished(app.quit)
  const { page } = app
  await page.setViewport({ width: 900, height: 650 })
  const tabs = () => page.$$eval('.qm-tabs [role=tab]', (all) => all.map((tab) => tab.textContent))
  await openFromSidebar(page, 'Visits', 'Notes')
  await expect.poll(tabs).toEqual(['Visits', 'Visits · Notes'])
  await page.evaluate(() =>
    quillmoor.workspace.rename('studies/visits', 'studies/visits-to-customers-in-spring'),
  )
  const name = 'Visits to customers in spring'
  await expect.poll(tabs).toEqual([name, `${name} · Notes`])
  // How far the front tab reaches past the strip's right edge: a tab ending at 612 in a strip
  // ending at 640 gives -28. Up to one pixel is let through for rounding.
  const cutOff = () =>
    page.$eval('.qm-tab-front', (tab) => {
      const strip = tab.parentElement?.getBoundingClientRect()
      return tab.getBoundingClientRect().right - (strip?.right ?? 0)
    })
  await expect.poll(cutOff).toBeLessThanOrEqual(1)
})
