/*
 * Types commands into shells of temporary Workspaces and compares exit code, output lines and
 * error lines. The shell and the test's own `workspace` share one root and one data folder, so
 * what a command records shows in `workspace.history`, and a focus set through `workspace` reaches
 * the command. Most tests change files between commands, so the order of their steps is part of
 * what they check. A second argument to `run` is the input that a hook reads from stdin.
 */
import { rename, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { RESEARCH_COMMANDS } from '../core/research/cli/command-texts'
import { temporaryFolder, temporaryWorkspace } from '../test/temporary-workspace'
import { toolIn } from '../test/tool'
import { help } from './help'

/** A Workspace with a shell in its folder, or below it. */
async function workspaceWithShell(files: Record<string, string> = {}, below = '.') {
  const made = await temporaryWorkspace({ files })
  // The tool must keep its data where the test's Workspace does, or `history` and `focus` would
  // look at another place than `workspace`.
  const env = { QUILLMOOR_DATA: made.dataRoot }
  // `below` moves the shell and leaves the root alone; `env` is handed out so that a test can
  // start a second shell elsewhere on the same data.
  return { ...made, env, run: toolIn({ cwd: join(made.root, below), env }) }
}

// Code 2 is for a command that can't run as typed, 1 for one that was typed well but failed, 3 for
// one that needs the running app.
test.each<[string, number, string]>([
  ['frobnicate', 2, 'Unknown command: frobnicate. Run `quillmoor help` for the list.'],
  ['validate gone', 2, 'No such file or folder: gone'],
  ['validate ..', 2, 'Outside the Workspace: ..'],
  ['open', 2, 'Usage: quillmoor open <id or path>, e.g. `quillmoor open S01`.'],
  ['open S01 12:34', 2, 'Usage: quillmoor open <id or path>, e.g. `quillmoor open S01`.'],
  ['open S09', 2, 'Nothing to open at “S09”: not a known ID or a file in this Workspace.'],
  ['seek S01', 2, 'Say when: `quillmoor seek S01 12:34`, or seek to a Note by its id.'],
  ['seek S01 12:', 2, "“12:” isn't a time; use seconds (754), mm:ss (12:34) or h:mm:ss (1:02:03)."],
  [
    'seek S01 12:34',
    3,
    "The Quillmoor app isn't running. Open it on this Workspace, then try again.",
  ],
  ['undo 0', 1, 'No such entry in the History: 0'],
  [
    'merge-driver a b c',
    2,
    'Usage: quillmoor merge-driver <base> <ours> <theirs> <path> (git runs it; the app sets it up).',
  ],
])('`quillmoor %s` exits with %i', async (typed, code, message) => {
  // S01 exists in each row, so `open S09` fails for its unknown ID and `seek S01 12:34` gets as
  // far as looking for the app.
  const { run } = await workspaceWithShell({
    'studies/a/sessions/s/session.yaml': 'id: S01\nname: Ana\n',
  })
  expect(await run(typed.split(' '))).toEqual({ code, out: [], err: [message] })
})

test('a Workspace is found from any folder in it, by its links and by --workspace', async () => {
  // The shell stands in `notes`, so `a.yaml` must be resolved against the shell's folder, not
  // against the root.
  const { root, env, run } = await workspaceWithShell({ 'notes/a.yaml': 'a: 1' }, 'notes')
  const checked = { code: 0, out: ['✓ 1 file checked, no problems.'], err: [] }
  expect(await run(['validate', 'a.yaml'])).toEqual(checked)
  const outside = await temporaryFolder()
  await symlink(root, join(outside, 'link'))
  const far = toolIn({ cwd: outside, env })
  // The Workspace is named by its link and the file's folder by its own path; both spellings must
  // come out as the same place.
  expect(await far(['validate', join(root, 'notes'), '--workspace', 'link'])).toEqual(checked)
  // Without `--workspace` the search starts at the shell's folder and finds no root there.
  expect(await far(['studies'])).toEqual({
    code: 2,
    out: [],
    err: [
      `Not inside a Quillmoor Workspace: ${outside}`,
      'Run quillmoor from the Workspace folder, or pass --workspace <folder>.',
    ],
  })
})

test('a folder behind a link that leads out isn’t told as empty', async () => {
  const { root, run } = await workspaceWithShell()
  await symlink(await temporaryFolder('outside'), join(root, 'insights'))
  // The list itself succeeds, hence code 0; the warning goes to `err`, which keeps `out` fit for a
  // pipe.
  expect(await run(['insights'])).toEqual({
    code: 0,
    out: ['No insights yet.'],
    err: [expect.stringContaining("insights can't be read. It is a link that leads out")],
  })
})

test('a sandbox that hides the app’s own folder is named as the reason', async () => {
  const { root } = await workspaceWithShell()
  // Nobody may make folders there, not even root.
  const run = toolIn({ cwd: root, env: { QUILLMOOR_DATA: '/sys/quillmoor' } })
  // The failed write carries a path that begins with the data folder, which is how `openHere`
  // tells this case from other failures and swaps in its explanation.
  expect(await run(['studies'])).toEqual({
    code: 2,
    out: [],
    err: [
      `Can't open the Workspace at ${root}: This shell may not write to /sys/quillmoor, where the History is kept.`,
      'Allow it there, or run the command outside the sandbox.',
    ],
  })
})

test('the help lists every command and each way to call it, for a terminal and a pipe', async () => {
  // Help is answered before a Workspace is looked for, so the root of the disk will do as a
  // folder.
  const run = toolIn({ cwd: '/' })
  const text = (await run([])).out.join('\n')
  // Calls are the lines indented by exactly two spaces. A command may have several, and the Set
  // keeps the first of each in order, so the sequence of commands is checked too.
  const calls = text.split('\n').filter((line) => /^ {2}\S/.test(line))
  expect([...new Set(calls.map((call) => call.trim().split(' ')[0]))].join(' ')).toBe(
    'validate open seek focus history undo sync merge-driver analysis query next studies questions codes export report insights summary help',
  )
  expect(calls).toContain('  query uncited --study <study> [--json]')
  expect((await run(['query', '--help'])).out.join('\n')).toContain(
    '\n  quillmoor query uncited --study <study> [--json]\n',
  )

  // Even with 240 columns to fill, lines end by column 100.
  const widest = (shown: string) => Math.max(...shown.split('\n').map((line) => line.length))
  expect(widest(text)).toBeLessThanOrEqual(80)
  expect(widest(help(RESEARCH_COMMANDS, 240))).toBeLessThanOrEqual(100)
})

test('problems are listed with their lines and fixes', async () => {
  const { run } = await workspaceWithShell({ 'a.yaml': 'a: 1\nb: [', 'b.json': '{' })
  const { code, out } = await run(['validate'])
  expect(code).toBe(1)
  expect(out[0]).toMatch(/^a\.yaml:2 {2}error {2}Invalid YAML: /)
  expect(out[1]).toMatch(/^ {4}fix: Fix the YAML syntax/)
  expect(out.slice(-2)).toEqual(['', '✗ 2 errors, 0 warnings in 3 files checked.'])
})

test('what stands in a file gives the reader’s terminal no orders', async () => {
  // Holds an escape sequence, a one-character C1 sequence start, a line break and a tab. The
  // control characters vanish and the last two become spaces, which gives `shown`.
  const name = 'A\x1b]0;title\x07\u009b31m\nB\tC'
  const { run } = await workspaceWithShell({
    'studies/a/study.yaml': `id: study-0000000001\nname: ${JSON.stringify(name)}\n`,
    'studies/a/c\x1b[2J\nd.yaml': 'a: [',
  })
  const shown = 'A]0;title31m B C'
  // Tabs part the columns here, so a tab or line break left in the name would look like another
  // column or row.
  expect((await run(['studies'])).out).toEqual([`study-0000000001\t${shown}\tstudies/a`])
  expect((await run(['next', 'studies/a'])).out[0]).toBe(`Study: ${shown} (studies/a)`)
  expect((await run(['validate'])).out[0]).toMatch(/^studies\/a\/c\[2J d\.yaml:1 {2}error/)
  const { out } = await run(['studies', '--json'])
  expect(JSON.parse(out.join('\n'))[0].name).toBe(name)
  expect(out.join('')).not.toContain('\u009b')
})

const PLAN = 'studies/a/plan/plan.md'
/**
 * The question has no id yet. Listing questions gives it one and saves the plan, which makes
 * `questions` a command with something to undo.
 */
const withQuestion = { [PLAN]: '## Research questions\n\n- Why do people leave?\n' }

test('what a command changes is one entry, the agent’s in its shell; undo spares later changes', async () => {
  const { run, env, root, read, write } = await workspaceWithShell(withQuestion)
  const asked = ['questions', 'studies/a/']
  expect((await run(asked)).out).toEqual(['RQ 1\trq-people-leave-23a1\tWhy do people leave?'])
  const { out } = await run(['history'])
  expect(out).toEqual([
    expect.stringMatching(
      /^\w+-\w+ {2}\d{4}-\d\d-\d\d \d\d:\d\d {2}quillmoor questions {2}1 file$/,
    ),
    `    changed ${PLAN}`,
  ])
  // The entry's id is the first word of its line, and `undo` takes it.
  const entry = out[0]!.split(' ')[0]!

  // Once the file differs from what the command left, `undo` stops with code 1 and names it;
  // `--force` then restores over `mine`.
  await write(PLAN, 'mine')
  expect(await run(['undo', entry])).toEqual({
    code: 1,
    out: [],
    err: [
      'Changed since, so undoing would overwrite:',
      `  ${PLAN} (outside the app)`,
      'Run again with --force to restore anyway.',
    ],
  })
  expect((await run(['undo', entry, '--force'])).out).toEqual(['✓ Undid “quillmoor questions”.'])
  expect(await read(PLAN)).toBe(withQuestion[PLAN])

  await run(['history', '--hook', 'prompt'], { session_id: 's', prompt: '/write-plan', cwd: root })
  // The undo took the question's id away again, so the same command has a change to record. With
  // `CLAUDECODE` set, the entry is named after the prompt's `/write-plan` instead of the command.
  await toolIn({ cwd: root, env: { ...env, CLAUDECODE: '1' } })(asked)
  expect((await run(['history'])).out[0]).toMatch(/ {2}Agent: write-plan {2}1 file$/)
})

test('an agent’s edits are one entry, and its mistakes come back to it', async () => {
  const { run, root, workspace, write } = await workspaceWithShell()
  const hook = (kind: string, path: string) =>
    run(['history', '--hook', kind], {
      session_id: 's',
      cwd: root,
      tool_input: { file_path: path },
    })
  const silent = { code: 0, out: [], err: [] }
  expect(await run(['history', '--hook', 'prompt'], { session_id: 's', cwd: root })).toEqual(silent)
  // An edit is recorded by a pair of hooks around the write. The path is relative before and
  // absolute after, and both must mean the same file.
  for (const path of ['a.yaml', 'new/b.md']) {
    expect(await hook('before', path)).toEqual(silent)
    await write(path, 'a: [')
    expect(await hook('after', join(root, path))).toEqual(silent)
  }
  expect(await hook('before', '/elsewhere/c.md')).toEqual(silent)
  // Two files share one entry since both edits carry the same session; the path outside the
  // Workspace adds nothing.
  expect(
    (await workspace.history.list()).map(({ label, actor, files }) => [label, actor, files.length]),
  ).toEqual([['Agent', 'agent', 2]])

  const check = (path: string) =>
    run(['validate', '--hook'], { cwd: root, tool_input: { file_path: path } })
  const { code, out, err } = await check('a.yaml')
  expect([code, out, err[0]]).toEqual([
    2,
    [],
    'quillmoor validate found problems in a.yaml; fix them before continuing:',
  ])
  expect(err[1]).toMatch(/^a\.yaml:1 {2}error {2}Invalid YAML/)
  // Silent for three reasons: no error is found in the Markdown file, `gone.yaml` doesn't exist,
  // and the last path has no Workspace around it.
  for (const path of ['new/b.md', 'gone.yaml', '/elsewhere/c.yaml'])
    expect(await check(path)).toEqual(silent)
})

test('an agent’s edit can be undone after its Study was renamed outside the app', async () => {
  const study = { 'studies/old/study.yaml': 'name: Trips\n', 'studies/old/plan.md': 'old' }
  const { workspace, root, read, write, run } = await workspaceWithShell(study)
  const edited = { session_id: 's', tool_input: { file_path: join(root, 'studies/old/plan.md') } }
  await run(['history', '--hook', 'before'], edited)
  await write('studies/old/plan.md', 'new')
  await run(['history', '--hook', 'after'], edited)
  // The entry was recorded under `studies/old`, so the undo has to follow the Study to its new
  // folder instead of bringing the old one back.
  await rename(join(root, 'studies/old'), join(root, 'studies/trips'))
  const [edit] = await workspace.history.list()
  expect(await run(['undo', edit!.id])).toMatchObject({ code: 0 })
  expect(await read('studies/trips/plan.md')).toBe('old')
})

test('hooks never disturb the agent', async () => {
  const { run } = await workspaceWithShell()
  const hooks = [
    'history --hook',
    'history --hook dance',
    'history --hook before',
    'history --hook prompt',
    'history --hook stop',
    'validate --hook',
  ]
  // Six hooks with four inputs each. Hook and input stand in the compared value so that a failure
  // shows which pair broke.
  for (const hook of hooks)
    for (const input of ['', 'not JSON', '[]', '{"tool_input":7}'])
      expect([hook, input, await run(hook.split(' '), input)]).toEqual([
        hook,
        input,
        { code: 0, out: [], err: [] },
      ])
})

test('the agent learns what the researcher has in front', async () => {
  const { run, workspace, root } = await workspaceWithShell({ 'notes.md': '' })
  const nothing = 'Nothing is open in Quillmoor: no tab in front, or the app is closed.'
  expect((await run(['focus'])).out).toEqual([nothing])
  // The test plays the app's part here: it sets the focus, and the command in its shell reads it.
  await workspace.setFocus({ file: 'notes.md' })
  const line = "Open in Quillmoor: File 'notes.md' (notes.md)"
  expect((await run(['focus'])).out).toEqual([line])
  const { out } = await run(['history', '--hook', 'prompt'], {
    cwd: root,
    hook_event_name: 'BeforeAgent',
  })
  // The event's name is passed through from the input, and the line is the one that `focus`
  // prints.
  expect(out.map((text) => JSON.parse(text))).toEqual([
    { hookSpecificOutput: { hookEventName: 'BeforeAgent', additionalContext: line } },
  ])
})

test('a hook in a Workspace of the app’s former name takes it over first', async () => {
  const { run, root, workspace, write } = await workspaceWithShell()
  // Puts the folder back under the former name, so the first hook meets a Workspace that hasn't
  // been taken over yet.
  await rename(join(root, '.quillmoor'), join(root, '.tolvane'))
  const input = { cwd: root, tool_input: { file_path: 'a.md' } }
  await run(['history', '--hook', 'before'], input)
  await write('a.md', 'new')
  await run(['history', '--hook', 'after'], input)
  expect((await workspace.history.list())[0]?.files).toHaveLength(1)
})
