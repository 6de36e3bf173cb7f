/*
 * Constants that describe single views, so that code which has to recognise one, as the rail does
 * with `SETTINGS.id`, doesn't spell out its id again.
 */
import type { View } from '../../core/kernel/model/navigation'

/** Views that there is one of. */
export const HISTORY: View = { id: 'app.history', ref: 'workspace', title: 'History' }
export const SETTINGS: View = { id: 'app.settings', ref: 'app', title: 'Settings' }
export const MACHINE_ROOM: View = {
  id: 'app.machineRoom',
  ref: 'workspace',
  title: 'Machine Room',
}
export const INSIGHT_BOARD: View = { id: 'research.insightBoard', ref: '', title: 'Insight board' }
