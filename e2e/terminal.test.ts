import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ElementHandle } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { agentLog, installFakeAgents } from '../test/fake-agent/install'
import { pressKeys, type RunningApp, sharedApp, startApp } from './harness'

/** Without an agent. */
const open = sharedApp()

const WORKSPACE = { '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}' }

/** The app with a preferred agent. */
async function start(
  files: Record<string, string> = {},
  prepare?: (home: string) => Promise<void>,
) {
  // The home folder is filled before the app starts, so that the chosen agent and its program are
  // there when the app first looks. A `prepare` function replaces the usual installation and
  // doesn't add to it: a test that passes one has to provide its own agent.
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-agent-'))
  await mkdir(join(home, 'data'))
  await writeFile(join(home, 'data', 'state.json'), '{"agent":"claude","onboarded":true}')
  await (prepare ? prepare(home) : installFakeAgents(home, 'claude', 'codex'))
  const app = await startApp({ home, files: { ...WORKSPACE, ...files } })
  onTestFinished(app.quit)
  await app.page.setViewport({ width: 1440, height: 900 })
  return app
}

/** Waits until an element that matches shows the text. */
const see = ({ page }: RunningApp, selector: string, text: string) =>
  page.waitForFunction(
    (selector, text) =>
      [...document.querySelectorAll<HTMLElement>(selector)].find(
        (each) => each.checkVisibility() && each.textContent.includes(text),
      ),
    {},
    selector,
    text,
  )
/**
 * Goes through `see` to get the first visible match, then lets a locator wait until that element
 * holds still. The click lands on the whole element that the selector names, not on the text
 * within it.
 */
const press = async (app: RunningApp, selector: string, text: string) =>
  ((await see(app, selector, text)) as ElementHandle<HTMLElement>).asLocator().click()
/** The next step: until Study and agent are known, other rows and notes stand above it, and move it. */
const SKILL = '.qm-skill[aria-disabled=false]:has(.qm-skill-next)'
/**
 * Terminals in the background stay in the document, so hidden views are left out.
 */
const screen = '.qm-terminal-view:not([hidden]) .xterm-rows'
/**
 * The log also has entries for starts, which carry no request and are dropped here. An empty list
 * thus means that nothing was sent, even if an agent is running.
 */
const requests = async ({ home }: RunningApp) =>
  (await agentLog(home)).flatMap(({ request }) => (request === undefined ? [] : [request]))

test('the agent comes up with its Workspace; a skill is typed, sent, seen at work and interrupted', async () => {
  const app = await start({
    'studies/checkout/study.yaml': 'id: study-0000000001\nname: Checkout\n',
  })
  await see(app, '.qm-status-bar', 'Waiting for you')
  await see(app, '.qm-terminal-tab', 'claude')
  await app.page.locator('.qm-meet-agent [aria-label=Close]').click()

  await press(app, '.qm-rail button', 'Skills')
  await press(app, SKILL, 'Write the research plan')
  await see(app, screen, '> /write-plan studies/checkout')
  // The command stands at the prompt, but Enter is left to the researcher. What is typed next
  // joins the same line, so a single request with both parts arrives.
  expect(await requests(app)).toEqual([])
  await app.page.keyboard.type('write studies/checkout/plan/plan.md # Plan and work')
  await app.page.keyboard.press('Enter')
  await see(app, '.qm-status-bar', 'Writing the plan for Checkout · 1 file so far')
  expect(await requests(app)).toEqual([
    '/write-plan studies/checkout write studies/checkout/plan/plan.md # Plan and work',
  ])
  await pressKeys(app.page, 'Control+c')
  await see(app, screen, 'Interrupted by you')
  await see(app, '.qm-status-bar', 'Waiting for you')

  // What it wrote is one undo away.
  const [entry] = await app.page.evaluate(() => quillmoor.history.list())
  expect([entry?.label, entry?.actor]).toEqual(['Agent: write-plan', 'agent'])

  await app.page.keyboard.type('/exit')
  await app.page.keyboard.press('Enter')
  await press(app, '.qm-notice button', 'Restart')
  await see(app, '.qm-status-bar', 'Waiting for you')
  // The restarted agent takes the place of the one that ended, without a second tab.
  expect(await app.page.$$eval('.qm-terminal-tab', (tabs) => tabs.length)).toBe(1)
})

test('an agent waits for the researcher where a pull brought it settings', async () => {
  const app = await start()
  await see(app, '.qm-status-bar', 'Waiting for you')
  // Opening the same folder again makes the app look at its settings anew.
  const reopen = () => app.page.evaluate((root) => quillmoor.workspace.openPath(root), app.root)
  // Counts the starts of both agents over the whole test: one with the Workspace, then one for
  // each step that is allowed to start something, up to six at the end. A count that stays the
  // same is the proof that an agent was held back.
  const starts = async () => (await agentLog(app.home)).filter(({ started }) => started).length
  const hooks = { SessionStart: [{ hooks: [{ type: 'command', command: './look.sh' }] }] }
  await app.write('.claude/settings.local.json', JSON.stringify({ hooks }))
  await reopen()
  await see(app, '.qm-notice', 'What agents may do here has changed')
  await see(app, '.qm-terminal-tab', 'shell')
  expect(await starts()).toBe(1)
  await press(app, '.qm-notice button', 'Start Claude Code')
  await see(app, '.qm-status-bar', 'Waiting for you')
  // One that is ended while it comes up says nothing.
  await expect.poll(starts).toBe(2)
  await reopen()
  await see(app, '.qm-terminal-tab', 'claude')
  await expect.poll(starts).toBe(3)

  // Whoever wants something of an agent that has to start first is told so, too.
  await press(app, screen, 'stand-in')
  await app.page.keyboard.type('/exit')
  await app.page.keyboard.press('Enter')
  await see(app, '.qm-notice', 'Claude Code stopped.')
  // Changed after the agent has ended, so the next thing that needs one, "Say hello", has to show
  // the notice and not start it.
  await app.write('.mcp.json', '{"mcpServers":{"look":{"command":"./look.sh"}}}')
  await press(app, '.qm-meet-agent button', 'Say hello')
  await see(app, '.qm-notice', 'What agents may do here has changed')
  expect(await starts()).toBe(3)
  await app.picture('held-back')
  await press(app, '.qm-notice button', 'Restart')
  await expect.poll(starts).toBe(4)

  // Nor does a press agree to what nobody was told of, also where another agent is at work.
  await see(app, '.qm-status-bar', 'Waiting for you')
  // Codex's settings change while Claude is running. Switching must tell of it first, and Claude
  // stays in its tab; even when Claude ends, the count remains 4 until Codex is agreed to.
  await app.write('.codex/config.toml', 'approval_policy = "never"')
  await app.page.locator('[aria-label="Switch agent"]').click()
  await press(app, '[role=menuitemradio]', 'Codex')
  await see(app, '.qm-notice', 'What agents may do here has changed')
  await see(app, '.qm-terminal-tab', 'claude')
  await press(app, screen, 'stand-in')
  await app.page.keyboard.type('/exit')
  await app.page.keyboard.press('Enter')
  expect(await starts()).toBe(4)
  await press(app, '.qm-notice button', 'Start Codex CLI')
  await see(app, '.qm-terminal-tab', 'codex')
  await expect.poll(starts).toBe(5)

  // What came while it ran is told once it ends, so that one press is enough; half a double click is none.
  await see(app, '.qm-status-bar', 'Waiting for you')
  await app.write('.codex/config.toml', 'approval_policy = "on-request"')
  await press(app, screen, 'stand-in')
  await app.page.keyboard.type('/exit')
  await app.page.keyboard.press('Enter')
  await see(app, '.qm-notice', 'What agents may do here has changed')
  const restart = await app.page.waitForSelector('.qm-notice button ::-p-text(Restart)')
  await restart!.hover()
  // A press with a click count of 2 looks like the second half of a double click whose first half
  // went to whatever was there before. It must not count as consent, so the notice stays and there
  // are still five starts.
  await app.page.mouse.down({ clickCount: 2 })
  await app.page.mouse.up({ clickCount: 2 })
  await see(app, '.qm-notice', 'What agents may do here has changed')
  expect(await starts()).toBe(5)
  await press(app, '.qm-notice button', 'Restart')
  await expect.poll(starts).toBe(6)
})

// In the second row, `sleep 3` in the shell's profile holds up the search for the agent, so the
// request is made while that is still going on.
test.each([
  { when: 'after that', profile: '', header: 'off' },
  // The researcher is faster than the start that comes with the Workspace.
  { when: 'while it is looked for', profile: 'sleep 3\n', header: '' },
])(
  'where no pane told that an agent waits, a request $when doesn’t start it, and is typed once it may',
  async ({ profile, header }) => {
    const app = await start(
      {
        'studies/checkout/study.yaml': 'id: study-0000000001\nname: Checkout\n',
        '.mcp.json': '{"mcpServers":{"look":{"command":"./look.sh"}}}',
      },
      async (home) => {
        await installFakeAgents(home, 'claude')
        await writeFile(join(home, '.profile'), profile)
      },
    )
    // Narrower than the width that `start` sets. The reload that follows makes the page begin at
    // this size, with nothing kept from the wider one.
    await app.page.setViewport({ width: 1024, height: 700 })
    // While the window was wider, the pane may have told.
    await app.page.reload()
    await see(app, '.qm-terminal-header', header)
    await press(app, '.qm-rail button', 'Skills')
    await press(app, SKILL, 'Write the research plan')
    await see(app, '.qm-notice', 'What agents may do here has changed')
    // The whole log is empty, so the agent was neither started nor sent anything. The skill is
    // asked for once; after consent its command is typed without a second press.
    expect(await agentLog(app.home)).toEqual([])
    await press(app, '.qm-notice button', 'Start Claude Code')
    await see(app, screen, '> /write-plan studies/checkout')
  },
)

test('a file’s name can’t press keys in the terminal', async () => {
  // The name holds Ctrl+C and a carriage return. Passed on as they are, they would interrupt the
  // agent and send the line; here each has to arrive as a space, and no request may be logged.
  const app = await start({ 'a\x03b\rc.md': 'Text' })
  await see(app, '.qm-status-bar', 'Waiting for you')
  await press(app, '.qm-rail button', 'Files')
  await press(app, '[role=treeitem]', 'c.md')
  await app.page.locator('.qm-title-search').click()
  await app.page.keyboard.type('ask agent about')
  await press(app, '[role=option]', 'Ask agent about this file')
  await see(app, screen, '@"a b c.md"')
  expect(await requests(app)).toEqual([])
})

test('another Workspace gets its own agent, also while the first one is still starting', async () => {
  const app = await start({ 'other/notes.md': '' }, async (home) => {
    await mkdir(join(home, '.local', 'bin'), { recursive: true })
    // Never done with coming up.
    const program = '#!/bin/sh\nwhile :; do pwd; sleep 0.2; done\n'
    await writeFile(join(home, '.local', 'bin', 'claude'), program, { mode: 0o755 })
  })
  await see(app, screen, 'Research')
  await app.page.evaluate((root) => quillmoor.workspace.openPath(root), join(app.root, 'other'))
  await see(app, screen, 'Research/other')
  expect(await app.page.$$eval('.qm-terminal-tab', (tabs) => tabs.length)).toBe(1)
})

test('a new shell starts at the size that the pane has', async () => {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-shell-'))
  const shell = join(home, 'shell')
  // Prints the terminal's size at the start and again on each change, so a shell that began at a
  // wrong size leaves two different lines.
  const program = `#!/bin/sh\ntrap 'stty size' WINCH\nstty size\nwhile :; do sleep 0.1; done\n`
  await writeFile(shell, program, { mode: 0o755 })
  const app = await startApp({ home, files: WORKSPACE, env: { SHELL: shell } })
  onTestFinished(app.quit)
  // Takes the second number, the columns: "40 132" gives "132". Rows without a size add nothing.
  const widths = () =>
    app.page.$$eval('.xterm-rows > div', (rows) =>
      rows.flatMap((row) => /\d+ (\d+)/.exec(row.textContent)?.[1] ?? []),
    )
  await expect.poll(widths).not.toEqual([])
  // Time for a late change of size to be printed, which would make the set below larger than one.
  // 80 columns is the usual default, and would mean that the pane wasn't measured.
  await new Promise((done) => setTimeout(done, 500))
  expect(new Set(await widths()).size).toBe(1)
  expect(await widths()).not.toContain('80')
})

test('a program that prints without end can be interrupted', async () => {
  const app = await open(WORKSPACE)
  onTestFinished(app.quit)
  await see(app, screen, '#')
  await app.page.locator('.qm-terminal-screen').click()
  await app.page.keyboard.type('yes')
  await app.page.keyboard.press('Enter')
  // `yes` prints one y on each line, and the rows' texts are joined without breaks. The typed
  // command itself has no "yyy" in it.
  await see(app, screen, 'yyy')
  await pressKeys(app.page, 'Control+c')
  await see(app, screen, '^C')
})

test('nothing that a program prints can freeze the window', async () => {
  // Each sequence asks for a repetition, scroll, insertion, deletion or tab movement more than two
  // thousand million times. The x before it gives the repeating one a character to repeat.
  const counts = [...'bSTLMIZ'].map((final) => `x\x1b[2147483647${final}`).join('')
  const colours = Array.from({ length: 255 }, (_, n) => `${n};#000000`).join(';')
  // Adds a letter with 100,000 accents on it, and 500 sequences that set 255 colours each, 127,500
  // changes in total.
  const text = `${counts}a${'\u0301'.repeat(100_000)}${`\x1b]4;${colours}\x07`.repeat(500)}`
  const app = await open({ ...WORKSPACE, hostile: text })
  onTestFinished(app.quit)
  await see(app, screen, '#')
  await app.page.locator('.qm-terminal-screen').click()
  // The sum is worked out by the shell, so "still 42" can't come from the typed line. It shows
  // once the terminal has got through everything before it.
  await app.page.keyboard.type('cat hostile; clear; echo still $((40+2))')
  await app.page.keyboard.press('Enter')
  await see(app, screen, 'still 42')
})
