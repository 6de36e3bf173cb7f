/*
 * Brings a folder step by step to the state of a complete Workspace: manifest, folders, starter
 * files, skills, instructions, agent settings, git files. Each step says whether it changed
 * anything, and `note` gathers the paths of those that did into `created`. The steps are awaited
 * one after another, because later ones build on earlier ones and the order of `created` is part
 * of the result. Where a newer release looks after the texts, skills and the existing instruction
 * block are passed over.
 */
import { randomUUID } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { jsonText } from '../base/mapping'
import { entryInside, isTakenInside, writeInside } from '../kernel/inside'
import { CLAUDE_SKILLS } from '../kernel/model/skills'
import type { Manifest } from '../kernel/model/workspace'
import type { SetUpNeighbour } from '../kernel/neighbours'
import { privateStoreDir } from '../kernel/private-store'
import { SHARED_FOLDERS } from '../kernel/registry'
import { readManifest } from '../kernel/state-folder'
import { APP_FOLDER, MANIFEST } from '../kernel/workspace-path'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../sharing/git/git-blocks'
import { ensureIgnored } from '../sharing/git/keep-out'
import { isSharedByGit } from '../sharing/sharing'
import { AGENT_FILES, CLAUDE_SETTINGS, defaultClaudeSettings, ensureHooks } from './agent-hooks'
import { installSkills, keepsTexts, linkClaudeSkills } from './install-skills'
import { agentBlock, refreshAgentBlock } from './instruction-block'
import { AGENTS_FILE } from './model/agent-block'
import { ensurePrivateRules } from './private-rules'
import { ensureFile, staysInside } from './workspace-writes'

/**
 * Makes a folder a Workspace and keeps the app's own files in it current. What
 * the researcher wrote is never replaced; doing it again changes nothing.
 */
export const scaffold: SetUpNeighbour['scaffold'] = async (
  root,
  registry,
  { privateStoreRoot, ownId = async (sent) => sent },
) => {
  /** Paths created or changed, each once, in order. */
  const created = new Set<string>()
  // A Set keeps a path at its first place, so one that is written and then amended is reported
  // once.
  const note = async (path: string, changed: Promise<boolean>) => {
    if (await changed) created.add(path)
  }
  const folder = (path: string) => note(path, ensureFolder(root, path))
  const file = (path: string, text: string) => note(path, ensureFile(root, path, text))

  // An existing manifest is taken as it is; a new id is drawn only where none was found.
  const found = await readManifest(root)
  const manifest: Manifest = found ?? { id: `ws-${randomUUID()}`, format: 1 }
  if (!found) {
    await folder(APP_FOLDER)
    await writeInside(root, MANIFEST, jsonText(manifest), { onDiskFirst: true })
    created.add(MANIFEST)
  }
  for (const path of SHARED_FOLDERS) await folder(path)
  for (const { folders, starterFiles = {} } of registry.modules) {
    for (const path of folders) await folder(path)
    for (const [path, text] of Object.entries(starterFiles)) await file(path, text)
  }
  const ownsTexts = await keepsTexts(root, registry)
  if (ownsTexts) for (const path of await installSkills(root, registry)) created.add(path)
  await note(CLAUDE_SKILLS, linkClaudeSkills(root))

  const block = agentBlock(registry, await isSharedByGit(root))
  await file(AGENTS_FILE, block)
  // `file` has just filled a missing or empty file; this brings the block in an older one up to
  // date.
  if (ownsTexts) await note(AGENTS_FILE, refreshAgentBlock(root, block))
  await file('CLAUDE.md', `@${AGENTS_FILE}\n`)

  // Without a root for the private store, `store` stays empty: the defaults get null and the deny
  // rules are skipped.
  const store =
    privateStoreRoot && privateStoreDir(privateStoreRoot, { id: await ownId(manifest.id) })
  // Must come before the hooks. `ensureFile` passes over a file with content, so if the hooks made
  // it first, the default permissions would be missing.
  await file(CLAUDE_SETTINGS, jsonText(defaultClaudeSettings(store || null)))
  for (const agent of AGENT_FILES) await note(agent.path, ensureHooks(root, agent))
  if (store) await note(CLAUDE_SETTINGS, ensurePrivateRules(root, CLAUDE_SETTINGS, store))

  if (await staysInside(root, '.gitignore')) await note('.gitignore', ensureIgnored(root))
  if (await staysInside(root, '.gitattributes')) {
    const attributes = await entryInside(root, '.gitattributes')
    await note('.gitattributes', ensureBlock(attributes, MERGE_HEADER, GITATTRIBUTES_LINES))
  }
  return { manifest, created: [...created] }
}

async function ensureFolder(root: string, path: string): Promise<boolean> {
  if (await isTakenInside(root, path)) return false
  // Missing parents are made too, but only `path` itself is reported to the caller.
  await mkdir(await entryInside(root, path), { recursive: true })
  return true
}
