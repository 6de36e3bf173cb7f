import { type ErrorKind, ReadableError } from '../../base/errors'

/** A path outside the Workspace, or an operation the Workspace's own folder refuses. */
export class WorkspacePathError extends ReadableError {}

export const LEADS_OUT =
  "is a link that leads out of the Workspace, so it isn't followed. Put what it leads to in its place."

/** The researcher may have made the link, and not know that nobody follows it. */
export class LeadsOutError extends WorkspacePathError {
  constructor(readonly link: string) {
    super(`${link} ${LEADS_OUT}`)
  }
}

/** The whole folder was moved away, or its drive is disconnected. */
export class WorkspaceGoneError extends ReadableError {
  readonly kind: ErrorKind = 'workspace-gone'

  constructor(root: string) {
    super(
      `The Workspace isn't at ${root} any more. Connect its drive or put the folder back, then try again.`,
    )
  }
}

/** Something already stands where a new entry should go. */
export class WorkspaceConflictError extends ReadableError {}

/** A file that an editor of texts would damage by saving it. */
export class NotTextError extends ReadableError {
  constructor(path: string) {
    super(
      `${path} isn't UTF-8 text, so saving it here would damage it. Save it as UTF-8 in the program it comes from, then edit it here.`,
    )
  }
}

/** Another program, such as the agent's, wrote a file between its reading and its writing here. */
export class OvertakenError extends ReadableError {
  constructor(readonly path: string) {
    super(`Another program keeps changing ${path}. Try again in a moment.`)
  }
}

/** A power cut can leave an earlier version of a file empty: put back, it would empty the file too. */
export class LostVersionError extends ReadableError {
  constructor(path: string) {
    super(`The earlier version of ${path} is gone or damaged, so nothing was changed.`)
  }
}

/** What an undo would change lies in the Trash: a part of it would be back beside the rest. */
export class InTrashError extends ReadableError {
  readonly kind: ErrorKind = 'out-of-reach'

  /** `isTaken`: something else has its name by now. */
  constructor(label: string, path: string, isTaken: boolean) {
    const place = isTaken ? `an earlier ${path}` : path
    super(
      `“${label}” was made in ${place}, which went to the Trash. Put that back first, then undo.`,
    )
  }
}

/** What an undo would change was taken back, or deleted in the Finder: a part of it would be back alone. */
export class GoneRecordError extends ReadableError {
  readonly kind: ErrorKind = 'out-of-reach'

  /** `by`: what took it away, where the History knows. */
  constructor(label: string, path: string, by: string | undefined) {
    const why = by
      ? `which “${by}” took away. Undo that first.`
      : "which isn't there any more. Put that back first, then undo."
    super(`“${label}” was made in ${path}, ${why}`)
  }
}

/** What somebody asked to open can't be shown. */
export class NavigationError extends ReadableError {}

export class ModuleRegistryError extends ReadableError {}

export class EvidenceError extends ReadableError {}

export class PrivateStoreUnavailableError extends ReadableError {
  constructor() {
    super('The private store is only available in the app')
  }
}

export class JobCancelledError extends ReadableError {
  readonly kind: ErrorKind = 'cancelled'

  constructor() {
    super('Cancelled')
  }
}
