/*
 * Holds the files of a small Workspace and writes them to disk, together with files that can be
 * imported into it. The stage begins with the example study and adds its own files, which replace
 * those at the same path. Small functions build the texts that recur, and the files refer to each
 * other by id, so an id changed in one place has to be changed wherever it is cited. writeStage()
 * writes the stage through writeFiles(), which takes any other set of paths and contents as well.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import {
  DEFAULT_BRAND_FILE,
  DEFAULT_BRAND_STARTER,
} from '../../../core/reports/model/default-brand'
import { exampleStudy } from '../../../test/example-study'

export const STUDY = 'studies/sso-setup'
/**
 * The second Study gives the stage evidence from elsewhere: its finding cites a note on a diary,
 * and one of the insights cites that finding.
 */
export const OTHER_STUDY = 'studies/booking-payment'

/**
 * Each evidence entry is the inside of a YAML mapping, such as a type and an id; the version and
 * role are added here. What is passed as more goes straight before the source line, so it has to
 * be whole lines that end in a line break.
 */
const finding = (id: string, headline: string, evidence: string[], more = '') =>
  `---\nid: ${id}\nevidence:\n${evidence
    .map((each) => `  - { ${each}, v: 1, role: supports }\n`)
    .join('')}${more}source: manual\n---\n\n# ${headline}\n\nWhat they said.\n`
/**
 * It cites exactly one finding, by id, and carries the tag code-good, which the codebook has to
 * define.
 */
const insight = (id: string, statement: string, finding: string) =>
  `---\nid: ${id}\nstatus: draft\ntags: [code-good]\nevidence:\n  - { type: study-finding, v: 1, id: ${finding} }\nsource: manual\n---\n\n# ${statement}\n`
/**
 * Each segment lasts four seconds: start 5 gives end 9, which is what the note anchored at 5 to 9
 * relies on. The text goes into the YAML without quotes, so a colon followed by a blank would
 * break it.
 */
const segment = (start: number, speaker: string, text: string) =>
  `  - start: ${start}\n    end: ${start + 4}\n    speaker: ${speaker}\n    text: ${text}\n`

/** A small Workspace with one of everything, of which much cites another. */
const STAGE: Record<string, string | Uint8Array> = {
  ...exampleStudy,
  '.quillmoor/workspace.json': '{ "id": "ws-actions", "format": 1 }\n',
  [DEFAULT_BRAND_FILE]: DEFAULT_BRAND_STARTER,
  'codebook/codebook.yaml': `codes:
  - { id: code-price, name: Price, colour: cat-1 }
  - { id: code-trust, name: Trust, colour: cat-2, parent: code-price }
dimensions:
  - id: dim-mood
    name: Mood
    select: one
    appliesTo: [notes, findings, insights]
    values: [{ id: code-good, name: Good, colour: cat-3 }, { id: code-bad, name: Bad, colour: cat-4 }]
  - id: dim-phase
    name: Phase
    select: many
    appliesTo: [notes, findings, insights]
    values: [{ id: code-early, name: Early, colour: cat-5 }]
`,
  [`${STUDY}/codebook.yaml`]: 'codes:\n  - { id: code-own, name: Own, colour: cat-1 }\n',
  [`${STUDY}/plan/plan.md`]:
    '## Research questions\n\n- Where do admins stop? <!-- rq-0123456789 -->\n- Who helps them?\n',
  [`${STUDY}/plan/discussion-guide.md`]:
    '# Guide\n\n## The setup <!-- rq-0123456789 -->\n\n- How did it go?\n\n## Help\n\n- Whom did you ask?\n',
  [`${STUDY}/plan/survey.md`]:
    '# Survey\n\n## How far did you get?\n\nType: single\n\n- I saved it\n- Everybody signs in with it\n',
  [`${STUDY}/sessions/founder/session.yaml`]:
    'id: S02\nname: Interview S02\nrecording: { file: recording.mp4 }\nattributes: { segment: SMB }\nimported: 2026-05-01T10:00:00.000Z\n',
  [`${STUDY}/sessions/founder/transcript.yaml`]: `segments:\n${[
    segment(0, 'Ana', 'How did it go?'),
    segment(5, 'Founder', 'It wanted a certificate. That is where I left it.'),
    segment(10, 'Speaker 3', 'I had left before.'),
  ].join('')}`,
  [`${STUDY}/sessions/founder/notes.yaml`]: `notes:
  - id: note-c7p3m1z8vh
    anchor: { kind: transcript, start: 5, end: 9 }
    quote: That is where I left it.
    tags: [code-price, code-own, code-good]
  - id: note-a000000001
    anchor: { kind: transcript, start: 10, end: 14 }
    text: Left before
    tags: [code-trust, code-early]
`,
  [`${STUDY}/sessions/founder/summary.md`]:
    '---\nsource: manual\n---\n\n- Left at the certificate [[note-c7p3m1z8vh]]\n',
  [`${STUDY}/synthesis/summary.md`]:
    '---\nfindings: [f-a000000001, f-5x7c2m8ktn]\nsource: manual\n---\n\nThe certificate stops them.\n',
  [`${STUDY}/synthesis/findings/f-a000000001.md`]: finding(
    'f-a000000001',
    'Half of them get through',
    ['type: quant-result, id: qr-2b7f5j8sdk', 'type: transcript-note, id: note-a000000001'],
    'tags: [code-good, code-early]\nnotApplicable: [S03]\nquestions: [rq-0123456789]\n',
  ),
  [`${OTHER_STUDY}/sources/diary-second-week/notes.yaml`]:
    'notes:\n  - id: note-a000000002\n    anchor: { kind: source, source: src-9g5x1n3ltz, start: 0, end: 24 }\n    quote: Paid for the room on Tue\n    tags: [code-trust]\n',
  [`${OTHER_STUDY}/synthesis/findings/f-a000000002.md`]: finding('f-a000000002', 'They pay twice', [
    'type: source-note, id: note-a000000002',
  ]),
  'insights/ins-a000000001.md': insight('ins-a000000001', 'Certificates stop', 'f-5x7c2m8ktn'),
  'insights/ins-a000000002.md': insight('ins-a000000002', 'People pay twice', 'f-a000000002'),
  [`${STUDY}/analyses/last-step/analysis.R`]: 'save_value(0.53, "in-use")\n',
  [`${STUDY}/sources/call/source.yaml`]:
    'id: src-a000000001\ntitle: Call\nfile: original.txt\noriginal: Call.txt\nformat: txt\nkind: other\n',
  [`${STUDY}/sources/call/source.md`]: '[00:01] Kim: They wait.\n\n'.repeat(9),
  [`${STUDY}/sources/call/original.txt`]: '[00:01] Kim: They wait.\n\n'.repeat(9),
  [`${STUDY}/reports/readout/report.md`]:
    '---\ntitle: Readout\nform: document\n---\n\n# Readout\n\n[[f-a000000001]]\n',
  // Somebody copied the folder.
  [`${STUDY}/sessions/founder copy/session.yaml`]: 'id: S02\nname: Interview S02\n',
  // Dropped there by hand, and not imported yet.
  [`${STUDY}/sessions/Call.wav`]: silence(),
}

/** A second of it, as a recording. */
export function silence(): Buffer {
  // With one byte per sample, 8000 is at once the samples per second, the bytes per second and the
  // length of the data. The WAV header before it takes 44 bytes.
  const [rate, head] = [8000, Buffer.alloc(44)]
  head.write('RIFF')
  // This size leaves out the first 8 bytes of the file: 44 - 8 + 8000 = 8036.
  head.writeUInt32LE(36 + rate, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  // The 16-bit fields of the format: uncompressed PCM, one channel, one byte per frame, 8 bits per
  // sample. They have to agree with the rates below, as 8000 frames of one byte make 8000 bytes
  // per second.
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.writeUInt16LE(value, at)
  head.writeUInt32LE(rate, 24)
  head.writeUInt32LE(rate, 28)
  head.write('data', 36)
  head.writeUInt32LE(rate, 40)
  // Samples of 8 bits are unsigned, so silence is the middle value 128; zeros would be the lowest
  // level.
  return Buffer.concat([head, Buffer.alloc(rate, 128)])
}

/** What somebody has outside the Workspace. */
export const TO_IMPORT: Record<string, string | Uint8Array> = {
  'Call.wav': silence(),
  'Call.vtt': 'WEBVTT\n\n00:01.000 --> 00:02.000\n<v Kim>I left\n',
  'Diary.md': '# Diary\n\n## Monday\n\n- Who paid for the room?\n',
  'Answers.csv': 'How was it?\nFine\nSlow\n',
  'Logo.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"></svg>\n',
}

/**
 * Files already at these paths are overwritten and others are left, so a clean stage needs an
 * empty folder.
 */
export const writeStage = (root: string): Promise<void> => writeFiles(root, STAGE)

/**
 * Paths are relative to root. Text is written as UTF-8 and bytes as they are, one file after the
 * other; the first failure ends it and leaves what was written before.
 */
export async function writeFiles(
  root: string,
  files: Record<string, string | Uint8Array>,
): Promise<void> {
  for (const [path, content] of Object.entries(files)) {
    // Creates all missing parents and accepts a folder that exists, so the entries can come in any
    // order.
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), content)
  }
}
