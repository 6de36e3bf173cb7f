import type { App } from './app'

const PRESENCE_MS = 60_000
/** Without a key or pointer movement for this long, nobody sits here. */
const AWAY_S = 300

/** Tells teammates, once a minute, that the researcher is still in the open Workspace. */
export const keepPresence = (app: App): NodeJS.Timeout =>
  setInterval(() => void touchIfHere(app).catch(() => undefined), PRESENCE_MS).unref()

export async function touchIfHere({ workspace, window, platform }: App): Promise<void> {
  if (!workspace || !window) return
  const { visible, minimised } = await window.state()
  if (visible && !minimised && (await platform.idleSeconds()) < AWAY_S)
    await workspace.touchPresence()
}
