import type { Handlers } from './handler'

export const agentHandlers: Handlers<'agents'> = {
  'agents:detect': () => [],
  'agents:known': () => [],
  'agents:status': () => ({
    state: 'off',
    agentId: null,
    terminalId: null,
    busySince: null,
    activity: null,
  }),
  'agents:openDocs': () => undefined,
  'agents:copyInstall': () => undefined,
  'agents:preferred': async ({ app }) => (await app.state.load()).agent ?? null,
  'agents:setPreferred': ({ app }) => app.state.save({ agent: null }),
}
