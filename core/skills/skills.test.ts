/*
 * Follows skills through their life in a Workspace: installed, updated, edited, deleted, reset and
 * listed. Most tests put in a small module with a single skill called `plan`, whose text is a word
 * such as `old` or `new`, so that digests and releases can be played through without the real
 * texts. The real ones are checked for name, title and description. The last test looks into the
 * repository's own git history, to see that released texts which changed since are listed in
 * `EARLIER_VERSIONS`.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { git } from '../../test/git'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { openWorkspace } from '../index'
import type { Module } from '../kernel/model/module'
import { sha256 } from '../system/hash'
import { EARLIER_VERSIONS } from './earlier-versions'
import { skillFile } from './install-skills'
import { SKILLS } from './texts'

/**
 * `earlier` holds plain texts, which are hashed here because a module names its former versions by
 * digest.
 */
const module = (skills: Record<string, string>, earlier: string[] = []): Module => ({
  id: 'm',
  label: 'M',
  entityTypes: [],
  folders: [],
  skills,
  skillVersions: { plan: earlier.map(sha256) },
})

const PLAN = skillFile('plan')
/**
 * The record as it stands after the app wrote `text`, whatever the file holds by now.
 */
const INSTALLED = (text: string) =>
  JSON.stringify({ installed: ['plan'], versions: { plan: sha256(text) } })

// The digest in the record decides. With `old` recorded and `old` in the file, nobody touched it,
// so `new` replaces it; with `mine` in the file it stays and is shown as `update`. If the record
// already has the digest of `new`, there is nothing to update to, and the same file is merely
// `edited`. `ancient` matches no record but is one of the module's earlier versions, so it counts
// as unedited too.
test.each<[string, string | null, string | null, string | null, string | undefined]>([
  // case, skills record, file before, file after, shown as
  ['new', null, null, 'new', undefined],
  ['the researcher’s own', null, 'mine', 'mine', 'update'],
  ['deleted', INSTALLED('old'), null, null, undefined],
  ['current', INSTALLED('old'), 'new', 'new', undefined],
  ['unedited', INSTALLED('old'), 'old', 'new', undefined],
  ['unedited, of an earlier release', INSTALLED('other'), 'ancient', 'new', undefined],
  ['edited before the app’s text changed', INSTALLED('old'), 'mine', 'mine', 'update'],
  ['edited', INSTALLED('new'), 'mine', 'mine', 'edited'],
])('a skill that is %s', async (_, record, before, after, edited) => {
  const { workspace, read } = await temporaryWorkspace({
    modules: [module({ plan: 'new' }, ['ancient'])],
    files: {
      ...(record && { '.quillmoor/skills.json': record }),
      ...(before && { [PLAN]: before }),
    },
  })
  const { created } = await workspace.scaffold()
  // Reported exactly when the file changed; a deleted skill is null before and after.
  expect(created.includes(PLAN)).toBe(before !== after)
  expect(await read(PLAN).catch(() => null)).toBe(after)
  expect((await workspace.skills())[0]?.edited).toBe(edited)
  // A second run must change nothing in any of the cases, or opening a Workspace would go on
  // altering it.
  expect((await workspace.scaffold()).created).toEqual([])
})

test('an older app leaves the texts of a newer one as they are', async () => {
  const { root, read } = await temporaryWorkspace()
  // Each opening gets a data folder of its own, so what one release knows of another has to come
  // from the Workspace.
  const openWith = async (release: string, text: string) => {
    const modules = [{ ...module({ plan: text }), agentInstructions: text }]
    const options = { modules, release, watch: false, dataRoot: await temporaryFolder() }
    const workspace = await openWorkspace(root, options)
    onTestFinished(() => workspace.close())
    return { workspace, ...(await workspace.scaffold()) }
  }
  const texts = () => Promise.all([PLAN, 'AGENTS.md', '.quillmoor/skills.json'].map(read))
  await openWith('1.9.0', 'old')
  // 1.10.0 follows 1.9.0 by number, though as plain text it would sort before it.
  expect((await openWith('1.10.0', 'new')).created).toEqual([PLAN, 'AGENTS.md'])
  const newer = await texts()

  const { workspace, created } = await openWith('1.9.0', 'old')
  expect(created).toEqual([])
  // The file differs from the text of the older app, but that is no edit by the researcher.
  expect((await workspace.skills())[0]?.edited).toBeUndefined()
  await expect(workspace.resetSkill(PLAN)).rejects.toThrow('A newer Quillmoor')
  expect(await texts()).toEqual(newer)

  // A later release may say it in another way.
  const record = JSON.parse(newer[2]!)
  // As text the object becomes `[object Object]`, which is no version number. `isOfNewerRelease`
  // takes such a release for a later one, so even 1.11.0 keeps its hands off.
  await writeFile(join(root, '.quillmoor/skills.json'), JSON.stringify({ ...record, release: {} }))
  expect((await openWith('1.11.0', 'newest')).created).toEqual([])
})

test('a reset brings the app’s text back, and one undo takes it back', async () => {
  const { workspace, root, read } = await temporaryWorkspace({ modules: [module({ plan: 'new' })] })
  await workspace.scaffold()
  await workspace.writeFile(PLAN, 'mine')
  await workspace.resetSkill(PLAN)
  expect(await read(PLAN)).toBe('new')
  const [entry] = await workspace.history.list()
  expect(entry?.label).toBe("Use Quillmoor's version of plan")
  await workspace.undo(entry!.id)
  expect(await read(PLAN)).toBe('mine')
  // The reset also works where the whole folder is gone, and takes the skill's folder as well as
  // its file.
  await rm(join(root, 'skills'), { recursive: true })
  await workspace.resetSkill('skills/plan')
  expect(await read(PLAN)).toBe('new')
  expect(workspace.builtInSkill('skills/plan/notes.md')).toBeNull()
  await expect(workspace.resetSkill('skills/mine')).rejects.toThrow(
    'skills/mine is not a built-in skill',
  )
})

test('skills are listed by title, with what their text says of them', async () => {
  // Windows line ends, quotes, a colon within the description, trailing spaces and a second-level
  // heading before the title all have to be coped with. Without front matter or heading, the
  // folder's name serves as name and title. The deeper `SKILL.md` and the loose README aren't
  // skills.
  const { workspace } = await temporaryWorkspace({
    files: {
      'skills/b/SKILL.md':
        '---\r\nname: "bee"\r\ndescription: Makes: honey \r\n---\r\n\r\n## No\r\n# Zz top \r\n',
      'skills/a/SKILL.md': 'no heading',
      'skills/a/notes/SKILL.md': '# Deeper',
      'skills/README.md': '',
    },
  })
  expect(await workspace.skills()).toEqual([
    {
      name: 'a',
      title: 'a',
      description: '',
      path: 'skills/a/SKILL.md',
      builtIn: false,
      linked: false,
    },
    {
      name: 'bee',
      title: 'Zz top',
      description: 'Makes: honey',
      path: 'skills/b/SKILL.md',
      builtIn: false,
      linked: false,
    },
  ])
})

test('every built-in skill has its folder’s name, a title and a description', async () => {
  const { workspace } = await temporaryWorkspace()
  await workspace.scaffold()
  const skills = await workspace.skills()
  // `name` comes from the front matter where there is one, so a text that names itself differently
  // from its folder fails here.
  expect(skills.map(({ name }) => skillFile(name)).sort()).toEqual(
    Object.keys(SKILLS).map(skillFile).sort(),
  )
  expect(skills.map(({ title }) => title)).toEqual([
    'Analyse a dataset',
    'Help write the plan',
    'Import past research',
    'Say hello',
    'Suggest codebook from research questions',
    'Suggest codebook from transcripts',
    'Summarise this session',
    'Synthesise this study',
    'Take notes on this session',
    'Update insights',
    'Write a study report',
    'Write the discussion guide',
    'Write the survey questions',
  ])
  // The space before `Use when` asks for something ahead of it: what the skill does, then when to
  // use it.
  for (const { description } of skills) expect(description).toMatch(/ Use when .+\.$/)
})

/** Skills whose text changed since the last release without the old one being listed. */
async function unlistedChanges(repo: string, folder: string, earlier: Record<string, string[]>) {
  const ask = (...args: string[]) => git(repo, ...args)
  const tag = (await ask('describe', '--tags', '--abbrev=0', '--match=v*')).out.trim()
  // Lists the files as of the tag, so a skill added since then isn't asked about. With no tag
  // there is nothing to go through.
  const files = tag ? (await ask('ls-tree', '-r', '--name-only', tag, '--', folder)).out : ''
  // Compares the tag with the working files, so changes not yet committed count. `--relative`
  // gives paths from the current folder, as `ls-tree` does; otherwise the two lists might not
  // match.
  const changed = (await ask('diff', '--name-only', '--relative', tag, '--', folder)).out.split(
    '\n',
  )
  const skills: string[] = []
  for (const file of files.split('\n').filter((path) => path.endsWith('/SKILL.md'))) {
    const skill = file.split('/').at(-2)!
    // The output isn't trimmed, unlike the tag's: the digest must cover the released text to its
    // last line break.
    const released = sha256((await ask('show', `${tag}:${file}`)).out)
    if (changed.includes(file) && !earlier[skill]?.includes(released)) skills.push(skill)
  }
  return skills
}

test('a released skill text that changes is listed among the earlier versions', async () => {
  const repo = await temporaryFolder()
  // Given with the command, so that the commit works on a machine where git knows no user.
  const identity = ['-c', 'user.name=a', '-c', 'user.email=a@b.c']
  await git(repo, 'init', '-q')
  await writeFile(join(repo, 'SKILL.md'), '')
  for (const skill of ['plan', 'notes']) {
    await mkdir(join(repo, 'texts', skill), { recursive: true })
    await writeFile(join(repo, `texts/${skill}/SKILL.md`), `${skill} 1`)
  }
  await git(repo, 'add', '-A')
  await git(repo, ...identity, 'commit', '-qm', 'Release')
  await git(repo, 'tag', 'v1.0.0')
  await writeFile(join(repo, 'texts/plan/SKILL.md'), 'plan 2')
  // `plan` changed and isn't listed; `notes` is as released and stays out.
  expect(await unlistedChanges(repo, 'texts', {})).toEqual(['plan'])
  expect(await unlistedChanges(repo, 'texts', { plan: [sha256('plan 1')] })).toEqual([])

  // Now the same check on this repository. It fails once a released text is changed, until the
  // digest of the released one is added to `EARLIER_VERSIONS`.
  const here = join(import.meta.dirname, '../..')
  expect(await unlistedChanges(here, 'core/skills/texts', EARLIER_VERSIONS)).toEqual([])
})
