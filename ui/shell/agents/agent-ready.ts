import type { AgentStatus } from '../../../app/bridge/channels'
import type { Quillmoor } from '../../bridge/quillmoor'

const READY_TIMEOUT_MS = 30_000

/** Waits until an agent that was just started takes input. */
export function agentReady(
  { agents, terminal }: Pick<Quillmoor, 'agents' | 'terminal'>,
  id: number,
  /** As last told before the start. */
  status: AgentStatus,
): Promise<'ready' | 'failed' | 'timeout'> {
  return new Promise((resolve) => {
    const isBusy = ({ state, terminalId }: AgentStatus) => state === 'busy' && terminalId === id
    let before = status
    const end = (how: 'ready' | 'failed' | 'timeout') => {
      clearTimeout(timer)
      for (const stop of stops) stop()
      resolve(how)
    }
    const failed = (_: string, terminal: number) => terminal === id && end('failed')
    const stops = [
      agents.onStatusChanged((now) => {
        const idle = now.state === 'idle' && now.terminalId === id
        // Only one agent is followed at a time: once this one has finished coming up, the status
        // may turn to another.
        if (idle || (isBusy(before) && !isBusy(now))) end('ready')
        before = now
      }),
      agents.onLaunchFailed(failed),
      agents.onExited(failed),
      terminal.onExit((ended) => ended === id && end('failed')),
    ]
    // Behind an agent that works all the while, this one can't be seen.
    const timer = setTimeout(
      () => end(before.state === 'busy' && before.terminalId !== id ? 'ready' : 'timeout'),
      READY_TIMEOUT_MS,
    )
  })
}
