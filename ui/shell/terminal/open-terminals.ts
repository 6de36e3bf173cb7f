/** An open terminal, in the order in which they were opened. */
export interface TerminalTab {
  id: number
  title: string
  /** Its process has ended. */
  exited: boolean
  /** The agent that it was started for. */
  agentId: string | null
  /** That agent has come up. */
  agentUp: boolean
  /** That agent has ended; a shell goes on in its place. */
  agentStopped: boolean
}

export interface OpenTerminals {
  open: readonly TerminalTab[]
  front: number | null
}

export const noTerminals: OpenTerminals = { open: [], front: null }

/** `shell`, then `shell 2`: each keeps its name for as long as it is open. */
function freeName(name: string, taken: readonly string[]): string {
  let free = name
  for (let count = 2; taken.includes(free); count++) free = `${name} ${count}`
  return free
}

/** Adds a terminal in front of all, in the place of another if that is still there. */
export function add(
  { open }: OpenTerminals,
  terminal: Pick<TerminalTab, 'id' | 'title' | 'agentId'>,
  replace?: number,
): OpenTerminals {
  const at = open.findIndex(({ id }) => id === replace)
  const others = open.flatMap(({ id, title }) => (id === replace ? [] : title))
  const title = freeName(terminal.title, others)
  const tab = { ...terminal, title, exited: false, agentUp: false, agentStopped: false }
  return { open: at < 0 ? [...open, tab] : open.with(at, tab), front: tab.id }
}

/** The terminal that takes the place of the front one, else the last, comes to the front. */
export function closeTerminalTab({ open, front }: OpenTerminals, id: number): OpenTerminals {
  const at = open.findIndex((tab) => tab.id === id)
  const left = open.filter((tab) => tab.id !== id)
  return { open: left, front: front === id ? ((left[at] ?? left.at(-1))?.id ?? null) : front }
}

export const change = (
  tabs: OpenTerminals,
  id: number,
  changes: Partial<TerminalTab>,
): OpenTerminals => ({
  ...tabs,
  open: tabs.open.map((tab) => (tab.id === id ? { ...tab, ...changes } : tab)),
})
