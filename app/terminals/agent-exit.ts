/** The escape sequence with which the launch line tells how an agent ended. */
const AGENT_EXIT_OSC = 7717

/** A failing end this soon after the start is a failed start. */
const LAUNCH_GRACE_MS = 10_000

const MARKER = new RegExp(`\x1b\\]${AGENT_EXIT_OSC};(\\d+)\x07`)

/** For the shell's `printf`, which puts the exit status in. */
export const AGENT_EXIT_FORMAT = `\\033]${AGENT_EXIT_OSC};%s\\007`

/** Said right before the agent starts, behind all that the shell's profile says. */
export const AGENT_START_FORMAT = `\\033]${AGENT_EXIT_OSC};start\\007`
const START = `\x1b]${AGENT_EXIT_OSC};start\x07`

/** Whether a piece of output ends where the agent starts, and the piece without that sign. */
export const agentStart = (data: string): { isLast: boolean; data: string } => ({
  isLast: data.endsWith(START),
  data: data.replace(START, ''),
})

/** The exit status told in a piece of output, and the piece without it. */
export function agentExitCode(data: string): { code: number | null; data: string } {
  const marker = MARKER.exec(data)
  return marker
    ? { code: Number(marker[1]), data: data.replace(marker[0], '') }
    : { code: null, data }
}

/** Whether an agent that ended had not come up at all; one that was interrupted had. */
export function launchFailed(exitCode: number, ranMs: number): boolean {
  const notRunnable = exitCode === 126 || exitCode === 127
  return notRunnable || (exitCode > 0 && exitCode < 128 && ranMs < LAUNCH_GRACE_MS)
}
