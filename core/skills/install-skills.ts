import { mkdir, symlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { entryInside, isTakenInside } from '../kernel/inside'
import type { Module } from '../kernel/model/module'
import { CLAUDE_SKILLS, SKILLS_LINK } from '../kernel/model/skills'
import type { ModuleRegistry } from '../kernel/model/workspace'
import { sha256 } from '../system/hash'
import {
  isOfNewerRelease,
  parseRecord,
  printRecord,
  SKILLS_RECORD,
  type SkillsRecord,
} from './model/skills-record'
import { isEmptied, readOrNull, staysInside, writeOwn } from './workspace-writes'

export const skillFile = (skill: string): string => `skills/${skill}/SKILL.md`

/** Whether these texts are the app's to keep current, and not a newer one's. */
export const keepsTexts = async (root: string, { release }: ModuleRegistry): Promise<boolean> =>
  !isOfNewerRelease(parseRecord(await readOrNull(root, SKILLS_RECORD)), release)

/**
 * Writes new skills and the newer text of those nobody edited. Skills that the
 * researcher wrote, edited or deleted stay so. Gives the paths it wrote.
 */
export async function installSkills(root: string, registry: ModuleRegistry): Promise<string[]> {
  const recorded = await readOrNull(root, SKILLS_RECORD)
  const record = parseRecord(recorded)
  const written: string[] = []
  for (const module of registry.modules) {
    for (const [skill, text] of Object.entries(module.skills ?? {})) {
      const file = skillFile(skill)
      const current = await readOrNull(root, file)
      const isUnread = current === null && (await isTakenInside(root, file))
      if (!isOurs(module, record, skill, text, current) || isUnread) continue
      if (current !== text) {
        if (!(await writeOwn(root, file, text))) continue
        written.push(file)
      }
      record.versions.set(skill, sha256(text))
    }
  }
  const text = printRecord({ ...record, release: registry.release })
  if (text !== recorded) await writeOwn(root, SKILLS_RECORD, text)
  return written
}

/** Whether the skill is the app's to keep current. Notes it as installed. */
function isOurs(
  module: Module,
  { installed, versions }: SkillsRecord,
  skill: string,
  text: string,
  current: string | null,
): boolean {
  if (!installed.has(skill)) {
    installed.add(skill)
    return current === null
  }
  if (current === null) return false
  if (isEmptied(current)) return true // who wants none deletes it
  const digest = sha256(current)
  const earlier = module.skillVersions?.[skill] ?? []
  return current === text || versions.get(skill) === digest || earlier.includes(digest)
}

/** True when it made the link. */
export async function linkClaudeSkills(root: string): Promise<boolean> {
  if (!(await staysInside(root, CLAUDE_SKILLS)) || (await isTakenInside(root, CLAUDE_SKILLS)))
    return false
  const link = await entryInside(root, CLAUDE_SKILLS)
  await mkdir(dirname(link), { recursive: true })
  // Some disks know no links, and each refuses them in its own words. The researcher's requests
  // name the skill's file there (`linked`), and the agent's own look starts from AGENTS.md.
  return symlink(SKILLS_LINK, link, 'dir').then(
    () => true,
    () => false,
  )
}
