import { resolve } from 'node:path'
import { asMapping, type Mapping } from '../../core/base/mapping'
import type { WordEdit } from '../../core/sharing/announced-edits'

const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value ? value : undefined

/** What the agent says of the moment: its conversation, its folder, the file it writes. */
export interface HookInput {
  session: string
  prompt: string
  /** Absolute path of the agent's folder. */
  folder: string
  event: string
  /** Absolute path; null when the moment isn't about a file. */
  file: string | null
  /** What it replaces there; empty when it writes the file whole, or doesn't say. */
  edits: WordEdit[]
}

/** Fails for what isn't JSON. */
export function readHookInput(text: string, cwd: string): HookInput {
  const input: Mapping = asMapping(JSON.parse(text.trim() || '{}')) ?? {}
  const tool = asMapping(input.tool_input)
  const folder = resolve(cwd, textOf(input.cwd) ?? '.')
  const file = textOf(tool?.file_path) ?? textOf(tool?.notebook_path)
  return {
    session: textOf(input.session_id) ?? 'agent',
    prompt: textOf(input.prompt) ?? '',
    folder,
    event: textOf(input.hook_event_name) ?? 'UserPromptSubmit',
    file: file === undefined ? null : resolve(folder, file),
    edits: [tool?.edits ?? tool].flat().flatMap(editIn),
  }
}

function editIn(value: unknown): WordEdit | [] {
  const { old_string: old, new_string: put, replace_all: all } = asMapping(value) ?? {}
  return typeof old === 'string' && typeof put === 'string'
    ? { old, new: put, all: all === true }
    : []
}

/** The file that the agent writes, or null. */
export function hookPath(text: string, cwd: string): string | null {
  try {
    return readHookInput(text, cwd).file
  } catch {
    return null
  }
}
