import { agentHandlers } from './agents'
import { appHandlers } from './app'
import { exportHandlers } from './exports'
import { gitHandlers } from './git'
import { historyHandlers } from './history'
import { jobHandlers } from './jobs'
import { mediaHandlers } from './media'
import { moduleHandlers } from './module'
import type { AllHandlers } from './serve'
import { terminalHandlers } from './terminal'
import { updateHandlers } from './updates'
import { workspaceHandlers } from './workspace'

/** Every channel has its handler here, or this doesn't compile. */
export const handlers: AllHandlers = {
  ...agentHandlers,
  ...appHandlers,
  ...exportHandlers,
  ...gitHandlers,
  ...historyHandlers,
  ...jobHandlers,
  ...mediaHandlers,
  ...moduleHandlers,
  ...terminalHandlers,
  ...updateHandlers,
  ...workspaceHandlers,
}
