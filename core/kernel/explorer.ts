/*
 * Gathers the sidebar's sections, lets each compute its items from the read-only view, and sorts
 * them by `order`. The kernel's two sections go through the same steps as those of modules, so a
 * failure in any `items` fails the whole call.
 */
import { dirname } from '../base/text'
import type { ExplorerItem, ExplorerSection } from './model/explorer'
import type { ExplorerSectionSpec } from './model/module'
import type { SkillInfo } from './model/skills'
import type { ModuleRegistry, ReadOnlyWorkspace } from './model/workspace'

const AGENT_FILES = [
  ['CLAUDE.md', 'Claude instructions'],
  ['AGENTS.md', 'Agent instructions'],
] as const

const SKILL_DETAIL = { update: 'Update available', edited: 'Edited' } as const

/** The sidebar's sections: the kernel's own two and those of the modules. */
export async function allSections(
  view: ReadOnlyWorkspace,
  registry: ModuleRegistry,
  skills: () => Promise<SkillInfo[]>,
): Promise<ExplorerSection[]> {
  const own: ExplorerSectionSpec[] = [
    {
      id: 'context',
      label: 'Context',
      order: 20,
      empty: 'No agent instructions yet.',
      items: agentFiles,
    },
    {
      id: 'skills',
      label: 'Skills',
      order: 40,
      empty: 'No skills installed.',
      items: async () => (await skills()).map(skillItem),
    },
  ]
  // Own sections come first, and the sort is stable, so at an equal `order` they stay ahead of a
  // module's.
  const specs = [...own, ...registry.modules.flatMap((module) => module.explorerSections ?? [])]
  const sections: ExplorerSection[] = []
  // `items` is taken out of the rest because the result carries the computed list, not the
  // function. A section that names no pane goes to `library`.
  for (const { items, pane = 'library', ...rest } of specs) {
    sections.push({ ...rest, pane, items: await items(view) })
  }
  return sections.sort((a, b) => a.order - b.order)
}

async function agentFiles(view: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  const items: ExplorerItem[] = []
  for (const [path, label] of AGENT_FILES) {
    if (await view.exists(path)) items.push({ key: path, label, path, kind: 'file', detail: path })
  }
  return items
}

/**
 * The key is the skill's folder, while `path` is the file to open. Without `edited` the item has
 * no `detail` at all.
 */
const skillItem = ({ name, title, path, edited }: SkillInfo): ExplorerItem => ({
  key: dirname(path),
  label: title,
  path,
  kind: 'file',
  skill: name,
  ...(edited ? { detail: SKILL_DETAIL[edited] } : {}),
})
