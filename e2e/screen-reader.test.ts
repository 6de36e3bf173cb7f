import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './harness'

/** What a screen reader says by itself, in its order. */
async function listen(page: Page): Promise<() => string[]> {
  const said: string[] = []
  await page.exposeFunction('heard', (text: string) => said.push(text))
  await page.evaluate(() => {
    const { heard } = globalThis as unknown as { heard(text: string | null): void }
    new MutationObserver((changes) => {
      for (const { target, addedNodes } of changes)
        if (target instanceof Element && target.matches('[aria-live=polite]'))
          for (const node of addedNodes) heard(node.textContent)
    }).observe(document.body, { childList: true, subtree: true })
  })
  return () => said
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

test('what an agent writes is heard once, by whoever works in its terminal', async () => {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-heard-'))
  await mkdir(join(home, 'data'))
  await writeFile(join(home, 'data', 'state.json'), '{"agent":"claude","onboarded":true}')
  await mkdir(join(home, '.local', 'bin'), { recursive: true })
  await writeFile(join(home, '.local', 'bin', 'claude'), AGENT, { mode: 0o755 })
  const app = await startApp({
    home,
    files: { '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}' },
  })
  onTestFinished(app.quit)
  const { page } = app
  const said = await listen(page)
  const screen = () => page.$eval('.xterm-accessibility-tree', (lines) => lines.textContent)
  await expect.poll(screen).toContain('Welcome')
  const field = await page.waitForSelector('aria/Terminal. Ctrl+` leads out and back')

  await field?.focus()
  const before = said().length
  await page.keyboard.type('what does Ben say')
  // As dictation does, without a key.
  await page.keyboard.sendCharacter('?')
  await expect.poll(screen).toContain('Ben say?')
  await page.keyboard.press('Enter')
  await expect.poll(() => said().at(-1)).toContain('No')
  const heard = said().slice(before).join('\n').split('\n')
  expect(heard).toEqual(['Ben finds the price fair', 'May I write plan.md?', '❯ Yes', 'No'])
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => said().at(-1)).toBe('❯ No')

  // The key leads to the view and back; meanwhile the terminal keeps silent.
  const place = () => page.evaluate(() => document.activeElement?.className)
  await page.keyboard.down('Control')
  await page.keyboard.press('Backquote')
  await expect.poll(place).toContain('qm-view')
  await page.keyboard.press('Backquote')
  await page.keyboard.up('Control')
  await expect.poll(place).toContain('xterm')
})
