/*
 * Runs `workspace.scaffold()` on temporary folders and compares what it reports in `created` with
 * what the disk then holds. The tests start from an empty folder, from files of the researcher,
 * from damaged or outdated files of the app, or from a Workspace under the former name. Several
 * scaffold a second time, since a repeated run has to find nothing left to do. The private store's
 * place is given explicitly where a test is about the rules or settings that depend on it.
 */
import { mkdir, readFile, readlink, stat, symlink, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { diskWithoutLinks } from '../../test/disk-without-links'
import { git } from '../../test/git'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { END_MARKER, START_MARKER } from './model/agent-block'
import { privateStoreRules } from './private-rules'
import { SKILLS } from './texts'

/**
 * Leaves the folder without a manifest, so that the test's own `scaffold` or opening is the first
 * to touch it. Tests that leave this out can read a manifest before they scaffold.
 */
const NEW = { setUp: false }
const json = async (root: string, path: string) =>
  JSON.parse(await readFile(join(root, path), 'utf8'))

test('an empty folder becomes a Workspace; doing it again changes nothing', async () => {
  // The store lies in the home folder here, so the rules expected below begin with `~/`; a store
  // elsewhere gets an absolute path instead.
  const { workspace, root, read } = await temporaryWorkspace({
    ...NEW,
    privateStoreRoot: join(homedir(), 'Library/Quillmoor/private'),
  })
  const { manifest, created } = await workspace.scaffold()
  expect(manifest.id).toMatch(/^ws-[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/)
  // The order is that of the steps in `scaffold`. `.claude/settings.json` passes through three of
  // them, the default file, the hooks and the private rules, yet stands here once because the
  // paths are gathered in a Set. Parents made along the way, such as `reports/brands`, aren't
  // reported.
  expect(created).toEqual([
    '.quillmoor',
    '.quillmoor/workspace.json',
    'skills',
    'insights',
    'codebook',
    'studies',
    'codebook/codebook.yaml',
    'reports/brands/default.yaml',
    ...Object.keys(SKILLS).map((skill) => `skills/${skill}/SKILL.md`),
    '.claude/skills',
    'AGENTS.md',
    'CLAUDE.md',
    '.claude/settings.json',
    '.codex/hooks.json',
    '.gemini/settings.json',
    '.gitignore',
    '.gitattributes',
  ])
  // An empty `created` would not betray a file rewritten with the same text; the modification
  // times would.
  const written = () =>
    Promise.all(created.map(async (path) => (await stat(join(root, path))).mtimeMs))
  const before = await written()
  expect(await workspace.scaffold()).toEqual({ manifest, created: [] })
  expect(await written()).toEqual(before)

  const settings = await json(root, '.claude/settings.json')
  const store = `~/Library/Quillmoor/private/${manifest.id}/**`
  expect(settings.permissions).toEqual({
    allow: ['Bash(quillmoor)', 'Bash(quillmoor *)'],
    deny: [`Read(${store})`, `Edit(${store})`],
  })
  expect(settings.hooks.PostToolUse).toEqual([
    {
      matcher: 'Write|Edit|MultiEdit',
      hooks: [{ type: 'command', command: 'quillmoor validate --hook' }],
    },
    {
      matcher: 'Write|Edit|MultiEdit|NotebookEdit',
      hooks: [{ type: 'command', command: 'quillmoor history --hook after' }],
    },
  ])
  // The target is relative to `.claude`, so the link still holds when the whole Workspace is
  // moved.
  expect(await readlink(join(root, '.claude/skills'))).toBe('../skills')
  // The `s` flag lets `.` run across lines: the pattern pins the start of the derived block, the
  // blank line between the two blocks and the very end of the file.
  expect(await read('.gitignore')).toMatch(
    /^# Quillmoor: derived.+\.DS_Store\n\._\*\n.+\n\n# .+\*\.wmv\n$/s,
  )
  const { issues } = await workspace.validate()
  expect(issues).toEqual([])
})

test('a disk without links holds a Workspace, whose skills go by their files', async () => {
  // Takes links away until the function it returns is called, which is how the second half of the
  // test gets them back.
  const knowsLinks = diskWithoutLinks()
  const { workspace } = await temporaryWorkspace(NEW)
  const { created } = await workspace.scaffold()
  expect(created).toEqual(expect.arrayContaining(['skills/write-plan/SKILL.md', 'AGENTS.md']))
  const linked = async () => (await workspace.skills()).map((skill) => skill.linked)
  // The Set folds all answers into one value. An empty list of skills would fail here as well,
  // since it gives an empty Set.
  expect(new Set(await linked())).toEqual(new Set([false]))
  knowsLinks()
  // `toMatchObject` wants arrays of equal length, so the link is the one thing added: the skills
  // themselves aren't written again.
  expect(await workspace.scaffold()).toMatchObject({ created: ['.claude/skills'] })
  expect(new Set(await linked())).toEqual(new Set([true]))
})

test('what the researcher wrote stays, and only what is missing is added', async () => {
  // Each entry is a different obstacle: plain text, a hooks file that is broken JSON, one that is
  // valid JSON but no object, and settings whose `Stop` isn't a list.
  const theirs = {
    'CLAUDE.md': 'mine',
    'codebook/codebook.yaml': 'codes: [] # mine\n',
    '.codex/hooks.json': '{ "broken": ',
    '.claude/settings.json': JSON.stringify({
      spinnerTipsEnabled: true,
      hooks: {
        PostToolUse: [{ hooks: [{ type: 'command', command: 'nice quillmoor validate --hook' }] }],
        Stop: 'nothing',
      },
    }),
    '.gemini/settings.json': '[]',
    'skills/write-plan/SKILL.md': '# My way to plan',
  }
  const { workspace, root, read } = await temporaryWorkspace({ files: theirs })
  const { created } = await workspace.scaffold()
  // The Claude settings are left out because they do gain hooks; they are checked key by key
  // below.
  const kept = Object.entries(theirs).filter(([path]) => !path.startsWith('.claude'))
  for (const [path, text] of kept) {
    expect(await read(path)).toBe(text)
    expect(created).not.toContain(path)
  }
  const { hooks, permissions, spinnerTipsEnabled } = await json(root, '.claude/settings.json')
  // The default permissions come with a newly made settings file, not with one that was there
  // before, and without a private store no deny rules are added.
  expect([permissions, spinnerTipsEnabled]).toEqual([undefined, true])
  expect(Object.keys(hooks)).toEqual(['PostToolUse', 'Stop', 'UserPromptSubmit', 'PreToolUse'])
  // In an empty folder the app has two entries here. A third would mean that the researcher's own
  // way to run the validate command, with `nice` before it, wasn't recognised.
  expect(hooks.PostToolUse).toHaveLength(2)
  expect(hooks.Stop).toEqual([
    { hooks: [{ type: 'command', command: 'quillmoor history --hook stop' }] },
  ])
  expect(await workspace.scaffold()).toMatchObject({ created: [] })
})

test('what a power cut emptied is written anew', async () => {
  const { workspace, write, read } = await temporaryWorkspace({ privateStoreRoot: '/data/private' })
  await workspace.scaffold()
  const paths = [
    'skills/write-plan/SKILL.md',
    'AGENTS.md',
    '.claude/settings.json',
    '.codex/hooks.json',
    '.gemini/settings.json',
  ]
  const whole = await Promise.all(paths.map(read))
  // Even places get as many zeros as the file had characters, odd ones get nothing, so both traces
  // of a power cut are tried. `isEmptied` has to accept either.
  for (const [place, path] of paths.entries())
    await write(path, place % 2 ? '' : '\0'.repeat(whole[place]!.length))
  expect(await workspace.scaffold()).toMatchObject({ created: paths })
  expect(await Promise.all(paths.map(read))).toEqual(whole)
})

test('rules for the private store follow the Workspace to another account', async () => {
  // A home folder beside the current one, as it would be in settings written under another
  // account.
  const store = join(dirname(homedir()), 'someone/Library/private')
  const { workspace, root, write } = await temporaryWorkspace({ privateStoreRoot: '/data/private' })
  const { id } = (await workspace.manifest())!
  const own = privateStoreRules(`/data/private/${id}`)
  expect(own[0]).toBe(`Read(//data/private/${id}/**)`)
  // None of these may go: a rule for another path, one for the store of another Workspace, whose
  // last folder differs from this id, and an entry that isn't text at all.
  const others = ['Read(./secret)', `Read(/${store}/ws-other/**)`, 7]
  const deny = [`Read(/${store}/${id}/**)`, ...others]
  await write('.claude/settings.json', JSON.stringify({ permissions: { deny, ask: [] } }))
  await workspace.scaffold()
  const { permissions } = await json(root, '.claude/settings.json')
  // What is kept comes first in its old order, the new rules follow; `ask` shows that the rest of
  // the permissions survives.
  expect(permissions).toEqual({ deny: [...others, ...own], ask: [] })
})

test('the instruction block follows the app, the text around it stays', async () => {
  const { workspace, root, read, write } = await temporaryWorkspace()
  await workspace.scaffold()
  const block = await read('AGENTS.md')
  expect(block).toContain('- `codebook/`: Research\n- `studies/`: Research\n')
  // Windows line ends alone don't make a block outdated, so the file has to stay exactly as
  // written.
  const windows = `Ours.\n${block}Last.\n`.replaceAll('\n', '\r\n')
  await write('AGENTS.md', windows)
  await workspace.scaffold()
  expect(await read('AGENTS.md')).toBe(windows)
  // Only the headings change. The markers stay, and by them the block is found again.
  const outdated = block.replace(/^## .*$/gm, '## Old')
  await write('AGENTS.md', `Ours first.\n\n${outdated}\nOurs last.\n`)
  expect(await workspace.scaffold()).toMatchObject({ created: ['AGENTS.md'] })
  expect(await read('AGENTS.md')).toBe(`Ours first.\n\n${block}\nOurs last.\n`)

  // A repository without a single commit is enough for the block to gain its part on git.
  await git(root, 'init', '-q')
  await workspace.scaffold()
  expect(await read('AGENTS.md')).toMatch(/## Git\n.+\n\n## Research\n/s)
  // An end marker without its start is no block, and the file isn't empty either, so nothing is
  // added.
  await write('AGENTS.md', '<!-- quillmoor:end -->\nNo block, please.')
  expect(await workspace.scaffold()).toMatchObject({ created: [] })
})

test('what isn’t written in UTF-8 stays byte for byte', async () => {
  // In Latin-1 `\xe9` is a single byte that isn't valid UTF-8 here. Decoded loosely and written
  // back, it would turn into a replacement character.
  const latin = (text: string) => Buffer.from(`${text} caf\xe9`, 'latin1')
  // Each file would be a candidate for change if it could be read: an outdated block between
  // markers, settings without hooks, a skill that differs from the app's.
  const theirs = {
    'AGENTS.md': latin(`${START_MARKER}\nold\n${END_MARKER}`),
    '.claude/settings.json': Buffer.concat([latin('{"note":"'), Buffer.from('"}')]),
    'skills/write-plan/SKILL.md': latin('# Mine'),
  }
  const { workspace, root } = await temporaryWorkspace({ files: theirs })
  await workspace.scaffold()
  for (const [path, bytes] of Object.entries(theirs))
    expect(await readFile(join(root, path))).toEqual(bytes)
})

test('a link in a commit can’t lead the app’s lines out of the Workspace', async () => {
  const { workspace, root } = await temporaryWorkspace()
  // Both links lead to the same file outside. Its `{}` is a valid settings object, so a write that
  // followed the link would show at once.
  const outside = join(await temporaryFolder(), 'settings.json')
  await writeFile(outside, '{}')
  await mkdir(join(root, '.claude'))
  for (const path of ['.claude/settings.json', '.gitignore'])
    await symlink(outside, join(root, path))
  await workspace.scaffold()
  expect(await readFile(outside, 'utf8')).toBe('{}')
})

test('a Workspace of the former name is taken over when it opens', async () => {
  const legacy = {
    '.tolvane/workspace.json': '{"id":"ws-old","format":1}',
    '.tolvane/skills.json': '{"installed":["write-plan"],"versions":{}}',
    'AGENTS.md': 'Ours.\n<!-- tolvane:start (old) -->\nold\n<!-- tolvane:end -->\n',
    '.claude/settings.json':
      '{"permissions":{"allow":["Bash(tolvane *)","Bash(ls)"]},"hooks":{"Stop":[{"hooks":[{"command":"tolvane history --hook stop"},{"command":"tolvane-x"}]}]}}',
    '.gitignore': '# Tolvane: derived and machine-local\n.tolvane/index/\nold/.tolvane/\n',
    'skills/write-plan/SKILL.md': 'TolvaneX: run tolvane plan, not tolvanes',
  }
  const { workspace, root, read } = await temporaryWorkspace({ ...NEW, files: legacy })
  // The id is already there before `scaffold` runs: opening the Workspace is what moves the old
  // folder.
  expect(await workspace.manifest()).toMatchObject({ id: 'ws-old' })
  expect(await workspace.exists('.tolvane')).toBe(false)
  // The entry for the app's own folder is renamed, while the one under `old/` stays, as it speaks
  // of another folder.
  expect(await read('.gitignore')).toBe(
    '# Quillmoor: derived and machine-local\n.quillmoor/index/\nold/.tolvane/\n',
  )
  // `TolvaneX` changes and `tolvanes` doesn't: the two spellings follow different rules at the end
  // of the name.
  expect(await read('skills/write-plan/SKILL.md')).toBe(
    'QuillmoorX: run quillmoor plan, not tolvanes',
  )
  const { permissions, hooks } = await json(root, '.claude/settings.json')
  expect(permissions.allow).toEqual(['Bash(quillmoor *)', 'Bash(ls)'])
  expect(hooks.Stop[0].hooks.map((hook: { command: string }) => hook.command)).toEqual([
    'quillmoor history --hook stop',
    'tolvane-x',
  ])
  // Scaffolding comes after the renaming, so it finds the markers and the hook under the new name.
  // It refreshes the block in place and adds no second `Stop` entry.
  await workspace.scaffold()
  expect(await read('AGENTS.md')).toMatch(/^Ours\.\n<!-- quillmoor:start .+end -->\n$/s)
  expect((await json(root, '.claude/settings.json')).hooks.Stop).toHaveLength(1)
})
