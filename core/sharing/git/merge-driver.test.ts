/*
 * Runs a real `git merge` with the driver registered, to check what git itself makes of its exit
 * codes. A helper bundles `runMergeDriver` behind a shell launcher; the test then gives two
 * branches rival edits of the same files and merges them. The driver and the attributes must be in
 * place before the merge, or git would use its own line merge.
 */
import { chmod, mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import { expect, test } from 'vitest'
import { git, repository } from '../../../test/git'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from './git-blocks'
import { mergeDriverCommand } from './guard/own-settings'
import { configureMergeDriver } from './merge-driver'

/** The tool's `merge-driver` command alone, in a folder whose name needs quoting. */
async function driverLauncher(): Promise<string> {
  const folder = join(await temporaryFolder(), "Ana's tools")
  await mkdir(folder)
  // The entry drops its first argument, the command's name, and hands on the remaining paths. The
  // exit code carries the answer: git takes 1 as a clash.
  await build({
    stdin: {
      contents: `
        import { runMergeDriver } from './merge-driver'
        const [, ...files] = process.argv.slice(2)
        runMergeDriver(...files).then((code) => { process.exitCode = code })`,
      resolveDir: import.meta.dirname,
    },
    outfile: join(folder, 'driver.cjs'),
    bundle: true,
    platform: 'node',
  })
  const launcher = join(folder, 'quillmoor')
  // `$0` leads to the bundle beside the launcher, whatever folder git runs it from.
  await writeFile(
    launcher,
    `#!/bin/sh\nexec '${process.execPath}' "$(dirname "$0")/driver.cjs" "$@"\n`,
  )
  await chmod(launcher, 0o755)
  return launcher
}

test('git merges Notes by item and leaves real clashes and other encodings alone', async () => {
  const root = await temporaryFolder()
  const run = (...args: string[]) =>
    git(root, '-c', 'user.name=Ana', '-c', 'user.email=a@b.c', ...args)
  // In latin1 `\xe9` is a single byte, which is not valid UTF-8 before a line break, so the driver
  // returns 1 for that file.
  const save = async (message: string, files: Record<string, string>) => {
    for (const [path, text] of Object.entries(files))
      await writeFile(join(root, path), text, path.startsWith('latin') ? 'latin1' : 'utf8')
    await run('add', '-A')
    expect(await run('commit', '-qm', message)).toMatchObject({ code: 0 })
  }
  const note = (id: string, text = id) => `  - id: ${id}\n    text: ${text}\n    phone: 0791\n`
  const files = (mark: string) => ({
    'my notes.yaml': `notes:\n${note('a')}${note(mark)}`,
    'clash.md': `One ${mark}\n`,
    'latin.csv': `caf\xe9\n${mark}\n\xfc\n`,
  })

  await run('init', '-q', '-b', 'main')
  await configureMergeDriver(repository(root), mergeDriverCommand(await driverLauncher()))
  // Goes into the first commit, so both branches carry it.
  await ensureBlock(join(root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
  await save('Start', {
    'my notes.yaml': `notes:\n${note('a')}`,
    'clash.md': 'One\n',
    'latin.csv': 'caf\xe9\nx\n\xfc\n',
  })
  await run('checkout', '-qb', 'team')
  await save('Theirs', files('theirs'))
  await run('checkout', '-q', 'main')
  await save('Ours', files('ours'))

  // Two files stay open, hence 1 although the Notes merged.
  expect(await run('merge', 'team')).toMatchObject({ code: 1 })
  const unmerged = (await run('diff', '--name-only', '--diff-filter=U')).out
  expect(unmerged).toBe('clash.md\nlatin.csv\n')
  expect(await readFile(join(root, 'my notes.yaml'), 'utf8')).toBe(
    `notes:\n${note('a')}${note('theirs')}${note('ours')}`,
  )
  // The driver returned 1 without writing, so ours stands with no conflict markers.
  expect(await readFile(join(root, 'clash.md'), 'utf8')).toBe('One ours\n')
  expect(await readFile(join(root, 'latin.csv'), 'latin1')).toBe('caf\xe9\nours\n\xfc\n')
})
