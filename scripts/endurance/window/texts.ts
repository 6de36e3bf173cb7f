import { type Random, WORDS } from '../random'

/**
 * What somebody says has a mark at either end, which nothing else has: `r` is the researcher's, `p` a
 * program's, and `q` was there before.
 */
export function speaker(who: 'r' | 'p' | 'q', random: Random): () => string {
  let count = 0
  return () => {
    const mark = `${who}${++count}`
    return `${mark}a ${random.pick(WORDS)} ${random.pick(WORDS)} ${mark}z`
  }
}

/** The ID that a question gets has some of its words, too. */
export const marksIn = (text: string): string[] => text.match(/(?<![-\w])[rpq]\d+[az]\b/g) ?? []

/** A kind of file that two people write in. */
export interface Kind {
  /** `%` is the play's number. */
  path: string
  /** What stands there, each with what names it, such as a record's id. */
  text(say: () => string): string
  /** Of a line in which people write, the words behind which more can stand. */
  words: RegExp
  /** Another line of this kind. The editor itself begins it with `mark`. */
  line(said: string, count: string): string
  mark: string
  /** What stands together and has one name. */
  records(text: string): string[]
  /** What names a record, whatever stands before it: undoing may bring back a letter there. */
  name: RegExp
}

const linesOf = (text: string): string[] => text.split('\n')

export const KINDS: readonly Kind[] = [
  {
    path: 'studies/a/plan/plan%.md',
    text: (say) =>
      `# ${say()}\n\n## Research questions\n\n${[1, 2, 3].map((n) => `- ${say()}? <!-- rq-%-${n} -->\n`).join('')}\n## Method\n\n${say()}.\n`,
    words: /^- .*?(?= <!--|$)/,
    line: (said) => `- ${said}?`,
    mark: '- ',
    records: linesOf,
    name: /<!-- rq-\d+-\d -->/,
  },
  {
    path: 'thoughts/%.md',
    text: (say) => `---\nid: x%\n---\n\n# ${say()}\n\n${say()}. ${say()}.\n\n${say()}.\n`,
    words: /^[rpq]\d.*/,
    line: (said) => `${said}.`,
    mark: '',
    records: linesOf,
    name: /^# /,
  },
  {
    path: 'values/%.yaml',
    text: (say) =>
      `notes:\n${[1, 2, 3].map((n) => `  - id: n${n}\n    text: ${say()}\n    tags: []\n`).join('')}`,
    words: /^ {4}(?:text|more\w+): .*/,
    line: (said, count) => `    more${count}: ${said}`,
    mark: '    ',
    records: (text) => text.split(/\n(?= {2}- )/),
    name: /^ {2}- id: n\d/,
  },
  {
    path: 'tables/%.csv',
    text: (say) => `id,answer\n${[1, 2, 3].map((n) => `${n},${say()}\n`).join('')}`,
    words: /^\w+,[rpq].*/,
    line: (said, count) => `${count},${said}`,
    mark: '',
    records: linesOf,
    name: /(?<!p|r)\d,/,
  },
  {
    path: 'scripts/%.R',
    text: (say) => [1, 2, 3].map((n) => `x${n} <- "${say()}"\n`).join(''),
    words: /^\w+ <- "[^"]*/,
    line: (said, count) => `y${count} <- "${said}"`,
    mark: '',
    records: linesOf,
    name: /x\d <-/,
  },
]
