import { findCommand } from './find-command'
import { type FoundAgent, KNOWN_AGENTS } from './known-agents'

const detectAgents = (): Promise<FoundAgent[]> =>
  Promise.all(
    KNOWN_AGENTS.map(async (agent) => ({ ...agent, path: await findCommand(agent.command) })),
  )

/** Which agents are on this machine, as last looked for. */
export class AgentLookup {
  private found: Promise<FoundAgent[]> | null = null

  detect(): Promise<FoundAgent[]> {
    this.found = detectAgents()
    return this.found
  }

  /** An agent to start, or null; one installed since the last look is found too. */
  async find(id: string): Promise<(FoundAgent & { path: string }) | null> {
    return installed(await (this.found ?? this.detect()), id) ?? installed(await this.detect(), id)
  }
}

function installed(agents: FoundAgent[], id: string) {
  const agent = agents.find((each) => each.id === id)
  return agent?.path ? { ...agent, path: agent.path } : null
}
