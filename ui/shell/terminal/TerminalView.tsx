import { useEffect, useRef } from 'react'
import { attach, cameForward } from './sessions'

/** Shows one terminal's screen, which stays as it is when this goes. */
export function TerminalView({ id, visible }: { id: number; visible: boolean }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => (box.current ? attach(id, box.current) : undefined), [id])
  useEffect(() => {
    if (visible) cameForward(id)
  }, [id, visible])
  return <div ref={box} className="qm-terminal-view" hidden={!visible} />
}
