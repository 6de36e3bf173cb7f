import type { AboutPanel } from './bridge/channels/desktop'

const CREDITS = `A research workspace for you and your agent. Your research stays on your machine.

Terms, privacy and the licence agreement: Help menu
Third-party software: Help → Acknowledgements`

export const aboutPanel = (version: string): AboutPanel => ({
  name: 'Quillmoor',
  version,
  copyright: '© The Quillmoor makers',
  credits: CREDITS,
})
