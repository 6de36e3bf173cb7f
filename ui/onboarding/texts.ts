/*
 * Constant wording and small lists for the set-up screens, together with the table that says which
 * steps follow each way in. Most of the records are keyed by the step and way types declared here,
 * so the compiler asks for words whenever a key is added. The only function, stepsFor, looks up
 * that table; everything else is plain data without state.
 */
import { STUDY_FOLDERS } from '../../core/records/model/study-folders'

/** The words of the first-run set-up and the privacy page, so that every screen says the same. */

export interface StepWords {
  /**
   * A short title with one line under it, the shape used for things to pick from.
   */
  title: string
  text: string
}
/**
 * A screen needs two names: a short one for the list of steps and a full heading for the screen
 * itself.
 */
export interface ScreenWords {
  /** In the list of steps. */
  label: string
  title: string
  lead: string
}

/**
 * The order in this union means nothing; the order in which steps come is set by the arrays in
 * STEPS.
 */
export type SetupStep = 'workspace' | 'name' | 'agent' | 'ready'
/**
 * A new way in needs an entry in STEPS and one in WAYS_IN before this compiles.
 */
export type WayIn = 'own' | 'team' | 'existing' | 'sample'

/**
 * The order of each array is the order of the steps. `existing` has the name step alone, while
 * `own` and `sample` leave that step out and `team` goes through all four. stepsFor hands out
 * these very arrays, not copies, which is why they are readonly. The table in setup/steps.ts is
 * separate, so a change here does not reach it.
 */
const STEPS: Record<WayIn, readonly SetupStep[]> = {
  own: ['workspace', 'agent', 'ready'],
  team: ['workspace', 'name', 'agent', 'ready'],
  existing: ['name'],
  sample: ['agent', 'ready'],
}

/** What follows the welcome screen, by the way in that was picked. */
export const stepsFor = (way: WayIn): readonly SetupStep[] => STEPS[way]

/**
 * Keyed by step and not by way in, so a step reads the same whichever way led to it. Only the
 * workspace step has other words for teams, in TEAM_SCREENS, where each label stays "Workspace" so
 * that the entry in the list keeps its name while the heading changes.
 */
export const ONBOARDING_SCREENS: Record<SetupStep, ScreenWords> = {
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
export const TEAM_SCREENS: Record<'choose' | 'start' | 'join', ScreenWords> = {
  choose: {
    label: 'Workspace',
    title: 'Work in a team space',
    lead: 'Start a workspace in your team’s shared drive or a git repository, or join the one a teammate started.',
  },
  start: {
    label: 'Workspace',
    title: 'Where should your team’s research live?',
    lead: 'Put it in a folder your team shares or in a git repository, and everyone works in the same workspace.',
  },
  join: {
    label: 'Workspace',
    title: 'Join your team’s space',
    lead: 'Open the workspace a teammate started, in your shared drive or a git repository.',
  },
}

export const WELCOME = {
  title: 'Welcome to Quillmoor',
  lead: 'From interviews and surveys to Findings with their evidence, and the report.',
}

/**
 * Each way in has its words here, under the same keys as its steps, so one WayIn value finds both.
 */
export const WAYS_IN: Record<WayIn, StepWords> = {
  own: { title: 'Create a workspace', text: 'Start fresh in a new folder on this Mac' },
  team: {
    title: 'Work in a team space',
    text: 'A workspace in your team’s shared drive or git repository',
  },
  existing: {
    title: 'Open an existing workspace',
    text: 'A workspace folder you already have, here or in a shared drive',
  },
  sample: {
    title: 'Explore a sample study',
    text: 'Three made-up interviews to try tagging and synthesis',
  },
}

/**
 * These keys also exist in TEAM_SCREENS, so the way picked here leads straight to its heading. The
 * third key there, `choose`, is for the time before a pick and so has no card.
 */
export const TEAM_WAYS: Record<'start' | 'join', StepWords> = {
  start: {
    title: 'Start a team space',
    text: 'Make a new workspace in your shared drive or a git repository',
  },
  join: { title: 'Join your team’s space', text: 'Open the workspace a teammate started' },
}

/** What a new workspace is called until somebody types another name. */
export const WORKSPACE_NAMES = { own: 'Research', team: 'Team research' }

/**
 * The keys name what a card starts and are not set-up steps, so they have no place in STEPS.
 */
export const START_CARDS: Record<'recording' | 'survey' | 'plan', StepWords> = {
  recording: {
    title: 'Import a recording',
    text: 'A Zoom, Teams or phone recording, transcribed on this Mac.',
  },
  survey: { title: 'Import survey data', text: 'CSV, Excel, SPSS, Qualtrics…' },
  plan: {
    title: 'Plan a Study with your agent',
    text: 'Your agent starts with /hello and drafts the plan with you.',
  },
}

export const PRIVACY_LINE = 'Your research stays on this Mac or in your own drive.'
export const FOLDER_LINE =
  'Markdown, CSV and video. Every file opens without Quillmoor, and the folder can live in a synced drive or a git repository.'

/**
 * In alphabetical order. A folder without a note, such as `insights`, simply has the field
 * missing, so a reader of this list has to allow for undefined.
 */
export const WORKSPACE_FOLDERS: readonly { name: string; note?: string }[] = [
  { name: 'codebook', note: 'your tags' },
  { name: 'insights' },
  { name: 'reports' },
  { name: 'skills', note: 'agent recipes' },
  { name: 'studies' },
]
/** Shown under the Study's line. */
export const STUDY_FOLDERS_SHOWN = STUDY_FOLDERS

/**
 * The `as const` here and on the next two lines keeps the exact names as types; without it they
 * would widen to string.
 */
const TEAM_DRIVES = ['OneDrive', 'Google Drive', 'Dropbox'] as const
const TEAM_HOSTS = ['GitHub'] as const
/**
 * The drives come first and the host last: OneDrive, Google Drive, Dropbox, GitHub. A name added
 * to either list turns up here without another change.
 */
export const WORKS_WITH = [...TEAM_DRIVES, ...TEAM_HOSTS] as const
/**
 * The keys are the values to store or compare; the texts are only for showing.
 */
export const TEAM_VIAS = { drive: 'Shared drive', git: 'Git repository' } as const

/**
 * Speaks for both ways of sharing, while the hint for git further down speaks for git alone.
 */
export const TEAM_SYNC_LINE =
  'Your drive app keeps the workspace folder in sync with your team; in a git repository, Sync does.'
export const TEAM_HINT =
  'Two people editing the same file at once can leave a conflict copy; Quillmoor merges it or flags it for you.'
export const TEAM_GIT_HINT =
  'Your changes go to the team when you press Sync; Quillmoor merges theirs.'
export const GIT_JOIN_LINE =
  'Paste the address of your team’s repository; Quillmoor copies it into Documents and opens it.'

/**
 * Each entry is a phrase without a full stop, meant to stand as an item in a list and not to be
 * joined into a sentence.
 */
export const AGENT_CAN = [
  'Read and write the files in this workspace',
  'Run skills like “Take session notes” or “Synthesise study”',
  'Draft notes, Findings and reports',
] as const
export const IN_CHARGE =
  'Everything it writes is marked as the agent’s and can be undone in History.'
export const PROVIDER_NOTE =
  'Your agent’s AI provider sees what the agent reads. Use a plan your organisation approved for participant data.'
