/*
 * Works the app by keyboard and checks what would be spoken: what live regions announce, collected
 * in `said`, and what the accessibility tree gives for the focused element. The three tests run in
 * order in one app, started once with a small workspace and a script in the agent's place. What
 * was said keeps piling up across them, so a test that must tell new words from old ones first
 * notes the length in `before`.
 */
import { mkdir, mkdtemp, readdir, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openFromSidebar, pressKeys, type RunningApp, startApp } from './harness'

/** What a screen reader says by itself, in its order. */
async function listen(page: Page): Promise<() => string[]> {
  // One array for the whole run: the function handed back gives this very array, not a copy, so a
  // caller keeps a length as its mark.
  const said: string[] = []
  await page.exposeFunction('heard', (text: string) => said.push(text))
  await page.evaluate(() => {
    const { heard } = globalThis as unknown as { heard(text: string | null): void }
    // A node counts when it is added directly to a polite region, since the target of the change
    // must be the region itself. Text changed within an existing node isn't observed.
    new MutationObserver((changes) => {
      for (const { target, addedNodes } of changes)
        if (target instanceof Element && target.matches('[aria-live=polite]'))
          for (const node of addedNodes) heard(node.textContent)
    }).observe(document.body, { childList: true, subtree: true })
  })
  return () => said
}

/** What a screen reader says of the place that the keyboard is on. */
async function focused(page: Page): Promise<string> {
  // The tree is read through a session of its own, closed again at once because `go` comes here
  // after every key press.
  const devtools = await page.createCDPSession()
  const { nodes } = await devtools.send('Accessibility.getFullAXTree')
  await devtools.detach()
  // The document can count as focused along with the element in it, so the last match is taken.
  // With none the result is an empty string, and a poll simply asks again.
  const here = nodes.findLast(({ properties }) =>
    properties?.some(({ name, value }) => name === 'focused' && value.value),
  )
  return [here?.name?.value, here?.description?.value].filter(Boolean).join(' | ')
}

/** Presses a key until the keyboard is on something that says the words. */
async function go(page: Page, key: string, words: string): Promise<void> {
  // The key is pressed before each look, so at least one press happens even when the words are
  // already there, and the poll stops on the first place that says them.
  const next = async () => {
    await pressKeys(page, key)
    return focused(page)
  }
  await expect.poll(next, { interval: 1 }).toContain(words)
}

/** Like most agents it turns a sign while it thinks, writes bit by bit, and has a list to choose from. */
const AGENT = `#!/usr/bin/env node
const say = (...lines) => process.stdout.write(lines.map((line) => '\\x1b[2K' + line).join('\\r\\n'))
const ask = (chosen) => {
  say((chosen ? '  ' : '❯ ') + 'Yes', (chosen ? '❯ ' : '  ') + 'No')
  process.stdout.write('\\x1b[1A\\r')
}
process.stdin.setRawMode(true)
say('Welcome', '> ')
process.stdin.on('data', (piece) => {
  const key = String(piece)
  if (key === '\\x1b[B') ask(1)
  else if (key !== '\\r') process.stdout.write(key)
  else {
    say('', '')
    let step = 0
    const timer = setInterval(() => {
      const answer = 'Ben finds the price fair'.slice(0, step++)
      say(answer, '⠋⠙⠹⠸⠼'[step % 5] + ' Thinking… (' + (step >> 3) + ' s)')
      process.stdout.write('\\x1b[1A\\r')
      if (step < 50) return
      clearInterval(timer)
      say(answer, 'May I write plan.md?', '')
      ask(0)
    }, 80)
  }
})
`

const LINES = [
  ['Ana', 'We pay by card.'],
  ['Ben', 'I wait for the invoice.'],
]
/**
 * Ana's segment runs from 0 to 1 and Ben's from 1 to 2. The texts go into the YAML unquoted, so a
 * comma or a brace in one would end it early.
 */
const TALK = `session: S01
segments:
${LINES.map(([speaker, text], at) => `  - { start: ${at}, end: ${at + 1}, speaker: ${speaker}, text: ${text} }`).join('\n')}
`
/**
 * The heading and two line breaks fill offsets 0 to 10, so the first paragraph with its 22
 * characters is 11 to 33, and the second, after two more breaks, 35 to 58. A changed word here
 * moves the numbers expected below.
 */
const VISIT = `# A visit

Nobody knew the price.

They asked a colleague.
`

let app: RunningApp
let said: () => string[]
beforeAll(async () => {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-heard-'))
  await mkdir(join(home, 'data'))
  await writeFile(join(home, 'data', 'state.json'), '{"agent":"claude","onboarded":true}')
  await mkdir(join(home, '.local', 'bin'), { recursive: true })
  await writeFile(join(home, '.local', 'bin', 'claude'), AGENT, { mode: 0o755 })
  app = await startApp({
    home,
    files: {
      '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
      'studies/fees/study.yaml': 'id: study-0123456789\nname: Fees\n',
      'studies/fees/sources/visit/source.yaml':
        'id: src-0123456789\ntitle: Visit\nkind: field-notes\nformat: md\n',
      'studies/fees/sources/visit/source.md': VISIT,
      'studies/fees/sessions/talk/session.yaml': 'id: S01\nname: A talk\n',
      'studies/fees/sessions/talk/transcript.yaml': TALK,
    },
  })
  await app.page.setViewport({ width: 1440, height: 900 })
  said = await listen(app.page)
})
afterAll(() => app.quit())

test('what an agent writes is heard once, by whoever works in its terminal', async () => {
  const { page } = app
  const screen = () => page.$eval('.xterm-accessibility-tree', (lines) => lines.textContent)
  await expect.poll(screen).toContain('Welcome')
  const field = await page.waitForSelector('aria/Terminal. Ctrl+` leads out and back')

  await field?.focus()
  await page.keyboard.type('what does Ben say')
  // As dictation does, without a key.
  await page.keyboard.sendCharacter('?')
  await expect.poll(screen).toContain('Ben say?')
  const before = said().length // its greeting may be heard only now
  await page.keyboard.press('Enter')
  await expect.poll(() => said().join()).toContain('❯ Yes')
  // Where the agent pauses, half a sentence may be heard as well.
  const lines = ['Ben finds the price fair', 'May I write plan.md?', '❯ Yes', 'No']
  // One announcement can hold several lines, so they are split anew. Whole lines alone pass the
  // filter: one heard twice or out of order makes the lists differ, a half one is dropped.
  const heard = said().slice(before).join('\n').split('\n')
  expect(heard.filter((line) => lines.includes(line))).toEqual(lines)
  await page.keyboard.press('ArrowDown')
  await expect.poll(said).toContain('❯ No')

  // The key leads to the view and back; meanwhile the terminal keeps silent.
  const place = () => page.evaluate(() => document.activeElement?.className)
  // Control stays down through both presses, so the way back is tried without letting go of it.
  await page.keyboard.down('Control')
  await page.keyboard.press('Backquote')
  await expect.poll(place).toContain('qm-view')
  await page.keyboard.press('Backquote')
  await page.keyboard.up('Control')
  await expect.poll(place).toContain('xterm')
})

test('the arrows lead to the paragraph or line that a Note is about', async () => {
  const { page, read } = app
  // Enter saves and Escape leaves the box; without it the next arrow or letter would go into the
  // text instead of the page.
  const note = async (text: string) => {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
    await page.waitForSelector(`.qm-note ::-p-text(${text})`)
    await page.keyboard.press('Escape')
  }

  await openFromSidebar(page, 'Fees', 'Documents', 'Visit')
  await expect.poll(() => focused(page)).toBe('Visit')
  await go(page, 'ArrowDown', 'They asked')
  await page.keyboard.press('n')
  await expect.poll(said).toContain('For the paragraph “They asked a colleague.”')
  await note('Too shy')
  await go(page, 'ArrowUp', 'Nobody knew')
  // `h` quotes the passage, and the quote is then expected in the file behind the text.
  await page.keyboard.press('h')
  expect(await focused(page)).toBe('New note | Passage “Nobody knew the price.”')
  await note('Hidden')
  const onDocument = await read('studies/fees/sources/visit/notes.yaml')
  expect(onDocument).toMatch(/start: 35, end: 58 }\n {4}text: Too shy\n/)
  expect(onDocument).toMatch(/start: 11, end: 33 }\n {4}text: Hidden\n {4}quote: Nobody knew/)

  await openFromSidebar(page, 'Sessions', 'A talk')
  await expect.poll(() => focused(page)).toBe('A talk')
  await go(page, 'Tab', 'Ana')
  await page.keyboard.press('ArrowDown')
  expect(await focused(page)).toContain('Ben I wait for the invoice.')
  await page.keyboard.press('n')
  await note('Slow')
  await go(page, 'Shift+Tab', 'Ben')
  await page.keyboard.press('h')
  await note('Trust')
  // Both Notes are on Ben's line, the second segment, hence 1 to 2; the one made with `h` carries
  // his name as speaker as well.
  const onTalk = await read('studies/fees/sessions/talk/notes.yaml')
  expect(onTalk).toMatch(/start: 1, end: 2 }\n {4}text: Slow\n/)
  expect(onTalk).toMatch(/start: 1, end: 2 }\n {4}speaker: Ben\n {4}text: Trust\n/)
})

test('an interview is noted, a Finding written and a report exported by what is heard alone', async () => {
  const { page, home } = app
  await pressKeys(page, 'Control+Shift+K')
  await expect.poll(() => focused(page)).toBe('Command')
  await page.keyboard.type('Open the sample')
  await page.keyboard.press('Enter')
  await page.waitForSelector('[role=treeitem] ::-p-text(Why teams stall)')

  await pressKeys(page, 'Control+2')
  await go(page, 'ArrowDown', 'Why teams stall')
  await page.keyboard.press('Enter')
  await go(page, 'ArrowDown', 'Sessions')
  await page.keyboard.press('ArrowRight')
  await go(page, 'ArrowDown', 'Team lead interview')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('Team lead interview')
  // What the earlier tests caused is cut off here, since Notes were saved there too.
  const before = said().length
  await page.keyboard.press('n')
  await page.keyboard.type('Skips what looks like work')
  await page.keyboard.press('Enter')
  await expect.poll(() => said().slice(before)).toContain('Note saved')
  await page.keyboard.press('Escape')

  // Reading on leaves a paused recording where it is, until Enter.
  const time = () => page.$eval('video', ({ currentTime }) => currentTime)
  await go(page, 'Shift+Tab', 'Notes 4')
  await pressKeys(page, 'ArrowRight', 'Enter')
  await go(page, 'Tab', '0:00 Interviewer')
  await go(page, 'ArrowDown', '0:14 Team lead')
  expect(await time()).toBe(0)
  await page.keyboard.press('Enter')
  // Enter goes to the line at 0:14 and plays; 13 leaves a little room below it.
  await expect.poll(time).toBeGreaterThan(13)
  await page.keyboard.press('Space')

  await pressKeys(page, 'Control+2')
  await go(page, 'ArrowDown', 'Synthesis')
  await page.keyboard.press('Enter')
  await go(page, 'Tab', 'Add finding')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toContain('Headline')
  await page.keyboard.type('Teams skip what they can')
  await go(page, 'Tab', 'Done')
  await page.keyboard.press('Enter')

  await pressKeys(page, 'Control+2')
  await go(page, 'ArrowDown', 'Reports')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  // Nobody is through the tabs before the report has been read, as a test can be.
  await page.waitForSelector('.qm-report')
  await go(page, 'Tab', 'Export')
  await page.keyboard.press('Enter')
  await go(page, 'ArrowDown', 'PDF')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toContain('Name')
  await page.keyboard.press('Enter')
  // A printed report takes its time on a busy machine.
  await expect.poll(() => said().slice(before).join()).toContain('Saved')
  // “Note saved” can't have met the wait for “Saved”, as the comparison heeds case. The report
  // lies directly in the home folder; the rest of its name is left open.
  expect((await readdir(home)).join()).toContain('.pdf')
})
