import type { JourneyFront } from '../../../core/records/model/journey'

/** Views whose reference names a Session. */
const SESSION_VIEWS = ['research.session', 'research.sessionSummary']

/** What the research journey learns from the key of the tab in front. */
export function frontOf(key: string | null): JourneyFront {
  if (key === null) return {}
  const [, view = '', ref = ''] = /^view:([^:]*):(.*)$/s.exec(key) ?? []
  if (!view) return { ref: key }
  if (view === 'research.dataset') return { dataset: ref, ref }
  if (SESSION_VIEWS.includes(view)) return { session: ref }
  return ref ? { ref } : {}
}
