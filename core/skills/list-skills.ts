import { ReadableError } from '../base/errors'
import { compareTitles } from '../base/text'
import { CLAUDE_SKILLS, type SkillInfo } from '../kernel/model/skills'
import type { ModuleRegistry, ReadOnlyWorkspace, Workspace } from '../kernel/model/workspace'
import { sha256 } from '../system/hash'
import { skillFile } from './install-skills'
import {
  isOfNewerRelease,
  parseRecord,
  printRecord,
  SKILLS_RECORD,
  type SkillsRecord,
} from './model/skills-record'

/** The app's text of the skill that a path names; null for any other path. */
export function builtInSkillText(registry: ModuleRegistry, path: string): string | null {
  const skill = /^skills\/([^/]+)(\/SKILL\.md)?$/.exec(path)?.[1]
  if (!skill) return null
  const texts = registry.modules.map(({ skills = {} }) =>
    Object.hasOwn(skills, skill) ? skills[skill] : undefined,
  )
  return texts.find((text) => text !== undefined) ?? null
}

const readRecord = async (workspace: ReadOnlyWorkspace): Promise<SkillsRecord> =>
  parseRecord(await workspace.readFile(SKILLS_RECORD).catch(() => null))

export async function listSkills(
  workspace: ReadOnlyWorkspace,
  registry: ModuleRegistry,
): Promise<SkillInfo[]> {
  const record = await readRecord(workspace)
  const isNewer = isOfNewerRelease(record, registry.release)
  const folders = (await workspace.list('skills')).filter(({ kind }) => kind === 'dir')
  const skills = await Promise.all(
    folders.map(async ({ name: folder }): Promise<SkillInfo | null> => {
      const path = skillFile(folder)
      const text = await workspace.readFile(path).catch(() => null)
      if (text === null) return null
      const builtIn = builtInSkillText(registry, path)
      return {
        ...aboutOf(text, folder),
        path,
        builtIn: builtIn !== null,
        linked: await workspace.exists(`${CLAUDE_SKILLS}/${folder}/SKILL.md`),
        ...(builtIn !== null &&
          builtIn !== text &&
          !isNewer && {
            edited: record.versions.get(folder) === sha256(builtIn) ? 'edited' : 'update',
          }),
      }
    }),
  )
  return skills.filter((skill) => skill !== null).sort((a, b) => compareTitles(a.title, b.title))
}

/** What a skill's text says of itself. */
function aboutOf(text: string, folder: string): Pick<SkillInfo, 'name' | 'title' | 'description'> {
  const block = /^---\r?\n([\s\S]*?\n)?---[ \t]*(?:\r?\n|$)/.exec(text)
  const fieldOf = (key: string) =>
    new RegExp(`^${key}:[ \\t]*["']?(.*?)["']?[ \\t\\r]*$`, 'm').exec(block?.[1] ?? '')?.[1]
  const name = fieldOf('name') || folder
  const title = /^#[ \t]+(.+)$/m.exec(text.slice(block?.[0].length ?? 0))?.[1]?.trim()
  return { name, title: title || name, description: fieldOf('description') ?? '' }
}

/** Puts the app's text back, in the caller's History action. */
export async function resetSkill(
  workspace: Workspace,
  registry: ModuleRegistry,
  path: string,
): Promise<void> {
  const text = builtInSkillText(registry, path)
  if (text === null) throw new Error(`${path} is not a built-in skill`)
  const skill = path.split('/')[1]!
  const record = await readRecord(workspace)
  if (isOfNewerRelease(record, registry.release))
    throw new ReadableError(
      'A newer Quillmoor looks after the skills here. Update Quillmoor to use its version of this one.',
    )
  await workspace.writeFile(skillFile(skill), text)
  record.installed.add(skill)
  record.versions.set(skill, sha256(text))
  await workspace.writeFile(SKILLS_RECORD, printRecord(record))
}
