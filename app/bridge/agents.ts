/*
 * Answers the page's requests about agents, with the lookup, the app's state and the platform
 * doing the work. Ids sent by the page go through `knownAgent` first: one that it doesn't find
 * opens and copies nothing, and is stored as null for the preferred agent.
 */
import { agentsForWindow, KNOWN_AGENTS, knownAgent } from '../agents/known-agents'
import { newSettings } from '../agents/known-settings'
import type { Handlers } from './handler'

export const agentHandlers: Handlers<'agents'> = {
  'agents:detect': async ({ app }) => agentsForWindow(await app.agentLookup.detect()),
  'agents:known': () => agentsForWindow(KNOWN_AGENTS),
  'agents:status': ({ app }) => app.agentStatus,
  'agents:openDocs'({ app }, id) {
    const agent = knownAgent(id)
    if (agent) app.platform.openLink(agent.docsUrl)
  },
  async 'agents:copyInstall'({ app }, id) {
    const agent = knownAgent(id)
    if (agent) await app.platform.copy({ text: agent.install })
  },
  'agents:newSettings': ({ app, workspace }) => newSettings(app, workspace().root),
  'agents:preferred': async ({ app }) => (await app.state.load()).agent ?? null,
  'agents:setPreferred': ({ app }, id) => app.state.save({ agent: knownAgent(id)?.id ?? null }),
}
