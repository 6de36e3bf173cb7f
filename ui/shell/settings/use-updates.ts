import type { UpdateView } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { usePushed } from '../../kit/use-pushed'

/** Where the app's update stands; null until it is known. */
export const useUpdates = (): UpdateView | null =>
  usePushed<UpdateView | null>(null, quillmoor.updates.view, quillmoor.updates.onChanged)

const BUSY = ['checking', 'available', 'downloading']
export const updateBusy = ({ status }: UpdateView['state']): boolean => BUSY.includes(status)
