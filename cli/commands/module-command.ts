import type { ActionRequest } from '../../core/kernel/model/history'
import { unreadableText } from '../../core/kernel/model/unreadable-files'
import type { Workspace } from '../../core/kernel/model/workspace'
import { watchFiles } from '../../core/kernel/unreadable-files'
import type { TypedInWorkspace } from '../environment'

/** Runs a module's command as one entry of the History. */
export async function moduleCommand(workspace: Workspace, call: TypedInWorkspace): Promise<number> {
  const commands = workspace.registry.modules.flatMap(({ cli = [] }) => cli)
  const command = commands.find(({ name }) => name === call.name)
  const request = await requestOf(workspace, call)
  let told = ''
  const err = (text: string) => {
    told += `${text}\n`
    call.err(text)
  }
  const { result: code, unreadable } = await watchFiles(() =>
    workspace.history.action(request, () => command?.run(workspace, call.args, { ...call, err })),
  )
  // "None yet" would be taken for what there is. Some commands say themselves what they miss.
  for (const file of unreadable) if (!told.includes(file.path)) call.err(unreadableText(file))
  return code ?? 0
}

/** What an agent changes through the tool belongs to its request, as its edits do. */
async function requestOf(
  { history }: Workspace,
  { name, env }: TypedInWorkspace,
): Promise<ActionRequest> {
  const run = env.CLAUDECODE ? await history.latestAgentRun() : null
  return run
    ? { actor: 'agent', id: run.id, label: run.label, run: run.run }
    : { actor: 'you', label: `quillmoor ${name}` }
}
