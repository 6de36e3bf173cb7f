/*
 * Writes the same large Workspace on each run, so that timings can be compared. Small functions
 * turn an index into a folder, an ID or a file's text, and a generator yields path and text one
 * pair at a time, which the writer puts on disk in turn. Nothing is random: links between records
 * come from remainders of the index, so a bench can work out which Note or Finding exists without
 * reading a file. The sizes and the ID functions are exported for that, and changing a size also
 * changes what the benches' own names and numbers say.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'

/** A research team's Workspace after some years. */
export const REFERENCE = {
  studies: 12,
  sessions: 300,
  notesPerSession: 60,
  documents: 60,
  documentBytes: 100_000,
  findings: 250,
  citationsPerFinding: 8,
  insights: 150,
  findingsPerInsight: 4,
  codes: 200,
}

const TOPICS = ['price', 'trust', 'speed', 'search', 'invoice', 'login', 'help', 'delivery']
const SENTENCE =
  'She opened the list, looked for the invoice of last month and said that she would rather call somebody. '

/**
 * The indexes from 0 up to but not including `length`: 3 gives 0, 1, 2.
 */
const count = (length: number): number[] => Array.from({ length }, (_, index) => index)
/** The same every run, in the form of a stable ID. */
const idOf = (prefix: string, n: number): string => prefix + String(n).padStart(10, '0')
/**
 * The remainder keeps the index within the list, which is what the cast relies on. Topics repeat
 * every 8, so 9 gives `trust` again.
 */
const topic = (n: number): string => TOPICS[n % TOPICS.length] as string

/**
 * Folders count from 1 while indexes and most IDs count from 0: index 2 is `studies/study-3`.
 */
export const studyFolder = (n: number): string => `studies/study-${n + 1}`
/**
 * Deals the Sessions out in turn, so Study 0 has Sessions 0, 12, 24 and so on, 25 in all.
 */
const studyOfSession = (n: number): number => n % REFERENCE.studies
export const sessionFolder = (n: number): string =>
  `${studyFolder(studyOfSession(n))}/sessions/session-${n + 1}`
/**
 * Numbers Notes through all Sessions, so `n` must stay below `notesPerSession` or the ID is that
 * of a Note in the next Session. Session 12, Note 4 is 12 * 60 + 4 = 724, hence `note-0000000724`.
 */
export const noteId = (session: number, n: number): string =>
  idOf('note-', session * REFERENCE.notesPerSession + n)
export const codeId = (n: number): string => idOf('code-', n)
export const findingId = (n: number): string => idOf('f-', n)
const insightId = (n: number): string => idOf('ins-', n)
const documentFolder = (n: number): string =>
  `${studyFolder(n % REFERENCE.studies)}/sources/document-${n + 1}`

function* files(): Generator<[path: string, text: string]> {
  yield ['.quillmoor/workspace.json', '{\n  "id": "ws-bench",\n  "format": 1\n}\n']
  yield ['codebook/codebook.yaml', codebook()]
  for (const n of count(REFERENCE.studies)) {
    // The day has a fixed 0 before it, so the remainder keeps it to one digit: index 8 gives 09,
    // index 9 gives 01 again.
    yield [
      `${studyFolder(n)}/study.yaml`,
      `id: ${idOf('study-', n)}\nname: Study ${n + 1}\ncreated: 2025-03-0${(n % 9) + 1}\n`,
    ]
    yield [
      `${studyFolder(n)}/plan/plan.md`,
      `# Study ${n + 1}\n\n## Research questions\n\n- What keeps people from using ${topic(n)}?\n`,
    ]
  }
  for (const n of count(REFERENCE.sessions)) {
    yield [`${sessionFolder(n)}/session.yaml`, session(n)]
    yield [`${sessionFolder(n)}/transcript.yaml`, transcript(n)]
    yield [`${sessionFolder(n)}/notes.yaml`, notes(n)]
  }
  for (const n of count(REFERENCE.documents)) {
    // Rounded up so that the text is long enough to cut: 962 sentences of 104 characters make
    // 100,048.
    const text = SENTENCE.repeat(Math.ceil(REFERENCE.documentBytes / SENTENCE.length))
    yield [
      `${documentFolder(n)}/source.yaml`,
      `id: ${idOf('src-', n)}\ntitle: Diary ${n + 1}\nkind: diary-entry\nimported: 2025-05-02\n`,
    ]
    // Puts a blank line after every five sentences. The 104 in the pattern is the length of
    // `SENTENCE` with its last blank, so a sentence of another length would be broken in the
    // middle. The cut comes last because the blank lines add to the length.
    yield [
      `${documentFolder(n)}/source.md`,
      text.replace(/((?:.{104}){5})/g, '$1\n\n').slice(0, REFERENCE.documentBytes),
    ]
  }
  // A Finding lies in Study `n % 12` and cites Sessions 12 apart. As 300 is a multiple of 12, this
  // holds past the end too: Finding 249 cites Sessions 249 to 297 and then 9, all of Study 9.
  // Other sizes must keep that multiple, or evidence crosses Studies.
  for (const n of count(REFERENCE.findings)) {
    const study = studyFolder(n % REFERENCE.studies)
    yield [`${study}/synthesis/findings/${findingId(n)}.md`, finding(n)]
  }
  for (const n of count(REFERENCE.insights)) yield [`insights/${insightId(n)}.md`, insight(n)]
}

/**
 * The number after the topic tells the names apart, since topics repeat: codes 0 and 8 are `price
 * 0` and `price 8`.
 */
const codebook = (): string =>
  `codes:\n${count(REFERENCE.codes)
    .map(
      (n) =>
        `  - id: ${codeId(n)}\n    name: ${topic(n)} ${n}\n    definition: About ${topic(n)}\n`,
    )
    .join('')}`

/**
 * The remainder of 28 keeps the day valid in April. The segment follows odd and even, and with 12
 * Studies all Sessions of one Study share it: those of Study 0 are all Enterprise.
 */
const session = (n: number): string =>
  `id: S${String(n + 1).padStart(2, '0')}
name: Interview ${n + 1}
recording:
  file: recording.mp4
  original: call-${n + 1}.mp4
  kind: video
  duration: 3600
imported: 2025-04-${String((n % 28) + 1).padStart(2, '0')}T09:00:00.000Z
attributes:
  segment: ${n % 2 ? 'SMB' : 'Enterprise'}
`

/**
 * 200 lines of 18 seconds fill the 3600 seconds that the Session gives as its duration. The last
 * runs from 3582 to 3599.5.
 */
const transcript = (n: number): string =>
  `provider: sample\nlanguage: en\nsegments:\n${count(200)
    .map(
      (line) =>
        `  - start: ${line * 18}\n    end: ${line * 18 + 17.5}\n    speaker: Speaker ${(line % 2) + 1}\n    text: ${SENTENCE.trim()} (${n})\n`,
    )
    .join('')}`

/**
 * Notes start 50 seconds apart, so the last ends at 2962.5, within the recording. They need not
 * begin where a line does: Note 1 covers 50 to 62.5 and so touches two lines. The two codes come
 * from different steps; Session 3, Note 5 has codes 8 and 26.
 */
const notes = (session: number): string =>
  `notes:\n${count(REFERENCE.notesPerSession)
    .map(
      (n) => `  - id: ${noteId(session, n)}
    anchor:
      kind: transcript
      start: ${n * 50}
      end: ${n * 50 + 12.5}
    speaker: Speaker 2
    text: ${SENTENCE.trim()}
    quote: I would rather call somebody, to be honest, than look for it again.
    tags:
      - ${codeId((session + n) % REFERENCE.codes)}
      - ${codeId((session * 7 + n) % REFERENCE.codes)}
    source: manual
    author: Ana
`,
    )
    .join('')}`

/** Sessions of the Finding's own Study. */
const finding = (n: number): string => `---
id: ${findingId(n)}
tags: []
questions: []
evidence:
${count(REFERENCE.citationsPerFinding)
  .map((cited) => {
    const session = ((n + cited * REFERENCE.studies) % REFERENCE.sessions) as number
    const note = noteId(session, (n * 3 + cited) % REFERENCE.notesPerSession)
    return `  - { type: transcript-note, v: 1, id: ${note}, role: supports }\n`
  })
  .join('')}notApplicable: []
count: on
source: manual
author: Ana
---

# People avoid ${topic(n)} when it takes more than a minute (${n})

${SENTENCE.repeat(4).trim()}
`

/**
 * Each Insight cites the next four Findings, which lie in four Studies. The remainder starts again
 * at the end: Insight 62 cites Findings 248, 249, 0 and 1.
 */
const insight = (n: number): string => `---
id: ${insightId(n)}
tags: []
impact: ${(n % 5) + 1}
status: validated
evidence:
${count(REFERENCE.findingsPerInsight)
  .map((cited) => {
    const id = findingId((n * REFERENCE.findingsPerInsight + cited) % REFERENCE.findings)
    return `  - { type: study-finding, v: 1, id: ${id} }\n`
  })
  .join('')}source: manual
author: Ana
created: 2025-06-01
---

# I give up on ${topic(n)} as soon as it asks me twice (${n})
`

/** Writes the reference Workspace, and ordinary files beside it up to `total` in all. */
export async function writeReferenceWorkspace(root: string, total = 0): Promise<void> {
  // Counts the records as well as the clips, so that `total` is the number of all files.
  let written = 0
  const write = async (path: string, text: string) => {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), text)
    written++
  }
  for (const [path, text] of files()) await write(path, text)
  // The records alone are 1,446 files, so a `total` of 2,000 adds 554 clips, and a lower one than
  // 1,446 adds none and takes none away. As 240 is a multiple of 12, each of the `clips-` folders
  // stays in one Study.
  for (let n = 0; written < total; n++) {
    const folder = `${studyFolder(n % REFERENCE.studies)}/reports/clips-${n % 240}`
    await write(`${folder}/clip-${n}.md`, `# Clip ${n}\n\n${SENTENCE}\n`)
  }
}
