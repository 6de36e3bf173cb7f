import {
  type Args,
  type Channel,
  type Channels,
  channels,
  type EventArgs,
  type EventName,
  events,
  type Result,
  type StartChoice,
} from '../../app/bridge/channels'
import type { ResearchModuleCommands } from '../../core/records/model/commands'
import { query } from '../desktop/link'
import { ask, listen, type OnUnreadable, type StopListening, tell, workspaceNow } from './transport'

declare global {
  /** Files whose place on disk is being asked for. */
  var quillmoorFiles: Record<number, File>
}

globalThis.quillmoorFiles = {}
let nextIndex = 0

/** The page itself never learns where a file lies: only the window can tell. */
async function pathOf(file: File): Promise<string> {
  const index = ++nextIndex
  quillmoorFiles[index] = file
  try {
    return await query('pathOf', index)
  } finally {
    delete quillmoorFiles[index]
  }
}

type Member<C extends Channel> = Channels[C] extends { kind: 'request' }
  ? (...args: Args<C>) => Promise<Result<C>>
  : (...args: Args<C>) => void

type Subscribe<E extends EventName> = (listener: (...args: EventArgs<E>) => void) => StopListening

type Calls<Group extends string> = {
  [C in Channel as C extends `${Group}:${infer Operation}` ? Operation : never]: Member<C>
}

type Subscriptions<Group extends string> = {
  [E in EventName as E extends `${Group}:${infer Operation}`
    ? `on${Capitalize<Operation>}`
    : never]: Subscribe<E>
}

type Members<Group extends string> = Calls<Group> & Subscriptions<Group>

type Commands = ResearchModuleCommands

/** The page's only way to the main process. Its members follow from the table of channels. */
export interface Quillmoor {
  app: Omit<Calls<'app'>, 'finishOnboarding'> & {
    finishOnboarding(start?: StartChoice | null): Promise<void>
  }
  updates: Members<'updates'>
  workspace: Members<'workspace'>
  git: Calls<'git'> & {
    onCloneProgress: Subscribe<'git:cloneProgress'>
    onSyncView: Subscribe<'git:sync'>
  }
  terminal: Members<'terminal'>
  agents: Members<'agents'>
  jobs: Members<'jobs'>
  media: Members<'media'> & {
    /** The address that plays a Session's recording. */
    recordingUrl(session: string): string
    /** Where a dropped file or folder lies; empty when it has no path. */
    pathOf(file: File): Promise<string>
  }
  report: Members<'report'>
  analysis: Members<'analysis'>
  synthesis: Members<'synthesis'>
  history: Members<'history'>
  /** Runs a module's command in the open Workspace. */
  run<Name extends keyof Commands>(
    module: 'research',
    command: Name,
    ...args: Parameters<Commands[Name]>
  ): Promise<Awaited<ReturnType<Commands[Name]>>>
  onMenuCommand: Subscribe<'menu:command'>
  onNavigate: Subscribe<'app:navigate'>
}

type AnyListener = (...args: never[]) => void

function create(meantFor: () => number, onUnreadable?: OnUnreadable, shows?: boolean): Quillmoor {
  const groups: Record<string, Record<string, unknown>> = {}
  const add = (name: string, rename: (operation: string) => string, member: unknown) => {
    const [group = '', operation = ''] = name.split(':')
    groups[group] ??= {}
    groups[group][rename(operation)] = member
  }
  for (const [channel, { kind }] of Object.entries(channels)) {
    const send = kind === 'request' ? ask : tell
    add(
      channel,
      (operation) => operation,
      (...args: unknown[]) => send(channel, args, meantFor(), onUnreadable, shows),
    )
  }
  const subscribe = (event: string) => (listener: AnyListener) => listen(event, listener)
  for (const event of Object.keys(events))
    add(
      event,
      (operation) => `on${operation.slice(0, 1).toUpperCase()}${operation.slice(1)}`,
      subscribe(event),
    )

  const { module: modules, menu, ...rest } = groups
  const { onNavigate, ...app } = rest.app ?? {}
  const { onSync, ...git } = rest.git ?? {}
  return {
    ...rest,
    app: {
      ...app,
      finishOnboarding: (start: StartChoice | null = null) =>
        ask('app:finishOnboarding', [start], meantFor()),
    },
    git: { ...git, onSyncView: onSync },
    media: {
      ...rest.media,
      recordingUrl: (session: string) =>
        `quillmoor-media://recording/${encodeURIComponent(session)}`,
      pathOf,
    },
    run: modules?.run,
    onMenuCommand: menu?.onCommand,
    onNavigate,
  } as unknown as Quillmoor
}

export const quillmoor: Quillmoor = create(workspaceNow)

/**
 * The same object for whoever shows what it gives: a file that can't be read is told. With `shows`,
 * for a view that asks again after each change.
 */
export const quillmoorTelling = (onUnreadable: OnUnreadable, shows = false): Quillmoor =>
  create(workspaceNow, onUnreadable, shows)

/**
 * The same object for work that belongs to the Workspace open now, such as an editor's last save:
 * once another one is open its requests fail instead of landing there.
 */
export function quillmoorForThisWorkspace(): Quillmoor {
  const number = workspaceNow()
  return create(() => number)
}
