import type { CliCommand } from '../core/kernel/model/module'

export type CommandHelp = Pick<CliCommand, 'name' | 'usage' | 'summary'>

/** Commands that every Workspace has, whatever its modules. */
export const KERNEL_COMMANDS: readonly CommandHelp[] = [
  {
    name: 'validate',
    usage: '[path…]',
    summary: 'Check files (formats, references, ranges); exits 1 on errors.',
  },
  {
    name: 'open',
    usage: '<id or path>',
    summary: 'Show a Study, Session, Note, Codebook or file in the running app.',
  },
  {
    name: 'seek',
    usage: '<session or note> [time] [--play]',
    summary: 'Jump the running app to a moment of a Session, e.g. `seek S01 12:34`.',
  },
  {
    name: 'focus',
    usage: '',
    summary: 'Say what is open in the running app (the tab in front).',
  },
  {
    name: 'history',
    usage: '[--all]',
    summary: 'List the latest changes (the app’s, quillmoor’s and the agent’s), per action.',
  },
  {
    name: 'undo',
    usage: '<entry> [--force]',
    summary: 'Restore the files an entry of the History changed.',
  },
  {
    name: 'sync',
    usage: '',
    summary:
      'In a git Workspace: commit, pull and push, as the app’s Sync button (needs the app running).',
  },
  {
    name: 'merge-driver',
    usage: '<base> <ours> <theirs> <path>',
    summary:
      'Git’s merge driver in a git Workspace (the app sets it up): Notes and codes by item, prose by line.',
  },
]

const usageOf = ({ name, usage }: CommandHelp): string => (usage ? `${name} ${usage}` : name)

export function help(moduleCommands: readonly CommandHelp[]): string {
  const rows = [
    ...KERNEL_COMMANDS,
    ...moduleCommands,
    { name: 'help', usage: '', summary: 'Show this help.' },
  ]
  const width = Math.max(...rows.map((row) => usageOf(row).length))
  return [
    'quillmoor: the Quillmoor command line, for you and your agent.',
    '',
    'Usage: quillmoor <command> [--workspace <folder>]',
    '',
    ...rows.map((row) => `  ${usageOf(row).padEnd(width)}  ${row.summary}`),
    '',
    'Runs in the Workspace folder you are in; works with the app closed,',
    'except open, seek and sync, which need the app running on this Workspace.',
  ].join('\n')
}

/** What `quillmoor <command> --help` says. */
export const helpFor = (command: CommandHelp): string =>
  `Usage: quillmoor ${usageOf(command)}\n\n${command.summary}`
