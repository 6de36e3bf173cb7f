/*
 * Drives the running app through its views, menus and dialogs and expects `barriers` to find
 * nothing in them. One app is started for both tests and shared through `app`, which the helpers
 * read when they run. The first test walks over the views, the second over `DIALOGS`, a list of
 * openers that build on each other. Findings are gathered by name and compared at the end, so one
 * barrier doesn't hide those that come later.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { shortHash } from '../core/system/hash'
import { knownViews, openAllViews } from './all-views'
import { barriers } from './axe'
import { dropFiles, openAsAgent, pressKeys, type RunningApp, startApp, viewAtRest } from './harness'

const VIEW = '.qm-view:not([hidden])'
const POPOVER = '.qm-popover:popover-open'
/**
 * What may count as open, the welcome included.
 */
const IN_FRONT = `dialog[open], .qm-menu, ${POPOVER}`
/**
 * The same without the welcome, which stays open through its steps: waiting for it to go after
 * Escape would run into the timeout.
 */
const CLOSES = `dialog[open]:not(.qm-setup-overlay), .qm-menu, ${POPOVER}`

let app: RunningApp
beforeAll(async () => {
  app = await startApp()
  await app.page.setViewport({ width: 1440, height: 900 })
})
afterAll(() => app.quit())

/** What is found on each of several things that open one after the other. */
function checks() {
  // Holds just the names where something was found, so an empty object means success and a failure
  // shows what is wrong and where. Menus of one view share a name, and a later finding replaces an
  // earlier one, but the entry stays.
  const found: Record<string, string[]> = {}
  const check = async (name: string, part?: string) => {
    const here = await barriers(app.page, part)
    if (here.length > 0) found[name] = here
  }
  return { found, check }
}

test('everybody can use every page and its menus, in light and dark', async () => {
  const { page } = app
  const { views } = await openAllViews(app)
  // Compared as sets, because a view id can come up several times with different refs. A view the
  // app knows but `openAllViews` didn't open fails here.
  expect(new Set(views.map(({ id }) => id))).toEqual(new Set(await knownViews()))

  const { found, check } = checks()
  await check('Home')
  for (const view of views) {
    await openAsAgent(page, { view })
    await page.waitForSelector(`${VIEW} h1`)
    // Waits for the view to settle, so that the check doesn't run on a half-drawn page.
    await viewAtRest(page)
    // What stands around them is the same.
    const isFirst = views.find(({ id }) => id === view.id) === view
    // The first view of each id is checked with the whole page, later ones by their own part. For
    // two views of one kind and one of another, the first and the third get the full check.
    await check(`${view.id} ${view.ref}`, isFirst ? undefined : VIEW)
    // Looks for buttons that say they are collapsed, inside the shown view alone.
    const menus = await page.$$(`${VIEW} button[aria-expanded=false]:enabled`)
    for (const button of menus) {
      if (!(await button.isVisible())) continue
      // Clicks from within the page instead of moving the mouse, so nothing lying over the button
      // can catch the click.
      await button.evaluate((button) => button.click())
      // Such a button may unfold something in place instead; then no popover is there and nothing
      // is checked.
      if (await page.$(POPOVER)) await check(`a menu of ${view.id}`, POPOVER)
      // Closes what was opened, so the next button's popover is the one that is found.
      await page.keyboard.press('Escape')
    }
    await pressKeys(page, 'Control+w')
  }
  expect(found).toEqual({})
})

const NOTES = 'studies/calls/sessions/ana/notes.yaml'
const DRIVE = 'Library/CloudStorage/Dropbox/Team'
const SURVEY = 'Name,How was it?,Would you come again?\nAna,Good,1\nBen,Bad,5\n'
const note = (text: string) => `notes:\n  - id: note-0123456789\n    text: ${text}\n`

/** A Workspace of its own, in a folder of the home, once it is open. */
async function openTeam(folder: string, files: Record<string, string> = {}) {
  const root = join(app.home, folder)
  // `files` is spread last, so a caller can replace the defaults as well as add to them. The
  // Workspace id is made from the folder, which keeps the ones opened here apart.
  const all = {
    '.quillmoor/workspace.json': `{"id":"ws-${shortHash(folder).slice(0, 10)}","format":1}`,
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    'studies/calls/sessions/ana/session.yaml': 'id: session-0123456789\nname: Ana\n',
    [NOTES]: note('Sighs'),
    ...files,
  }
  await writeAll(root, all)
  // The function runs in the page, which can't see variables of the test, so `root` is handed over
  // as an argument. The files must be on disk by now, and the Study's row shows that the Workspace
  // is open.
  await app.page.evaluate((root) => quillmoor.workspace.openPath(root), root)
  await app.page.waitForSelector('[role=treeitem] ::-p-text(Calls)')
  return root
}

async function writeAll(folder: string, files: Record<string, string>): Promise<void> {
  for (const [path, text] of Object.entries(files)) {
    // Paths may lead through folders that don't exist yet; with `recursive` it is no error if they
    // do.
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), text)
  }
}

const see = (selector: string) => app.page.waitForSelector(selector)

/** By its name in the palette. */
const command = (name: string) => async () => {
  await pressKeys(app.page, 'Control+Shift+K')
  // Waits for the input before typing, or the first letters could be lost. The wait at the end
  // leaves out the palette, so that it isn't taken for the dialog that the command opens.
  await see('.qm-palette input')
  await app.page.keyboard.type(name)
  await app.page.keyboard.press('Enter')
  await see('dialog[open]:not(.qm-palette)')
}

/** A step of the welcome, which stays open. */
const setUp = (button: string, shows: string) => async () => {
  await app.page.locator(`.qm-setup-overlay button ::-p-text(${button})`).click()
  await see(shows)
}

/**
 * Like `command` and `setUp`, gives back a function and does nothing yet: `DIALOGS` is built when
 * the module loads, before `beforeAll` has set `app`.
 */
const drop = (files: Record<string, string>, shows: string) => async () => {
  // Named after its files, e.g. `plan.md,a.csv,b.docx`, so different drops don't share a folder.
  // The files are written first because the drop refers to them by path.
  const folder = join(app.home, 'dropped', Object.keys(files).join())
  await writeAll(folder, files)
  await dropFiles(app.page, ...Object.keys(files).map((name) => join(folder, name)))
  await see(shows)
}

/** What opens each, one after the other. Tests of Sync and of clashes check those dialogs, which take long to open. */
const DIALOGS: [name: string, open: () => Promise<unknown>][] = [
  ['the menu bar', () => app.page.locator('[role=menubar] button').click()],
  ['a row’s menu', () => app.page.locator('[role=treeitem]').click({ button: 'right' })],
  ['the palette', () => pressKeys(app.page, 'Control+Shift+K')],
  ...[
    'New Study…',
    'New Workspace…',
    'Open folder…',
    'Import recording…',
    'Add document…',
    'Connect an agent…',
    'Privacy: what stays on',
    'Working in a Team',
  ].map((name): [string, () => Promise<unknown>] => [name, command(name)]),
  [
    'sharing a Workspace',
    async () => {
      // Leads through two layers, the File menu and its entry, and ends when the dialog is there.
      await app.page.locator('[role=menubar] [aria-label=File]').click()
      await app.page.locator('.qm-menu ::-p-text(Share this Workspace…)').click()
      await see('dialog[open]')
    },
  ],
  [
    'a dropped document',
    drop(
      { 'visit.md': '# A visit\n\nThe list hangs there.\n' },
      '.qm-import [type=submit]:enabled',
    ),
  ],
  [
    'a dropped transcript',
    drop(
      { 'talk.vtt': 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Ben>Hello there\n' },
      '.qm-import ::-p-text(1 speaker)',
    ),
  ],
  [
    'a dropped survey',
    async () => {
      // The second pair of brackets runs the drop at once. The file is then marked as a survey by
      // hand, and submitting leads on to the survey's own dialog, the one to be checked.
      await drop({ 'answers.csv': SURVEY }, '[aria-label="Type of answers.csv"]')()
      await app.page.select('[aria-label="Type of answers.csv"]', 'survey')
      await app.page.locator('.qm-dropped [type=submit]').click()
      await see('.qm-survey-import [type=submit]')
    },
  ],
  [
    'dropped files',
    drop(
      {
        'plan.md': '# Plan\n\n## Research questions\n\n- Why?\n',
        'a.csv': 'Q1,Q2\nYes,No\n',
        'b.docx': '',
      },
      '.qm-dropped [type=submit]',
    ),
  ],
  [
    'joining a team',
    async () => {
      // Opens a second Workspace, and the entries after this one work in it. Its folder lies in
      // cloud storage, which the dialog that is waited for tells of.
      await openTeam(DRIVE)
      await see('dialog ::-p-text(This Workspace is shared in Dropbox.)')
    },
  ],
  ['how the team stands', () => app.page.locator('.qm-sharing-chip').click()],
  [
    'a file to throw away',
    async () => {
      // Makes the file that is offered to the Trash. Escape then closes the question without an
      // answer, so the file is still there for the next entry.
      await app.page.evaluate(() => quillmoor.workspace.editFile('a.md', 'One', null))
      await pressKeys(app.page, 'Control+5')
      await app.page.locator('[data-path="a.md"]').click({ button: 'right' })
      await app.page.locator('.qm-menu ::-p-text(Move to Trash…)').click()
      await see('dialog ::-p-text(to the Trash?)')
    },
  ],
  [
    'an undo that takes later changes along',
    async () => {
      // Needs the edit of `a.md` from the entry before. Writing past the app gives the file a
      // change that came after that edit, which is what makes the undo ask first.
      await writeFile(join(app.home, DRIVE, 'a.md'), 'Two')
      await command('Undo my last change')()
      await see('dialog ::-p-text(Undo anyway)')
    },
  ],
  ['the welcome', command('Show the welcome again')],
  ['a new Workspace', setUp('Create a workspace', '.qm-folder-tree')],
  [
    'an agent to choose',
    async () => {
      // Carries on from the step before, where the welcome asks for a name; Enter leads to the
      // choice of agents.
      await app.page.type('.qm-setup-overlay input', 'Visits')
      await app.page.keyboard.press('Enter')
      await see('.qm-agent-card')
    },
  ],
  ['what was set up', setUp('Continue without an agent', '.qm-summary-row')],
  [
    'a team’s Workspace',
    async () => {
      // Goes back to an open Workspace, then shows the welcome anew to take the other way through
      // it. The two entries that follow go on from here.
      await setUp('Open workspace', '[role=treeitem]')()
      await command('Show the welcome again')()
      await setUp('Work in a team space', '::-p-text(Join your team’s space)')()
    },
  ],
  ['joining one', setUp('Join your team’s space', '::-p-text(Git repository)')],
  ['joining one in git', setUp('Git repository', '#onb-git input')],
]

test('everybody can use the menus and dialogs, in light and dark', async () => {
  // The first entries need a Workspace with a Study in it, for instance to have a row with a menu.
  await openTeam('Calls')
  const { found, check } = checks()
  for (const [name, open] of DIALOGS) {
    // A timeout alone would tell just the selector, so the error names the entry and keeps the
    // original as its cause.
    await open().catch((cause) => {
      throw new Error(`${name} didn’t open`, { cause })
    })
    // Some openers just click or press keys and return, so the wait for something in front is here
    // for all of them.
    await see(IN_FRONT)
    await check(name, IN_FRONT)
    await app.page.keyboard.press('Escape')
    // Waits until the last one is gone, or the next check could find it in front. The selector is
    // an argument because the function runs in the page.
    await app.page.waitForFunction((any) => !document.querySelector(any), {}, CLOSES)
  }
  expect(found).toEqual({})
})
