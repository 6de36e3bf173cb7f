/*
 * Runs `validate` on real files in temporary Workspaces and compares what it returns, order
 * included. The first test mixes one small validator with plain syntax checks, the second puts
 * links and a pipe among the files, and the third makes a single read fail. The validator also
 * speaks up about an empty list of pets, so the second test has to strip its messages.
 */
import { execFileSync } from 'node:child_process'
import { symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import type { Module } from './model/module'

/**
 * The same words stand in `parseReporting`, and both have to change together.
 */
const FIX = 'Fix the YAML syntax (indentation, quotes, colons) so the file parses.'

const module: Module = {
  id: 'test',
  label: 'Test',
  entityTypes: [],
  folders: [],
  validators: [
    {
      id: 'pets',
      matches: (path) => path.endsWith('pets.yaml'),
      check(file) {
        // The next line asks again: a broken file must still give a single syntax issue.
        file.yaml()
        const lineOf = file.yaml()?.lineOf
        // Broken YAML gives null, so `a/broken/pets.yaml` gets its syntax issue and none of those
        // below.
        if (!lineOf) return
        // Bo has no `age`, so the line is that of Bo's entry, 4. The repeat must be dropped.
        file.error('about the second pet', { line: lineOf(['pets', 1, 'age']) })
        file.error('about the second pet', { line: lineOf(['pets', 1, 'age']) })
        file.warning('about the file', { fix: 'Do this.' })
        file.error('about the first', { line: lineOf(['pets', 0]) })
      },
    },
  ],
}

test('each file is checked once, its issues in order and said once', async () => {
  const { workspace } = await temporaryWorkspace({
    modules: [module],
    files: {
      'a/pets.yaml': '# Pets\npets:\n  - name: Ada\n  - name: Bo\n    mood: good\n',
      'a/broken/pets.yaml': 'pets: [\n',
      'a/notes.md': '# no syntax to check',
      'a/data.json': '{',
      'a/alias.yml': 'a: 1\ntitle: *important\n',
      'B/fine.yaml': 'a: 1',
    },
  })
  // `a/alias.yml` is reached three times, by itself, through `a` and through `./a/`, and may be
  // listed once. `gone` adds nothing and doesn't fail.
  const { checked, issues } = await workspace.validate(['a/alias.yml', 'a', './a/', 'B', 'gone'])
  // Plain comparison puts `B` before `a`. The notes are absent: no validator matches them and
  // their ending has no syntax.
  expect(checked).toEqual([
    'B/fine.yaml',
    'a/alias.yml',
    'a/broken/pets.yaml',
    'a/data.json',
    'a/pets.yaml',
  ])
  expect(issues).toEqual([
    {
      path: 'a/alias.yml',
      severity: 'error',
      message: expect.stringMatching(/^Invalid YAML: .*\*important/),
      line: 2,
      fix: FIX,
    },
    {
      path: 'a/broken/pets.yaml',
      severity: 'error',
      message: expect.stringMatching(/^Invalid YAML: /),
      line: 2,
      fix: FIX,
    },
    {
      path: 'a/data.json',
      severity: 'error',
      message: expect.stringMatching(/^Invalid JSON: /),
      fix: 'Fix the syntax so the file parses.',
    },
    { path: 'a/pets.yaml', severity: 'warning', message: 'about the file', fix: 'Do this.' },
    { path: 'a/pets.yaml', severity: 'error', message: 'about the first', line: 3 },
    { path: 'a/pets.yaml', severity: 'error', message: 'about the second pet', line: 4 },
  ])
  await expect(workspace.validate(['../x'])).rejects.toThrow('Path is outside the Workspace: ../x')
})

test('a link that never ends or leads out is told, in a folder and by itself', async () => {
  const { workspace } = await temporaryWorkspace({
    modules: [module],
    files: { 'a/pets.yaml': 'pets: []\n' },
  })
  // The links to `pets.yaml` and to `gone` must stay unmentioned: one stays inside, the other
  // leads nowhere.
  for (const [name, target] of [
    ['zoo-pets.yaml', '/dev/zero'],
    ['same-pets.yaml', 'pets.yaml'],
    ['gone-pets.yaml', 'gone'],
    ['sessions', tmpdir()],
  ] as const)
    await symlink(target, join(workspace.root, 'a', name))
  execFileSync('mkfifo', [join(workspace.root, 'a/pipe-pets.yaml')])
  const told = async (path: string) =>
    (await workspace.validate([path])).issues.flatMap(({ path, severity, message }) =>
      message.startsWith('about') ? [] : `${severity} ${path}: ${message.slice(0, 22)}`,
    )
  const [pipe, folder, zoo] = [
    "error a/pipe-pets.yaml: This isn't an ordinary",
    'warning a/sessions: This is a link that le',
    'error a/zoo-pets.yaml: This is a link that le',
  ]
  // Only the link named `sessions` is a mere warning, since no validator or syntax looks for a
  // file of that name.
  expect(await told('')).toEqual([pipe, folder, zoo])
  expect(await told('a/zoo-pets.yaml')).toEqual([zoo])
  expect(await told('a/sessions')).toEqual([folder])
})

test('a file that nobody may read is an error among the others', async () => {
  const files = { 'a.yaml': 'a: [', 'b.yaml': 'b: 1', 'c.yaml': 'c: [' }
  const { workspace, root } = await temporaryWorkspace({ modules: [module], files })
  // Taken before the replacement below, which would otherwise call itself.
  const { readFile } = workspace
  workspace.readFile = async (path) => {
    if (path !== 'b.yaml') return readFile(path)
    // The path is absolute, as in the system's own errors, and has to be recognised as `b.yaml`
    // again.
    throw Object.assign(new Error('EACCES'), { code: 'EACCES', path: join(root, path) })
  }
  const { issues } = await workspace.validate()
  expect(issues.map(({ path, message }) => [path, message.slice(0, 12)])).toEqual([
    ['a.yaml', 'Invalid YAML'],
    ['b.yaml', 'You have no '],
    ['c.yaml', 'Invalid YAML'],
  ])
})
