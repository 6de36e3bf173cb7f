import { basename } from '../../base/text'
import type { Owner } from '../model/history'

export const editLabel = (path: string): string => `Edit ${basename(path)}`
export const renameLabel = (path: string): string => `Rename ${basename(path)}`
export const undoLabel = (undone: string): string => `Undo: ${undone}`

/** What History calls an agent's request: its skill, or how the request begins. */
export function agentLabel(prompt: string): string {
  const request = prompt.trim()
  const skill = /^\/([\w-]+)/.exec(request) ?? /skills\/([\w-]+)\//.exec(request)
  if (skill) return `Agent: ${skill[1]}`
  const line = request.split('\n', 1)[0]!.trim()
  if (!line) return 'Agent'
  return `Agent: “${line.length > 60 ? `${line.slice(0, 57).trimEnd()}…` : line}”`
}

export const labelSkill = (label: string): string | null =>
  /^Agent: ([\w-]+)$/.exec(label)?.[1] ?? null

/** Entries of earlier versions don't say whose they are, or not well: only their labels show it. */
export function ownerByLabel(label: string): Owner | undefined {
  if (label === 'Read source notes') return 'upkeep'
  if (label === 'Give research questions IDs') return 'app'
  return label.startsWith('Merge conflict copy') ? 'teammate' : undefined
}
