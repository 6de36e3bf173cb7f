import { useEffect, useRef, useState } from 'react'
import type { AgentStatus } from '../../../app/bridge/channels'

const isThere = (): boolean => Boolean(document.activeElement?.closest('.qm-dock-terminal'))

/**
 * Whether the agent has worked on something and nobody has been at its terminal since: it may have
 * asked a question there. One that only came up, or whose answer was seen, waits for nothing.
 */
export function useAgentWaits({ state, terminalId }: AgentStatus): boolean {
  const [waits, setWaits] = useState(false)
  const cameUp = useRef<number | null>(null)
  useEffect(() => {
    setWaits(state === 'idle' && cameUp.current === terminalId && !isThere())
    if (state === 'idle') cameUp.current = terminalId
  }, [state, terminalId])
  useEffect(() => {
    const look = () => {
      if (isThere()) setWaits(false)
    }
    addEventListener('focusin', look)
    return () => removeEventListener('focusin', look)
  }, [])
  return waits
}
