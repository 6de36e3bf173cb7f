/*
 * Measures the work with git in a real repository: counting changes, reading a long feed of
 * commits, searching for private values, and merging as a driver that git calls. The steps on the
 * repository build on each other: the first commit has to be there before the changed file counts
 * as one, and the feed needs the imported branch in front.
 */
import { copyFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { guardIn } from '../../core/sharing/git/guard/git-guard'
import { privateSearch } from '../../core/sharing/git/private/private-search'
import { pulledChanges } from '../../core/sharing/git/pulled-changes'
import { Repository } from '../../core/sharing/git/repository'
import { syncStatus } from '../../core/sharing/git/sync-status'
import { runProgram } from '../../core/system/run-program'
import type { Bench } from './measure'

const FILES = 20_000
const COMMITS = 500

/** Beside the bundle that this becomes a part of. */
const TOOL = fileURLToPath(new URL('../tool.cjs', import.meta.url))

export default async function gitGroup({ measure, reference, folder }: Bench): Promise<void> {
  const root = await reference(FILES)
  const repo = new Repository('git', root, guardIn(await folder('data')))
  await repo.git(['init', '-q', '-b', 'main'])
  await repo.git(['add', '-A'])
  // Given with the command, so the commit needs no identity in the settings of the machine.
  const ben = ['-c', 'user.name=Ben', '-c', 'user.email=ben@example.com']
  await repo.git([...ben, 'commit', '-qm', 'Start'])
  await writeFile(join(root, 'changed.md'), 'Changed')
  await measure('counting what waits, in 20,000 files', 500, () => syncStatus(repo))

  await repo.git(['fast-import', '--quiet'], { input: commits() })
  // Puts HEAD on the imported branch without a checkout, so the 20,000 files stay as they are on
  // the disk.
  await repo.git(['symbolic-ref', 'HEAD', 'refs/heads/team'])
  await measure('the feed of 500 commits', 1000, () => pulledChanges(repo))

  // The factor and the modulus share no divisor, so the first 50,021 words all differ.
  const word = (n: number) => `w${(n * 7919) % 50_021}`
  const values = Array.from({ length: 50_000 }, (_, n) => `I think ${word(n)} ${word(n + 1)} x`)
  await measure('50,000 private values in 100,000 lines', 1000, () => {
    const search = privateSearch(values)
    // These lines share words and a beginning with the values, but contain none of them whole, so
    // the search can't end early with a hit.
    for (let n = 0; n < 100_000; n++) search(`- I think that I said ${word(n)} ${word(n + 3)}`)
  })

  const files = await folder('merge')
  const notes = (...ids: string[]) =>
    `notes:\n${ids.map((id) => `  - id: ${id}\n    text: Said ${id}\n`).join('')}`
  // Both sides add a Note after the same first one, so the merge has to keep both.
  await writeFile(join(files, 'base'), notes('a'))
  await writeFile(join(files, 'ours'), notes('a', 'b'))
  await writeFile(join(files, 'theirs'), notes('a', 'c'))
  await measure('merging one file, as git has it done', 200, async () => {
    // A merge driver leaves its result in the file of our side, so each round needs a fresh copy.
    await copyFile(join(files, 'ours'), join(files, 'merged'))
    const args = [TOOL, 'merge-driver', 'base', 'merged', 'theirs', 'notes.yaml']
    const { code, err } = await runProgram(process.execPath, args, { cwd: files })
    if (code !== 0) throw new Error(err)
  })
}

/** A teammate's, each with another Note. */
function commits(): string {
  const lines: string[] = []
  let notes = 'notes:\n'
  for (let n = 0; n < COMMITS; n++) {
    notes += `  - id: note-${n}\n    text: Said ${n}\n    author: Ben\n`
    // fast-import reads exactly as many bytes as a `data` line says: 4 for “Note”, then the length
    // of the file in bytes, not characters. Without a `from`, the first commit begins the branch
    // and each later one follows its tip. The file is sent whole each time, one Note longer.
    lines.push(
      'commit refs/heads/team',
      `committer Ben <ben@example.com> ${1_700_000_000 + n * 1000} +0000`,
      'data 4',
      'Note',
      'M 100644 inline studies/a/sessions/s1/notes.yaml',
      `data ${Buffer.byteLength(notes)}`,
      notes,
    )
  }
  return `${lines.join('\n')}\n`
}
