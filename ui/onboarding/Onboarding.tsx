/*
 * Picks the first screen: the privacy page for `privacy`, the set-up for any other start.
 */
import type { Slots } from '../shell/slots'
import { PrivacyOverlay } from './privacy/PrivacyPage'
import { Setup } from './setup/Setup'

export const Onboarding: Slots['Onboarding'] = ({ start, onDone }) =>
  start === 'privacy' ? <PrivacyOverlay onDone={onDone} /> : <Setup onDone={onDone} />
