/*
 * Runs research commands while another program changes the same file. Each case names a command,
 * its file, the foreign edit, the arguments and a text that can only be there when both changes
 * were kept. A spy on `readFile` slips the edit in just before the command gets the file's text.
 */
import { expect, test, vi } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const PLAN = 'studies/a/plan/plan.md'
const SESSION = 'studies/a/sessions/ana/session.yaml'
const SOURCE = 'studies/a/sources/ana/source.yaml'
const INSIGHT = 'insights/ins-a.md'
const FILES = {
  'studies/a/study.yaml': 'id: study-a\nname: Ana\n',
  [PLAN]: '# Aims\n\n## Research questions\n\n- Who is Ana?\n',
  [SESSION]: 'id: S01\nname: Ana\nattributes:\n  segment: SMB\n',
  [SOURCE]: 'title: Ana\nkind: stakeholder-notes\nstakeholder: Ana\n',
  'studies/a/synthesis/findings/f-a.md': '---\nid: f-a\n---\n# Slow\n',
  [INSIGHT]: '---\nid: ins-a\nevidence:\n---\n# Slow\n',
}

const finding = (id: string) => `  - { type: study-finding, v: 1, id: ${id} }`
/**
 * The `m` flag lets `$` match at each line's end, so the name is found in the middle of a file
 * too.
 */
const dr = [/: Ana$/gm, ': Dr Ana'] as const
/**
 * Stands both in the new attributes and as the earlier ones, so `role` is the command's only
 * change and `n: 5` must survive it.
 */
const segment = { segment: 'SMB' }

test.each<
  [command: string, file: keyof typeof FILES, theirs: readonly [RegExp, string], unknown[], string]
>([
  ['archiveStudy', 'studies/a/study.yaml', dr, ['studies/a'], 'name: Dr Ana\narchived: true'],
  ['giveQuestionIds', PLAN, [/Aims/, 'Aims\n\nTo learn.'], ['studies/a'], '- Who is Ana? <!-- rq-'],
  [
    'linkFinding',
    INSIGHT,
    [/evidence:/, `$&\n${finding('f-b')}`],
    ['ins-a', 'f-a'],
    finding('f-b'),
  ],
  ['renameSession', SESSION, dr, ['S01', 'Ana Lee', 'Ana'], 'name: Dr Ana Lee'],
  ['renameSource', SOURCE, dr, ['studies/a/sources/ana', 'Ana Lee', 'Ana'], 'title: Dr Ana Lee'],
  [
    'setSessionAttributes',
    SESSION,
    [/SMB/, 'SMB\n  n: 5'],
    ['S01', { ...segment, role: 'admin' }, segment],
    'n: 5\n  role: admin',
  ],
  [
    'setSourceKind',
    SOURCE,
    dr,
    ['studies/a/sources/ana', 'stakeholder-notes', 'Ana Lee', 'Ana'],
    'stakeholder: Dr Ana Lee',
  ],
])(
  'what another program writes while %s looks around stays',
  async (command, file, theirs, args, both) => {
    const { workspace, read, write } = await temporaryWorkspace({ files: FILES })
    // Taken before the spy is set, or the mock would call itself without end.
    const { readFile } = workspace
    // The records have been looked up before the text is read that is written over.
    vi.spyOn(workspace, 'readFile').mockImplementation(async (path) => {
      // Holds only while the file has its first text, so the foreign edit is made once and the
      // command's own result isn't edited again.
      if (path === file && (await read(file)) === FILES[file])
        await write(file, FILES[file]!.replace(...theirs))
      return readFile(path)
    })
    await workspace.run('research', command, ...args)
    expect(await read(file)).toContain(both)
  },
)
