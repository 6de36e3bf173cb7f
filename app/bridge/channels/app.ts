import type { Target } from '../../../core/kernel/model/navigation'
import type { CommandId } from './commands'
import { pushChannel, request } from './define'

/** The first step chosen at the end of the first-run set-up. */
export type StartChoice = 'recording' | 'survey' | 'plan'

/** Who the researcher is, for authorship. */
export interface Me {
  name: string
  email: string
  /** False while the account's name stands in. */
  set: boolean
}

export interface CliInstall {
  ok: boolean
  cancelled: boolean
  message: string
  link?: string
}

export type UpdateState =
  | { status: 'idle' | 'checking' | 'up-to-date' }
  | { status: 'available' | 'ready'; version: string }
  | { status: 'downloading'; version: string; percent: number }
  | { status: 'error'; message: string }

export interface UpdateView {
  current: string
  enabled: boolean
  state: UpdateState
  checkedAt: string | null
}

export const appChannels = {
  'app:firstRun': request<[], boolean>(),
  'app:finishOnboarding': request<[start: StartChoice | null], void>(),
  'app:takeStart': request<[], StartChoice | null>(),
  'app:version': request<[], string>(),
  'app:findR': request<[], string | null>(),
  'app:privateStorePath': request<[], string>(),
  'app:me': request<[], Me>(),
  'app:setMe': request<[me: { name: string; email: string }], Me>(),
  'app:setFullScreen': request<[on: boolean], boolean>(),
  'app:cli': request<[], { installed: boolean }>(),
  'app:installCli': request<[], CliInstall>(),
  'app:installGitTools': request<[], void>(),
  'app:hasGit': request<[], boolean>(),
  'app:openLink': request<[key: string], void>(),
  'updates:view': request<[], UpdateView>(),
  'updates:check': request<[], UpdateView>(),
  /** Whom the app asks for a newer version by itself; null when it asks nobody. */
  'updates:server': request<[], string | null>(),
  'updates:restart': request<[], void>(),
}

export const appEvents = {
  'updates:changed': pushChannel<[view: UpdateView]>(),
  'menu:command': pushChannel<[command: CommandId]>(),
  'app:navigate': pushChannel<[target: Target]>(),
}
