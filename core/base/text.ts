/** Made when first used: that takes longer than all an agent's hook does. */
function collator(options: Intl.CollatorOptions): Intl.Collator['compare'] {
  let compare: Intl.Collator['compare'] | undefined
  return (a, b) => {
    compare ??= new Intl.Collator(undefined, options).compare
    return compare(a, b)
  }
}

/** Names as people sort them: `S2` before `S10`, letter case and accents ignored. */
export const compareNames = collator({ numeric: true, sensitivity: 'base' })

/** Titles in the locale's order, numbers by value; case and accents break ties. */
export const compareTitles = collator({ numeric: true })

/** By character codes, the same on every machine. */
export const comparePlain = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)

/** An é may be one sign or two, by the keyboard and system it comes from: they are the same. */
export const inOneForm = (text: string): string => text.normalize('NFC')

export const sameText = (a: string, b: string): boolean => a === b || inOneForm(a) === inOneForm(b)

/** What names are compared by: letter case doesn't tell them apart either. */
export const nameKey = (name: string): string => inOneForm(name.trim()).toLowerCase()

/**
 * What a search goes by: `iptal` is the lower case of `İptal`, and `ısınma` that of `ISINMA`, where people
 * write so.
 */
export const searchKey = (text: string): string =>
  nameKey(text.replaceAll('İ', 'i')).replaceAll('ı', 'i')

/** Upper case, character by character, so that offsets stay: `ß` isn't made `SS`. */
export const foldCase = (text: string): string =>
  text.replace(/[a-z]+|[^\0-\x7f]/g, (part) => {
    const upper = part.toUpperCase()
    return upper.length === part.length && (part < '\x80' || upper > '\x7f') ? upper : part
  })

/**
 * One key for all names that some disk takes for the same: most ignore letter case, as Unicode has it
 * (`ſ` is an s, and `ı` an i for some), and one kind for Macs also signs that nobody sees.
 */
export const diskKey = (path: string): string =>
  path
    .normalize('NFD')
    .replace(/\p{Default_Ignorable_Code_Point}|\u0307/gu, '')
    .toUpperCase()
    .toLowerCase()
    .normalize('NFC')

/** A name in plain lower-case letters, digits and hyphens, however long. */
export const plainName = (name: string): string =>
  name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')

/** A name as a folder name; empty when it has no letter or digit of the Latin alphabet. */
export const slugify = (name: string): string => plainName(name).slice(0, 60)

/** The name, or `name-2`, `name-3` … when taken; letter case doesn't tell names apart. */
export function freeName(name: string, taken: Iterable<string>, extension = ''): string {
  const used = new Set([...taken].map(nameKey))
  let free = name
  for (let n = 2; used.has(nameKey(free + extension)); n++) free = `${name}-${n}`
  return free + extension
}

/** A folder name as a title: `pilot_interviews` becomes `Pilot interviews`. */
export const humanise = (folder: string): string => capitalise(folder.replace(/[-_]+/g, ' ').trim())

export const capitalise = (text: string): string => text.slice(0, 1).toUpperCase() + text.slice(1)

/** A count as English writes it: `1,204`. */
export const figure = (count: number): string => count.toLocaleString('en-US')

/** “Ann, Bo”, but “Doe, Ann; Roe, Bo”: a name with a comma of its own would be two. */
export const listNames = (names: readonly string[]): string =>
  names.join(names.some((name) => name.includes(',')) ? '; ' : ', ')

/** `1 note`, `1,204 notes`. */
export const plural = (count: number, noun: string, many = `${noun}s`): string =>
  `${figure(count)} ${count === 1 ? noun : many}`

/** A text that must not go on in a second line, as somebody's name in a list. */
export const withoutBreaks = (text: string): string => text.replace(/[\t\r\n]+/g, ' ')

/** Cut to `most` characters, the last of them "…". */
export const clip = (text: string, most: number): string =>
  text.length > most ? `${text.slice(0, most - 1)}…` : text

export const basename = (path: string): string => path.slice(path.lastIndexOf('/') + 1)

/** The folder of a Workspace path; empty at the top. */
export const dirname = (path: string): string => path.slice(0, Math.max(0, path.lastIndexOf('/')))

/** With its dot and in lower case; empty when there is none. `Frau K..docx` has one. */
export const extensionOf = (path: string): string =>
  /[^.].*\.([^.]*)$/s.exec(basename(path))?.[1]?.toLowerCase().replace(/^/, '.') ?? ''

/** The file's name alone. */
export function withoutExtension(path: string): string {
  const name = basename(path)
  return name.slice(0, name.length - extensionOf(name).length)
}

/** As an agent reads it in a line of text: in double quotes when it holds a blank. */
export const quotePath = (path: string): string => (/\s/.test(path) ? `"${path}"` : path)

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** In steps of 1,000, one decimal below 10: `999 B`, `1.5 MB`, `12 MB`. */
export function formatBytes(bytes: number): string {
  let value = bytes
  let unit = 0
  while (value >= 1000 && unit < UNITS.length - 1) {
    value /= 1000
    unit++
  }
  return `${unit > 0 && value < 10 ? value.toFixed(1) : Math.round(value)} ${UNITS[unit]}`
}

/** A command's name as History shows it: `createStudy` becomes `Create study`. */
export const commandLabel = (command: string): string =>
  capitalise(command.replace(/([a-z0-9])([A-Z])/g, '$1 $2').toLowerCase())

export const lineBreakOf = (text: string): string => /\r?\n/.exec(text)?.[0] ?? '\n'

/** Lines for a text that may come from Windows, ending as its own do. */
export const linesFor = (text: string, added: string): string =>
  added.replace(/\r?\n/g, lineBreakOf(text))

export const escapeRegExp = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
