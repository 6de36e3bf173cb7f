import { basename } from '../../base/text'

export const editLabel = (path: string): string => `Edit ${basename(path)}`
export const renameLabel = (path: string): string => `Rename ${basename(path)}`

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
