/*
 * Starts the real app on very large files and times what a person would notice: opening a text, a
 * letter appearing, and frames while a terminal is busy. One app and one page serve all steps,
 * which run in order, each opening its own view. Clocks for letters and frames run inside the
 * page, so the way to the browser and back is not counted. For these the slowest tenth is left
 * out, and the figure goes to `compare` instead of `measure`.
 */
import type { Page } from 'puppeteer-core'
import { openAsAgent, pressKeys, startApp } from '../../e2e/harness'
import { sessionFiles } from '../../test/study-files'
import { type Bench, inWords } from './measure'

const DOCUMENT = 'src-0123456789'
const PARAGRAPH = 'they waited for **somebody else** and then it was Monday. '.repeat(5)
const FRAMES = 60

/** A Document of a megabyte, and 300 Notes on it. */
function longDocument(): Record<string, string> {
  const paragraphs = Array.from({ length: 3300 }, (_, n) => `Paragraph ${n}: ${PARAGRAPH}`)
  let start = 0
  // Goes through all 3,300 paragraphs to keep `start` right, though only every eleventh Note is
  // written later, which leaves 300.
  const notes = paragraphs.map((text, n) => {
    const quote = `Paragraph ${n}: they waited`
    const anchor = `{ kind: source, source: ${DOCUMENT}, start: ${start}, end: ${start + quote.length} }`
    // The 2 stands for the blank line that joins paragraphs. Paragraph 0 has 303 characters, so
    // paragraph 1 starts at 305.
    start += text.length + 2
    return `  - { id: note-${String(n).padStart(10, '0')}, anchor: ${anchor}, text: Late, quote: "${quote}", tags: [] }\n`
  })
  const folder = 'studies/trips/sources/visit'
  return {
    [`${folder}/source.yaml`]: `id: ${DOCUMENT}\ntitle: A visit\nkind: field-notes\nformat: md\n`,
    [`${folder}/source.md`]: paragraphs.join('\n\n'),
    [`${folder}/notes.yaml`]: `notes:\n${notes.filter((_, n) => n % 11 === 0).join('')}`,
  }
}

const transcript = Array.from(
  { length: 5000 },
  (_, n) => `  - { start: ${n}, end: ${n + 1}, speaker: A, text: Line ${n} of the talk }\n`,
)

/**
 * The long transcript stands after the spread, since the later of two equal paths wins. `padEnd`
 * repeats the row up to exactly 5,000,000 characters and may cut the last one short.
 */
const files = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  'long.md': 'x'.repeat(1_000_000),
  'big.csv': 'id,answer,why\n'.padEnd(5_000_000, '12,yes,"Because it was quick"\n'),
  'studies/trips/study.yaml': 'id: study-0123456789\nname: Trips\n',
  ...sessionFiles('trips', 'S01'),
  'studies/trips/sessions/s01/transcript.yaml': `segments:\n${transcript.join('')}`,
  ...longDocument(),
}

/** All but the slowest tenth are faster. */
const slow = (times: number[]): number =>
  times.sort((a, b) => a - b)[Math.floor(times.length * 0.9)] ?? Number.POSITIVE_INFINITY

/** From each key to the picture that shows its letter. */
async function typed(page: Page, text: string): Promise<number[]> {
  // Keeps the list in the page and returns a handle to it, so that later calls see the spans added
  // since.
  const waits = await page.evaluateHandle(() => {
    const waits: number[] = []
    // A frame callback runs before the page is painted, and the timeout in it runs after that, so
    // the span reaches to about when the letter shows. Both times come from the same clock.
    addEventListener('keydown', ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => waits.push(performance.now() - timeStamp))),
    )
    return waits
  })
  await page.keyboard.type(text, { delay: 30 })
  // The typing can end before the last letters are painted, so this waits for one span per key.
  await page.waitForFunction((waits, keys) => waits.length >= keys, {}, waits, text.length)
  return waits.jsonValue()
}

/**
 * The function runs in the page and cannot see `FRAMES`, which is why the count is passed in.
 */
const frames = (page: Page) =>
  page.evaluate(async (count) => {
    const times: number[] = []
    // The promise's own resolve is the frame callback, so the value is the time of that frame. The
    // first only sets the start.
    let last = await new Promise(requestAnimationFrame)
    while (times.length < count) {
      const now = await new Promise(requestAnimationFrame)
      times.push(now - last)
      last = now
    }
    return times
  }, FRAMES)

/** What the researcher sees of long texts and of busy programs. */
export default async function window({ compare, measure }: Bench): Promise<void> {
  const app = await startApp({ files })
  const { page } = app
  try {
    await page.waitForSelector('[role=treeitem] ::-p-text(Trips)')
    // `void` drops the text in the page, so its way back to this program is not timed.
    await measure('a text of a megabyte reaches the page', 200, () =>
      page.evaluate(async () => void (await quillmoor.workspace.readFile('long.md'))),
    )
    const view = { id: 'research.source', ref: DOCUMENT, title: 'A visit' }
    const open = async () => {
      await openAsAgent(page, { view })
      await page.waitForSelector('.qm-source-text mark')
    }
    await measure('a Document of a megabyte with 300 Notes opens', 1000, open, { times: 1 })

    await openAsAgent(page, { file: 'big.csv' })
    await page.locator('.qm-editor:not([hidden]) .cm-line').click()
    // 92 keys. Sorted, the span at index 82 counts, so the nine slowest are ignored.
    const letters = 'and what was said next '.repeat(4)
    compare('a letter shows in a text of 5 MB', slow(await typed(page, letters)), 100, inWords)

    await openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'S01' } })
    await page.locator('.qm-segments ::-p-text(Edit)').click()
    await page.locator('.qm-edit-line-text').click()
    const inTalk = slow(await typed(page, letters))
    compare('a letter shows in a transcript of 5,000 lines', inTalk, 100, inWords)

    await page.locator('.qm-terminal-screen').click()
    await page.keyboard.type('yes')
    await page.keyboard.press('Enter')
    await page.waitForSelector('.xterm-rows ::-p-text(y)')
    const beside = slow(await frames(page))
    compare('a frame while a program prints without end', beside, 150, inWords)
    // Stops the endless printing before the app is asked to quit.
    await pressKeys(page, 'Control+c')
  } finally {
    // Also runs when a wait above fails, so that no app is left open.
    await app.quit()
  }
}
