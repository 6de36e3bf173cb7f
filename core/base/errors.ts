/** An error whose message is written for the researcher and shown as it is. */
export class ReadableError extends Error {
  constructor(message: string, options?: { cause?: unknown }) {
    super(message, options)
    this.name = new.target.name
  }
}

/** The text of whatever was thrown. */
export const messageOf = (problem: unknown): string =>
  problem instanceof Error ? problem.message : String(problem)

/**
 * A failure that came over the bridge, as the researcher reads it: without the
 * channel and the error's class in front.
 */
export const errorText = (problem: unknown): string =>
  messageOf(problem).replace(/^Error invoking remote method '[^']*': (?:\w*Error: )?/, '')
