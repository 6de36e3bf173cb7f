/** Files of small Studies for tests: `temporaryWorkspace({ files: { ...sessionFiles(…) } })`. */

type Files = Record<string, string>

/** `a` becomes `note-a000000000`. */
export const idOf = (prefix: 'note-' | 'f-' | 'ins-' | 'src-' | 'qr-', name: string): string =>
  prefix + name.padEnd(10, '0')

/**
 * A JSON string is valid YAML, too, so quotes or colons in a value can't break the file.
 */
const text = (value: string) => JSON.stringify(value)

/** A Session with Notes at some seconds: `{ a: 12.5 }`. `more` are further lines of its file. */
export function sessionFiles(
  study: string,
  id: string,
  notes: Record<string, number> = {},
  more = '',
): Files {
  const folder = `studies/${study}/sessions/${id.toLowerCase()}`
  // With `{ a: 12.5 }`, the Note `note-a000000000` runs from 12.5 to 17.5.
  const entries = Object.entries(notes).map(
    ([name, start]) =>
      `  - id: ${idOf('note-', name)}\n` +
      `    anchor: { kind: transcript, start: ${start}, end: ${start + 5} }\n` +
      `    quote: Said ${name}\n    tags: []\n`,
  )
  // The last two signs of the id become the day: `S01` is dated 2026-01-01, so ids should end in
  // two digits. Without Notes there is no notes.yaml at all, as spreading `false` adds nothing.
  return {
    [`${folder}/session.yaml`]: `id: ${id}\nname: Interview ${id}\ndate: 2026-01-${id.slice(-2)}\n${more}`,
    ...(entries.length > 0 && { [`${folder}/notes.yaml`]: `notes:\n${entries.join('')}` }),
  }
}

/** Evidence in short: `+a` supports and `-a` contradicts, `qr:a` is a Quant Result, `f:a` a Finding. */
const evidenceLines = (cited: string): string =>
  cited
    .split(' ')
    .filter(Boolean)
    .map((word) => {
      // `-qr:a` parts into `-`, `qr` and `a`; for a bare `a`, the sign is empty and the type
      // undefined.
      const [, sign, type, name] = /^([+-]?)(?:(qr|f|src):)?(.+)$/.exec(word)!
      // Whatever has no type is a transcript Note. `src:a` becomes a source-note, but its id still
      // begins with `note-`, not `src-`.
      const ref =
        type === 'qr'
          ? `quant-result, v: 1, id: ${idOf('qr-', name!)}`
          : type === 'f'
            ? `study-finding, v: 1, id: ${idOf('f-', name!)}`
            : `${type === 'src' ? 'source' : 'transcript'}-note, v: 1, id: ${idOf('note-', name!)}`
      // A word without a sign gets no role in the file, rather than a default one.
      const role = sign ? `, role: ${sign === '-' ? 'contradicts' : 'supports'}` : ''
      return `  - { type: ${ref}${role} }\n`
    })
    .join('')

interface FindingFile {
  cited?: string
  headline?: string
  narrative?: string
  /** Further lines of its front matter. */
  more?: string
}

export function findingFiles(study: string, name: string, finding: FindingFile = {}): Files {
  // `more` stands right before the closing `---`, so it must end with a line break. With nothing
  // cited, `evidence:` is written without a value.
  const { cited = '', headline = `Finding ${name}`, narrative = '', more = '' } = finding
  const id = idOf('f-', name)
  return {
    [`studies/${study}/synthesis/findings/${id}.md`]: `---\nid: ${id}\nevidence:\n${evidenceLines(cited)}${more}---\n\n# ${headline}\n\n${narrative}\n`,
  }
}

/**
 * Insights lie beside the Studies, not in one, so what they cite carries no Study's name.
 */
export function insightFiles(name: string, cited: string, more = '', statement?: string): Files {
  const id = idOf('ins-', name)
  return {
    [`insights/${id}.md`]: `---\nid: ${id}\nevidence:\n${evidenceLines(cited)}${more}---\n\n# ${statement ?? `Insight ${name}`}\n`,
  }
}

/** An Analysis with one saved output. */
export const analysisFiles = (study: string, name: string, result: string, n: number): Files => ({
  [`studies/${study}/analyses/${name}/analysis.R`]: 'library(quillmoor)\n',
  [`studies/${study}/analyses/${name}/analysis.yaml`]:
    `id: an-${name.padEnd(10, '0')}\nrun: { at: 2026-02-03T10:00:00.000Z }\noutputs:\n` +
    `  - { id: ${idOf('qr-', result)}, title: ${text(`Result ${result}`)}, n: ${n} }\n`,
})
