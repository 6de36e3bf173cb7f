/** An error whose message is written for the researcher and shown as it is. */
export class ReadableError extends Error {
  constructor(message: string, options?: { cause?: unknown }) {
    super(message, options)
    this.name = new.target.name
  }
}

/** Failures that something is done about, beside showing them. */
export type ErrorKind = 'cancelled' | 'sign-in' | 'same-words' | 'workspace-gone' | 'out-of-reach'

/** Also for what came over the bridge. Messages are for people alone, and free to change. */
export const isKind = (problem: unknown, kind: ErrorKind): boolean => errorKind(problem) === kind

export const errorKind = (problem: unknown): unknown => Object(problem).kind

/** The text of whatever was thrown. */
export const messageOf = (problem: unknown): string =>
  problem instanceof Error ? problem.message : String(problem)

/**
 * A failure that came over the bridge, as the researcher reads it: without the
 * channel and the error's class in front.
 */
export const errorText = (problem: unknown): string =>
  messageOf(problem).replace(/^Error invoking remote method '[^']*': (?:\w*Error: )?/, '')
