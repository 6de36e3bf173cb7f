import { isMapping, readMapping, writeYaml } from '../../core/base/yaml'

/** What a record says, by field. */
export type Fields = Readonly<Record<string, string>>
/** The records of a file, by what tells them apart. */
export type Records = ReadonlyMap<string, Fields>

export interface RecordFile {
  path: string
  /** What people change in a record. */
  fields: readonly string[]
  /** What tells the nth record from others. */
  key(n: number): string
  /** Nobody adds or deletes one. */
  isAlone?: true
  /** Two who change one record are asked about all of it. */
  isWhole?: true
  /** One that somebody changed may stay whoever is picked, though the other deleted it. */
  spares?: true
  write(records: Records): string
  /** Null when it can't be read, or holds one twice. */
  read(text: string): Records | null
}

const SESSION = 'studies/trips/sessions/kim'

function listOf(
  path: string,
  [list, name]: readonly [list: string, name: string],
  key: RecordFile['key'],
  fields: readonly string[],
): RecordFile {
  const entry = ([key, record]: [string, Fields]) => ({
    [name]: name === 'start' ? Number(key) : key,
    ...record,
  })
  return {
    path,
    fields,
    key,
    write: (records) => writeYaml({ [list]: [...records].map(entry) }, 'Ours', 0),
    read(text) {
      const found = readMapping(text)[list]
      if (!Array.isArray(found) || !found.every(isMapping)) return null
      return once(found.map(({ [name]: key, ...record }) => [`${key}`, record as Fields]))
    },
  }
}

const once = (entries: readonly [string, Fields][]): Records | null =>
  new Set(entries.map(([key]) => key)).size === entries.length ? new Map(entries) : null

const QUESTION = /^- (.*) <!-- (rq-\w+) -->$/gm

export const NOTES = listOf(
  `${SESSION}/notes.yaml`,
  ['notes', 'id'],
  (n) => `note-${`${n}`.padStart(10, '0')}`,
  ['speaker', 'text', 'quote'],
)
export const TRANSCRIPT = listOf(
  `${SESSION}/transcript.yaml`,
  ['segments', 'start'],
  (n) => `${(n * 37) % 1000}`,
  ['speaker', 'text'],
)

export const RECORD_FILES: readonly RecordFile[] = [
  NOTES,
  TRANSCRIPT,
  {
    ...listOf('codebook/codebook.yaml', ['codes', 'id'], (n) => `code-${n}`, [
      'name',
      'definition',
    ]),
    spares: true,
  },
  {
    path: `${SESSION}/session.yaml`,
    fields: ['name', 'interviewer', 'place'],
    key: () => 'S01',
    isAlone: true,
    write: (records) => writeYaml(records.get('S01'), 'Ours', 0),
    read: (text) => new Map([['S01', readMapping(text) as Fields]]),
  },
  {
    path: 'studies/trips/plan/plan.md',
    fields: ['text'],
    key: (n) => `rq-${n}`,
    spares: true,
    write: (records) =>
      `# Plan\n\n## Research questions\n\n${[...records].map(([id, { text }]) => `- ${text} <!-- ${id} -->\n`).join('')}\n## Method\n\nWe ask.\n`,
    read: (text) =>
      once([...text.matchAll(QUESTION)].map(([, words, id]) => [id!, { text: words! }])),
  },
  {
    path: 'studies/trips/surveys/panel/data.csv',
    fields: ['city', 'answer'],
    key: (n) => `R${`${n}`.padStart(4, '0')}`,
    isWhole: true,
    write: (records) =>
      `id,city,answer\n${[...records].map(([id, { city, answer }]) => `${id},${city},${answer}\n`).join('')}`,
    read: (text) =>
      once(
        text
          .trimEnd()
          .split('\n')
          .slice(1)
          .map((row) => {
            const [id, city, answer] = row.split(',')
            return [id!, { city: city!, answer: answer! }]
          }),
      ),
  },
]
