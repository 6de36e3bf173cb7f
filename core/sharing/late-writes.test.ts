/*
 * Checks what becomes of words just saved through the workspace when a program then writes the
 * file from an older text: they are put back and merged with what the program added, unless taking
 * them out was meant. The tests run a watched temporary workspace, save with `editFile`, write
 * past it with `write`, then read the file again. Saves and writes go through `whenSeen` and are
 * awaited, as the outcome hangs on their order. The clock stands still throughout, and a test that
 * needs time to pass moves it by hand.
 */
import { writeFileSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PATIENCE_MS } from '../../test/patience'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import { toolIn } from '../../test/tool'
import { whenSeen } from '../../test/when-seen'
import { whileNobodyWrites } from '../kernel/writing-lock'

/** What is told was looked at first, however busy the machine. */
const WATCHED = { watch: true, batchMs: 5, toldWithinMs: PATIENCE_MS }
const PLAN = 'studies/trips/plan/plan.md'
const NOTES = 'studies/trips/sessions/ana/notes.yaml'
/**
 * Each line becomes a paragraph of its own: `plan('Who.', 'When.')` has a blank line between the
 * two, so a change in one doesn't touch the other.
 */
const plan = (...lines: string[]) => `# Plan\n\n${lines.map((line) => `${line}\n`).join('\n')}`
/**
 * Ids come from the position: the first text is `note-0000000000` in each version, so another text
 * there is a change of that Note and not a new one. The result ends in a line break, as some rows
 * append further fields or Notes to it.
 */
const notes = (...texts: string[]) =>
  `notes:\n${texts.map((text, at) => `  - id: note-000000000${at}\n    text: ${text}\n`).join('')}`
const transcript = (text: string) =>
  `segments:\n  - start: 0\n    end: 4\n    speaker: Ana\n    text: ${text}\n`

// A program is only late for some seconds after a save: no time passes here.
beforeEach(() => void vi.spyOn(Date, 'now').mockReturnValue(Date.now()))
// Otherwise the next `beforeEach` would take its time from the mock that is still in place, not
// from the system, and a clock moved on by one test would stay so for the next.
afterEach(() => void vi.restoreAllMocks())

// `texts` holds what the file had at first, what was saved over it and what a program wrote after
// that; `stays` is what must be left. From `They wait`, `They wait and leave` and `Mostly they
// wait`, the program's own change is only `Mostly`, so both go in: `Mostly they wait and leave`.
// Where both gave a new name, the saved `Journeys` wins over `Travels`. Unfinished YAML, `notes:
// [`, stays as it was written.
test.each([
  {
    name: 'an old text written back',
    path: PLAN,
    texts: [plan('Who.'), plan('Who. Why they leave.'), plan('Who.')],
    stays: plan('Who. Why they leave.'),
  },
  {
    name: 'an old text with a change',
    path: PLAN,
    texts: [plan('Who.'), plan('Who. Why they leave.'), plan('Who.', 'When.')],
    stays: plan('Who. Why they leave.', 'When.'),
  },
  {
    name: 'old Notes with a new one',
    path: NOTES,
    texts: [notes('One'), notes('One, and more'), `${notes('One')}  - id: note-z\n    text: Two\n`],
    stays: `${notes('One, and more')}  - id: note-z\n    text: Two\n`,
  },
  {
    name: 'another value of the same Note',
    path: NOTES,
    texts: ['One', 'One, and more', 'One'].map((text, at) =>
      notes(text).concat(`    quote: ${at === 2 ? 'So they left' : 'They left'}\n`),
    ),
    stays: notes('One, and more').concat('    quote: So they left\n'),
  },
  {
    name: 'an old Note with words before those',
    path: NOTES,
    texts: ['They wait', 'They wait and leave', 'Mostly they wait'].map((text) => notes(text)),
    stays: notes('Mostly they wait and leave'),
  },
  {
    name: 'an old line of a transcript with another correction',
    path: 'studies/trips/sessions/ana/transcript.yaml',
    texts: ['They wait', 'They wait and leave', 'Mostly they wait'].map((text) => transcript(text)),
    stays: transcript('Mostly they wait and leave'),
  },
  {
    name: 'an old quote with another correction',
    path: NOTES,
    texts: ['They left', 'They left in May', 'So they left'].map((quote) =>
      notes('One').concat(`    quote: ${quote}\n`),
    ),
    stays: notes('One').concat('    quote: So they left in May\n'),
  },
  {
    name: 'another name for the old one',
    path: 'studies/trips/study.yaml',
    texts: ['Trips', 'Journeys', 'Travels'].map((name) => `name: ${name}\n`),
    stays: 'name: Journeys\n',
  },
  {
    name: 'words put into what a Note was just changed to',
    path: NOTES,
    texts: ['One', 'One, and more', 'One, and much more'].map((text) => notes(text)),
    stays: notes('One, and much more'),
  },
  {
    name: 'words put into what a table was just changed to',
    path: 'answers.csv',
    texts: ['One', 'One and more', 'One and much more'].map((text) => `id,answer\n1,${text}\n`),
    stays: 'id,answer\n1,One and much more\n',
  },
  ...['Two', 'Two, and more'].map((text, at, both) => ({
    name: `Notes without the one that now says ${text}`,
    path: NOTES,
    texts: [notes('One', both[1 - at]!), notes('One', text), notes('One')],
    stays: notes('One', text),
  })),
  {
    name: 'old Notes without the last one',
    path: NOTES,
    texts: [notes('One', 'Two'), notes('One, and more', 'Two'), notes('One')],
    stays: notes('One, and more'),
  },
  {
    name: 'a file that somebody is in the middle of',
    path: NOTES,
    texts: [notes('One'), notes('One, and more'), 'notes: ['],
    stays: 'notes: [',
  },
  {
    name: 'a word beside one that was just typed',
    path: 'ideas.md',
    texts: ['One\n', 'Mine One\n', 'Mine theirs One\n'],
    stays: 'Mine theirs One\n',
  },
  {
    name: 'a change of what stands there',
    path: PLAN,
    texts: [plan('Who.'), plan('Who. Why they leave.'), plan('Whom. Why they leave.')],
    stays: plan('Whom. Why they leave.'),
  },
])('$name takes out nothing that was just saved', async ({ path, texts, stays }) => {
  // The rows' type is only a list of strings; the cast holds as long as each row has exactly
  // three.
  const [before, saved, written] = texts as [string, string, string]
  const { workspace, read, write } = await temporaryWorkspace({
    ...WATCHED,
    files: { [path]: before },
  })
  await whenSeen(workspace, path, () => workspace.editFile(path, saved, null))
  await whenSeen(workspace, path, () => write(path, written))
  // In rows where the program's text should stay, the poll below would pass at its first look. The
  // pause leaves time for a wrong put-back to show.
  await wait(300)
  await expect.poll(() => read(path)).toBe(stays)
})

// No `files` here: the first `editFile` makes the plan and the second changes it, so the text that
// the program goes by was itself a save.
test('what was saved into a file that was only just made stays too', async () => {
  const { workspace, read, write } = await temporaryWorkspace(WATCHED)
  for (const text of [plan('Who.'), plan('Who. Why they leave.')])
    await whenSeen(workspace, PLAN, () => workspace.editFile(PLAN, text, null))
  await whenSeen(workspace, PLAN, () => write(PLAN, plan('Who.', 'When.')))
  await expect.poll(() => read(PLAN)).toBe(plan('Who. Why they leave.', 'When.'))
})

// `found` says after which of the program's two writes the history looks at the file: 1 is with
// `When.` there and `Where.` still to come, 2 is with both. The end must be the same.
test.each([1, 2])(
  'a program that goes on while ours are put back loses none: text %i was found',
  async (found) => {
    const { workspace, read, write } = await temporaryWorkspace({
      ...WATCHED,
      files: { [PLAN]: plan('Who.') },
    })
    await whenSeen(workspace, PLAN, () =>
      workspace.editFile(PLAN, plan('Who. Why they leave.'), null),
    )
    const { history } = workspace
    const state = await workspace.stateDir()
    const texts = [plan('Who.', 'When.'), plan('Who.', 'When.', 'Where.')]
    // Both writes happen inside one hold of the lock on this path, so the second one follows while
    // the first is still being dealt with.
    await whenSeen(workspace, PLAN, () =>
      whileNobodyWrites(state, PLAN, async () => {
        for (const [n, text] of texts.entries()) {
          await write(PLAN, text)
          // As a save does that comes too late.
          if (n + 1 === found)
            await history.action({ actor: 'you', owner: 'app', label: 'Keep' }, () =>
              history.before(PLAN),
            )
        }
      }),
    )
    await expect.poll(() => read(PLAN)).toBe(plan('Who. Why they leave.', 'When.', 'Where.'))
  },
)

test('an agent takes back its own words, and nobody else’s', async () => {
  const { workspace, read, write } = await temporaryWorkspace({
    ...WATCHED,
    files: { [PLAN]: plan('Who.', 'When.') },
  })
  const { history } = workspace
  // The same `id`, `label` and `run` go into each action below, which makes them steps of one
  // request.
  const { id, label, run } = await history.agentRun('one', 'Tidy up')
  const asAgent = (text: string) =>
    history.action({ actor: 'agent', id, label, run }, async () => {
      // `before` and `after` enclose the write, so the history can tell this change as the
      // agent's; the save further down has no such frame.
      await history.before(PLAN)
      await whenSeen(workspace, PLAN, () => write(PLAN, text))
      await history.after(PLAN)
    })
  await asAgent(plan('Who. Why they wait.', 'When.'))
  await asAgent(plan('Who.', 'When.'))
  // The file holds the expected text already; only a put-back that comes later could spoil it.
  await wait(300)
  expect(await read(PLAN)).toBe(plan('Who.', 'When.'))
  await asAgent(plan('Who. Why they wait.', 'When.'))
  // `Why they wait.` is the agent's and `Where.` is the saved addition. The agent then writes the
  // text without either, and only `Where.` may return.
  const both = plan('Who. Why they wait.', 'When. Where.')
  await whenSeen(workspace, PLAN, () => workspace.editFile(PLAN, both, null))
  await asAgent(plan('Who.', 'When.'))
  await expect.poll(() => read(PLAN)).toBe(plan('Who.', 'When. Where.'))
})

// `words` is replaced by `typed` to make the slip: `1,4` becomes `1,44` in the first row.
// `replace` changes only the first match, so `words` has to occur first where the slip belongs.
test.each([
  ['answers.csv', 'id,answer\r\n1,4\r\n2,5\r\n', '1,4', '1,44'],
  ['analysis.R', 'share <- 0.5\n', '0.5', '0.7'],
  [NOTES, notes('They left'), 'text: They left', 'text: They letf'],
  [PLAN, plan('Who left.'), 'left', 'letf'],
])('an agent corrects what was just typed in %s', async (path, before, words, typed) => {
  const made = await temporaryWorkspace({ ...WATCHED, files: { [path]: before } })
  const { workspace, root, dataRoot, read, write } = made
  const run = toolIn({ cwd: root, env: { QUILLMOOR_DATA: dataRoot } })
  const hook = (kind: string, tool_input = {}) =>
    run(['history', '--hook', kind], { cwd: root, session_id: 's', tool_input })
  const save = () =>
    whenSeen(workspace, path, () => workspace.editFile(path, before.replace(words, typed), null))
  await hook('prompt')
  await save()
  // The hook names the typed words as what is to be replaced, so the agent has seen them and their
  // removal counts.
  await hook('before', { file_path: path, old_string: typed, new_string: words })
  await whenSeen(workspace, path, () => write(path, before))
  await hook('after', { file_path: path })
  await wait(300)
  expect(await read(path)).toBe(before)
  await save()
  // The same text is written again, but the hook now gives only the whole content, which doesn't
  // show that the agent knew of the typed words: they come back.
  await hook('before', { file_path: path, content: before })
  await whenSeen(workspace, path, () => write(path, before))
  await expect.poll(() => read(path)).toContain(typed)
})

test('once an agent’s request is over, who takes words out means it', async () => {
  const { workspace, read, write } = await temporaryWorkspace({
    ...WATCHED,
    files: { [PLAN]: plan('Who.') },
  })
  const now = Date.now()
  await workspace.history.agentRun('one', 'Tidy up')
  const both = plan('Who. Why they wait.')
  await whenSeen(workspace, PLAN, () => workspace.editFile(PLAN, both, null))
  // While the agent's request is open, a write 11 seconds after the save still counts as late, and
  // the saved words return.
  vi.mocked(Date.now).mockReturnValue(now + 11_000)
  await whenSeen(workspace, PLAN, () => write(PLAN, plan('Who.')))
  await expect.poll(() => read(PLAN)).toBe(both)
  await workspace.history.endAgentRun('one')
  // Again 11 seconds on, but the request has ended: now the shorter text stands.
  vi.mocked(Date.now).mockReturnValue(now + 22_000)
  await whenSeen(workspace, PLAN, () => write(PLAN, plan('Whom.')))
  await wait(300)
  expect(await read(PLAN)).toBe(plan('Whom.'))
})

test('who goes back by git, or writes the same again, means it', async () => {
  const { workspace, root, read, write } = await temporaryWorkspace({
    ...WATCHED,
    files: { [PLAN]: plan('Who.') },
  })
  const save = (text: string) =>
    whenSeen(workspace, PLAN, () => workspace.editFile(PLAN, text, null))
  const goBack = () => whenSeen(workspace, PLAN, () => write(PLAN, plan('Who.')))
  await save(plan('Who. Why.'))
  await goBack()
  await expect.poll(() => read(PLAN)).toBe(plan('Who. Why.'))
  // The first return to the old text was undone; the very same write once more is taken as
  // intended.
  await goBack()
  expect(await read(PLAN)).toBe(plan('Who.'))

  await save(plan('Who. When.'))
  await mkdir(join(root, '.git'))
  // Git changes its index along with the files. Both synchronous writes run without a break, so
  // the watcher can't handle the file before the index is there too.
  await whenSeen(workspace, PLAN, async () => {
    writeFileSync(join(root, PLAN), plan('Who.', 'Where.'))
    writeFileSync(join(root, '.git/index'), '')
  })
  expect(await read(PLAN)).toBe(plan('Who.', 'Where.'))
})

test('a Study that gets its old name back keeps it', async () => {
  const { workspace, read } = await temporaryWorkspace({
    ...WATCHED,
    files: { 'studies/trips/study.yaml': 'id: study-0123456789\nname: Trips\n' },
  })
  // The Study is found by its id, as its folder moves with the name; the name it has so far goes
  // last.
  const rename = (from: string, to: string) =>
    workspace.run('research', 'renameStudy', 'study-0123456789', to, from)
  await whenSeen(workspace, 'studies/journeys/study.yaml', () => rename('Trips', 'Journeys'))
  // This brings back an earlier text at an earlier path, much as a late program would, yet `Trips`
  // must not turn into `Journeys` again.
  await whenSeen(workspace, 'studies/trips/study.yaml', () => rename('Journeys', 'Trips'))
  await wait(300)
  expect(await read('studies/trips/study.yaml')).toContain('name: Trips\n')
})
