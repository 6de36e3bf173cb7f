/** The steps of the set-up, in their order, and what stands above each. */

export type SetupStep = 'workspace' | 'name' | 'agent' | 'ready'
export type WayIn = 'own' | 'team' | 'existing' | 'sample'

const STEPS: Record<WayIn, readonly SetupStep[]> = {
  own: ['workspace', 'agent', 'ready'],
  team: ['workspace', 'name', 'agent', 'ready'],
  existing: ['name'],
  sample: ['agent', 'ready'],
}

/** What follows the welcome screen, by the way in that was picked. */
export const stepsFor = (way: WayIn): readonly SetupStep[] => STEPS[way]

interface Heading {
  title: string
  lead: string
}

/** `label` is for the list of steps. */
export const ONBOARDING_SCREENS: Record<SetupStep, Heading & { label: string }> = {
  workspace: {
    label: 'Workspace',
    title: 'Where should your research live?',
    lead: 'A workspace is a normal folder of plain files, so you can always open them without the app.',
  },
  name: {
    label: 'Name',
    title: 'Your name',
    lead: 'It goes with what you make here, so your team sees who wrote what.',
  },
  agent: {
    label: 'Agent',
    title: 'Connect the agent you already use',
    lead: 'Quillmoor runs your command-line agent in its own terminal and gives it research tools for this workspace.',
  },
  ready: {
    label: 'Ready',
    title: 'You’re ready to start.',
    lead: 'Here’s how your workspace is set up.',
  },
}

/** In place of the workspace step's words, by what was chosen there so far. */
export const TEAM_SCREENS: Record<'choose' | 'start' | 'join', Heading> = {
  choose: {
    title: 'Work in a team space',
    lead: 'Start a workspace in your team’s shared drive or a git repository, or join the one a teammate started.',
  },
  start: {
    title: 'Where should your team’s research live?',
    lead: 'Put it in a folder your team shares or in a git repository, and everyone works in the same workspace.',
  },
  join: {
    title: 'Join your team’s space',
    lead: 'Open the workspace a teammate started, in your shared drive or a git repository.',
  },
}
