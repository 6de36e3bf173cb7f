import { useEffect, useRef } from 'react'
import type { Target } from '../../../core/kernel/model/navigation'
import { quillmoor } from '../../bridge/quillmoor'
import { keepingFocus } from '../../kit/keeping-focus'
import { useStable } from '../../kit/use-stable'
import { placedView } from '../../kit/view'
import type { TabActions } from './use-tabs'

/**
 * Opens what an agent shows. A Workspace that opens begins without tabs: what was asked for while the
 * app starts waits for it.
 */
export function useNavigation(isOpen: boolean, tabs: TabActions): void {
  const waiting = useRef<Target | null>(null)
  const show = useStable((target: Target) => {
    if (!isOpen) waiting.current = target
    else if ('file' in target) keepingFocus(() => tabs.openFile(target.file))
    else keepingFocus(() => tabs.openView(placedView(target)))
  })
  useEffect(() => quillmoor.onNavigate(show), [show])
  useEffect(() => {
    if (!isOpen || !waiting.current) return
    show(waiting.current)
    waiting.current = null
  }, [isOpen, show])
}
