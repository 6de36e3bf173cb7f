import { realpath } from 'node:fs/promises'
import { relative, sep } from 'node:path'
import { findRoot } from '../../core/kernel/find-root'
import { focusLine } from '../../core/kernel/focus'
import { UndoHistory } from '../../core/kernel/history/undo-history'
import { isTakenInside } from '../../core/kernel/inside'
import { defaultDataRoot, stateDirFor } from '../../core/kernel/state-folder'
import { MANIFEST } from '../../core/kernel/workspace-path'
import { RECORD_FILES } from '../../core/records/model/paths'
import { announceEdits, forgetEdits } from '../../core/sharing/announced-edits'
import { soonOnDisk } from '../../core/system/on-disk'
import { focusIn } from '../commands/focus'
import type { Environment } from '../environment'
import { runLater } from '../run-later'
import { type HookInput, readHookInput } from './hook-input'

const KINDS = ['prompt', 'before', 'after', 'stop']

/**
 * Agents call it at each request and around each edit, so that a request is one entry of the
 * History. Whatever goes wrong here mustn't stop them.
 */
export async function historyHook(
  kind: string | undefined,
  stdin: string,
  environment: Environment,
): Promise<0> {
  try {
    if (kind && KINDS.includes(kind))
      await record(kind, readHookInput(stdin, environment.cwd), environment)
  } catch {
    // The agent goes on; its edit is then no entry.
  }
  return 0
}

async function record(kind: string, input: HookInput, environment: Environment): Promise<void> {
  const isEdit = kind === 'before' || kind === 'after'
  const root = (!isEdit || input.file) && (await findRoot(isEdit ? input.file! : input.folder))
  if (!root) return
  const { history, state } = await openHistory(root, environment)
  const { session, prompt, event, file, edits } = input
  if (!isEdit && state) await forgetEdits(state, session)
  if (kind === 'stop') return history.endAgentRun(session)
  if (kind === 'prompt') {
    await history.agentRun(session, prompt).catch(() => undefined)
    const focus = await focusIn(root, environment)
    if (!focus) return
    const hookSpecificOutput = { hookEventName: event, additionalContext: focusLine(focus) }
    return environment.out(JSON.stringify({ hookSpecificOutput }))
  }
  if (kind === 'after') soonOnDisk(file!) // agents leave that to the system
  const path = relative(root, file!).split(sep).join('/')
  if (kind === 'before' && state) await announceEdits(state, session, path, edits)
  const { id, label, run } = await history.agentRun(session)
  await history.action({ actor: 'agent', id, label, run }, () =>
    kind === 'before' ? history.before(path) : history.after(path),
  )
}

/** The History alone: opening the whole Workspace would keep the agent waiting. */
async function openHistory(root: string, environment: Environment) {
  if (!(await isTakenInside(root, MANIFEST))) {
    // In the layout of the app's former name, until any command opens it.
    const quiet = { ...environment, out: () => undefined, err: () => undefined }
    await runLater({ ...quiet, name: 'history', args: [], folder: root })
  }
  const here = await realpath(root)
  const state = await stateDirFor(here, defaultDataRoot(environment.env))
  return { history: new UndoHistory(here, async () => state, undefined, RECORD_FILES), state }
}
