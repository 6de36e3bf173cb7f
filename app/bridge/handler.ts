import { ReadableError } from '../../core/base/errors'
import type { Workspace } from '../../core/kernel/model/workspace'
import type { App } from '../app'
import type { Args, Channel, Result } from './channels'

/** What a handler knows of the request besides its arguments. */
export interface HandlerCall {
  app: App
  /** The number of the Workspace that the answer tells of, so that the page's next requests mean it. */
  answersFor?: number
  /** The open Workspace. Fails when none is open, or when the page meant an earlier one. */
  workspace(): Workspace
  /** The same for requests that never fail for lack of one: they answer an empty value. */
  workspaceIfOpen(): Workspace | null
  /** Where a terminal starts. Fails like `workspace`, and once the page that would show it has gone. */
  terminalFolder(): string
}

export type Handler<C extends Channel> = (
  call: HandlerCall,
  ...args: Args<C>
) => Result<C> | Promise<Result<C>>

/** One handler for each channel of the named groups, so that none can be forgotten. */
export type Handlers<Group extends string> = {
  [C in Extract<Channel, `${Group}:${string}`>]: Handler<C>
}

export class NoWorkspaceError extends ReadableError {
  constructor() {
    super('No Workspace is open')
  }
}

/** A save or command of a page that hasn't yet heard of the switch. */
export class OtherWorkspaceError extends ReadableError {
  constructor() {
    super('Another Workspace has been opened since, so nothing was changed')
  }
}

/** Nobody reads this one. */
export class PageGoneError extends ReadableError {
  constructor() {
    super('The window has loaded anew since')
  }
}
