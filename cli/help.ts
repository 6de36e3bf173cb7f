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

/** Where nobody says how wide the reader's terminal is, as when an agent reads. */
const USUAL_COLUMNS = 80
/** Longer lines are hard to read. */
const MOST_COLUMNS = 100

/** Each way to call it, as it is typed after the tool's name. */
const usagesOf = ({ name, usage }: CommandHelp): string[] =>
  usage.split('  |  ').map((each) => `${name} ${each}`.trim())

/** `columns` is the width of the terminal that shows it, if one does. */
export function help(moduleCommands: readonly CommandHelp[], columns = USUAL_COLUMNS): string {
  const rows = [
    ...KERNEL_COMMANDS,
    ...moduleCommands,
    { name: 'help', usage: '', summary: 'Show this help.' },
  ]
  return [
    'quillmoor: the Quillmoor command line, for you and your agent.',
    '',
    'Usage: quillmoor <command> [--workspace <folder>]',
    '',
    ...rows.flatMap((row) => [
      ...usagesOf(row).map((usage) => wrap(usage, columns, '  ', '    ')),
      wrap(row.summary, columns, '      '),
    ]),
    '',
    'Runs in the Workspace folder you are in; works with the app closed,',
    'except open, seek and sync, which need the app running on this Workspace.',
  ].join('\n')
}

/** What `quillmoor <command> --help` says. */
export const helpFor = (command: CommandHelp, columns = USUAL_COLUMNS): string =>
  [
    'Usage:',
    ...usagesOf(command).map((usage) => wrap(`quillmoor ${usage}`, columns, '  ', '    ')),
    '',
    wrap(command.summary, columns),
  ].join('\n')

/** Breaks a text between words, so that no line is wider than the terminal; [an option] stays whole. */
function wrap(text: string, columns: number, indent = '', indentBelow = indent): string {
  const most = Math.min(columns, MOST_COLUMNS)
  const lines: string[] = []
  let line = indent
  for (const word of text.split(/ (?![^[]*\])/)) {
    if (line.trim() && line.length + word.length > most) {
      lines.push(line.trimEnd())
      line = indentBelow
    }
    line += `${word} `
  }
  return [...lines, line.trimEnd()].join('\n')
}
