import { useEffect, useState } from 'react'
import type { UpdateView } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'

/** Where the app's update stands; null until it is known. */
export function useUpdates(): UpdateView | null {
  const [view, setView] = useState<UpdateView | null>(null)
  useEffect(() => {
    let pushed = false
    const stop = quillmoor.updates.onChanged((next) => {
      pushed = true
      setView(next)
    })
    quillmoor.updates
      .view()
      .then((first) => {
        if (!pushed) setView(first)
      })
      .catch(() => {})
    return stop
  }, [])
  return view
}

const BUSY = ['checking', 'available', 'downloading']
export const updateBusy = ({ status }: UpdateView['state']): boolean => BUSY.includes(status)
