import type { App } from './app'

/** Without a key or pointer movement for this long, nobody sits here. */
const AWAY_S = 300

/** Whether the researcher has the app before them. */
export async function isHere({ window, platform }: App): Promise<boolean> {
  if (!window) return false
  const { visible, minimised } = await window.state()
  return visible && !minimised && (await platform.idleSeconds()) < AWAY_S
}
