/*
 * Holds the data that the tests called editors run on: the files of a small Workspace and a table
 * of the fields in which its records are edited. A row says how to reach a field, which file it
 * saves to and which words stand in it. Tests swap text and other inside that file by plain
 * replacement, so both have to stand there exactly as given. Changing a sentence in files
 * therefore means changing the rows that quote it, and the names and ids in their selectors.
 */
import type { ViewTarget } from '../core/kernel/model/navigation'

/**
 * Every place in the window where somebody writes into a record that an agent or a teammate may write
 * too. The tests called editors write in each of them while another program does.
 */
export interface Editor {
  /**
   * Stands in the titles of the tests and, with other characters turned into hyphens, in the names
   * of their pictures.
   */
  name: string
  /** The component that holds its field. */
  source: string
  /**
   * The view that holds the field. Rows for two fields of one form share it, as they differ in
   * field alone.
   */
  open: ViewTarget
  /** Pressed to begin, one after the other. */
  begin?: string[]
  /**
   * Looked for within the view in front, like the entries of begin. It should match one field
   * there, since the first match is the one that gets typed in.
   */
  field: string
  /**
   * Relative to the Workspace, and a key of files: the tests of losses look its content up there
   * to see whether it is a record with YAML in it.
   */
  file: string
  /** What stands in the field. */
  text: string
  /** Words in another field of the same record. */
  other: string
  /** Pressed when done; without it, the field saves when it is left. */
  done?: string
  /** The record's part of the file; without it, the whole file is the record. */
  record?: RegExp
  /** Two versions of an item both stay, so nothing is asked. */
  isList?: boolean
  /** Pressed to keep what was typed when the record is gone; else it stays in view, to copy. */
  keep?: string
}

/**
 * Builds a target from the short name of a view. For example, view('session', 'S01',
 * 'note-0000000001') gives the id research.session and an at with that note at time 0. Without a
 * note the spread adds nothing, so the target has no at key.
 */
const view = (id: string, ref: string, note?: string): ViewTarget => ({
  view: { id: `research.${id}`, ref, title: id },
  ...(note && { at: { time: 0, note } }),
})

/**
 * Serves as the folder of the files below and also as the ref of the synthesis and survey views.
 */
const STUDY = 'studies/trips'
/**
 * The folder is called ana, but views refer to the Session by S01, the id in its session.yaml. The
 * two must not be mixed up in a new row.
 */
const SESSION = `${STUDY}/sessions/ana`
/**
 * Unlike a Session or a Document, an analysis is opened by this path and not by the id in its
 * YAML.
 */
const ANALYSIS = `${STUDY}/analyses/plans`
/**
 * Opened by the id src-0123456789 from its source.yaml, not by this folder.
 */
const DOCUMENT = `${STUDY}/sources/visit`
/**
 * The file is named after the id in its header, and the selectors that press Edit use the same id.
 */
const FINDING = `${STUDY}/synthesis/findings/f-0000000001.md`
/**
 * Its id is also the ref with which the two rows for an Insight open their view.
 */
const INSIGHT = 'insights/ins-0000000001.md'
/**
 * Shared by three rows, each of which cuts a different part out of it through record.
 */
const CODEBOOK = 'codebook/codebook.yaml'
/**
 * The file name without its ending is the ref of the brand view.
 */
const BRAND = 'reports/brands/acme.yaml'

/**
 * The files refer to each other, so ids and times have to stay in step. The Finding names
 * note-0000000001 as evidence, and that Note is anchored from 0 to 4, the first line of the
 * transcript, whose words it quotes. The indentation in notes.yaml and codebook.yaml matters
 * beyond YAML, as the record patterns count its spaces. Words used as text or other appear once in
 * their file, so replacing the first match hits the right field.
 */
export const files: Record<string, string> = {
  '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
  [`${STUDY}/study.yaml`]: 'id: study-0123456789\nname: Trips\n',
  [`${SESSION}/session.yaml`]: 'id: S01\nname: Ana\nattributes: { role: Admin }\n',
  [`${SESSION}/transcript.yaml`]:
    'segments:\n  - { start: 0, end: 4, speaker: Ana, text: I waited in line for it }\n  - { start: 4, end: 9, speaker: Ana, text: Then I left }\n',
  [`${SESSION}/notes.yaml`]: `notes:
  - id: note-0000000001
    anchor: { kind: transcript, start: 0, end: 4 }
    text: She gave up in the queue
    quote: I waited in line
    tags: []
  - id: note-0000000002
    anchor: { kind: transcript, start: 4, end: 9 }
    text: She left
    tags: []
`,
  [`${SESSION}/summary.md`]:
    '---\nsource: agent\nskill: summarise\n---\n\n- People wait in line.\n',
  [`${DOCUMENT}/source.yaml`]:
    'id: src-0123456789\ntitle: A visit\nkind: stakeholder-notes\nstakeholder: Bo from Sales\ndate: 2026-01-01\n',
  [`${DOCUMENT}/source.md`]: 'Nobody checks it.\n',
  [`${STUDY}/synthesis/summary.md`]:
    '---\nsource: agent\nskill: synthesise\n---\n\nPeople wait too long.\n',
  [FINDING]:
    '---\nid: f-0000000001\ntags: []\nevidence:\n  - { type: transcript-note, v: 1, id: note-0000000001, role: supports }\nsource: agent\nskill: synthesise\n---\n\n# Waiting makes people leave\n\nThey stand in line for an hour.\n',
  [INSIGHT]:
    '---\nid: ins-0000000001\ntags: []\nimpact: 2\nstatus: draft\nsource: agent\nskill: insights\n---\n\n# Queues cost us customers\n\nEvery third person leaves.\n',
  [CODEBOOK]: `codes:
  - id: code-queue
    name: Standing in line
    definition: Somebody has to wait
  - id: code-price
    name: Price
dimensions:
  - id: dim-mood
    name: Mood of people
    definition: How they feel about it
    select: many
    values:
      - id: code-glad
        name: Quite glad
        definition: They say so
`,
  [BRAND]:
    'name: Acme Research\ncolours:\n  primary: "#112233"\ncover: For the whole team\nfooter: Not for customers\n',
  [`${STUDY}/plan/survey.md`]:
    '# Survey\n\n### How do you travel?\n\nType: single\n\n- By train\n- By car\n\n### How was it?\n\nType: scale 1–5 (very bad – very good)\n',
  [`${ANALYSIS}/analysis.R`]: '1\n',
  [`${ANALYSIS}/analysis.yaml`]:
    'id: an-0123456789\noutputs:\n  - id: qr-0000000001\n    name: sums\n    kind: value\n    title: Sums\n    caption: Counted by hand\n    description: How many people left\n    files: [outputs/sums.json]\n',
  [`${ANALYSIS}/outputs/sums.json`]: '{"value":3}\n',
}

/**
 * Two fields of one form are two rows with text and other swapped; where a form has a single
 * field, other is a line of the file's header. A record pattern takes the line with the id and the
 * deeper lines after it. For code-queue that is its name and definition, up to the next item at
 * two spaces. For dim-mood it runs through the values too, so cutting the tag also cuts code-glad.
 * A row with done also needs begin, because the keyboard test returns to the last thing pressed
 * there.
 */
export const EDITORS: Editor[] = [
  {
    name: "a Finding's narrative",
    source: 'synthesis/FindingEditor.tsx',
    open: view('synthesis', STUDY),
    begin: ['[data-finding=f-0000000001] ::-p-text(Edit)'],
    field: '.qm-finding-editor textarea',
    file: FINDING,
    text: 'They stand in line for an hour.',
    other: 'Waiting makes people leave',
    done: '.qm-finding-editor ::-p-text(Done)',
    keep: '::-p-text(Keep as a new Finding)',
  },
  {
    name: "a Finding's headline",
    source: 'synthesis/FindingEditor.tsx',
    open: view('synthesis', STUDY),
    begin: ['[data-finding=f-0000000001] ::-p-text(Edit)'],
    field: '.qm-finding-editor [aria-label=Headline]',
    file: FINDING,
    text: 'Waiting makes people leave',
    other: 'They stand in line for an hour.',
    done: '.qm-finding-editor ::-p-text(Done)',
    keep: '::-p-text(Keep as a new Finding)',
  },
  {
    name: 'the Key takeaway',
    source: 'synthesis/KeyTakeaway.tsx',
    open: view('synthesis', STUDY),
    begin: ['.qm-takeaway ::-p-text(Edit)'],
    field: '.qm-takeaway textarea',
    file: `${STUDY}/synthesis/summary.md`,
    text: 'People wait too long.',
    other: 'skill: synthesise',
    done: '.qm-takeaway ::-p-text(Done)',
  },
  {
    name: "an Insight's statement",
    source: 'insights/InsightStatement.tsx',
    open: view('insight', 'ins-0000000001'),
    begin: ['.qm-statement header ::-p-text(Edit)'],
    field: '.qm-statement [aria-label=Statement]',
    file: INSIGHT,
    text: 'Queues cost us customers',
    other: 'Every third person leaves.',
    done: '.qm-statement ::-p-text(Done)',
    keep: '::-p-text(Keep as a new Insight)',
  },
  {
    name: "an Insight's narrative",
    source: 'insights/InsightStatement.tsx',
    open: view('insight', 'ins-0000000001'),
    begin: ['.qm-statement header ::-p-text(Edit)'],
    field: '.qm-statement textarea',
    file: INSIGHT,
    text: 'Every third person leaves.',
    other: 'Queues cost us customers',
    done: '.qm-statement ::-p-text(Done)',
    keep: '::-p-text(Keep as a new Insight)',
  },
  {
    name: "a Session's summary",
    source: 'research/summary/SummaryEditor.tsx',
    open: view('sessionSummary', 'S01'),
    begin: ['.qm-action-bar ::-p-text(Edit)'],
    field: '.qm-summary-editor textarea',
    file: `${SESSION}/summary.md`,
    text: '- People wait in line.',
    other: 'skill: summarise',
    done: '.qm-summary-editor ::-p-text(Done)',
  },
  {
    name: "a Note's text",
    source: 'research/notes/NoteEditor.tsx',
    open: view('session', 'S01', 'note-0000000001'),
    field: '.qm-note-open [aria-label=Note]',
    file: `${SESSION}/notes.yaml`,
    text: 'She gave up in the queue',
    other: 'I waited in line',
    record: / {2}- id: note-0000000001\n( {4}.*\n)+/,
    keep: '::-p-text(Keep as a new Note)',
  },
  {
    name: "a Note's quote",
    source: 'research/notes/NoteEditor.tsx',
    open: view('session', 'S01', 'note-0000000001'),
    field: '.qm-note-open [aria-label=Quote]',
    file: `${SESSION}/notes.yaml`,
    text: 'I waited in line',
    other: 'She gave up in the queue',
    record: / {2}- id: note-0000000001\n( {4}.*\n)+/,
    keep: '::-p-text(Keep as a new Note)',
  },
  {
    name: 'a line of a transcript',
    source: 'research/session/transcript-editor/EditLine.tsx',
    open: view('session', 'S01'),
    begin: ['.qm-segments ::-p-text(Edit)'],
    field: '[aria-label="Text of this line"]',
    file: `${SESSION}/transcript.yaml`,
    text: 'I waited in line for it',
    other: 'Then I left',
    record: / {2}- { start: 0.*\n/,
  },
  {
    name: "a Document's stakeholder",
    source: 'research/document/SourceKind.tsx',
    open: view('source', 'src-0123456789'),
    field: '[aria-label=Stakeholder]',
    file: `${DOCUMENT}/source.yaml`,
    text: 'Bo from Sales',
    other: 'A visit',
  },
  {
    name: 'a code',
    source: 'study/codebook/CodeForm.tsx',
    open: view('codebook', 'codebook'),
    begin: ['[aria-label="Edit Standing in line"]'],
    field: '.qm-action-panel textarea',
    file: CODEBOOK,
    text: 'Somebody has to wait',
    other: 'Standing in line',
    done: '.qm-action-panel [type=submit]',
    record: / {2}- id: code-queue\n( {4}.*\n)+/,
    keep: '.qm-action-panel [type=submit]',
  },
  {
    name: 'a general tag',
    source: 'study/codebook/DimensionForm.tsx',
    open: view('codebook', 'codebook'),
    begin: ['[aria-label="Edit Mood of people"]'],
    field: '.qm-action-panel textarea',
    file: CODEBOOK,
    text: 'How they feel about it',
    other: 'Mood of people',
    done: '.qm-action-panel [type=submit]',
    record: / {2}- id: dim-mood\n( {4}.*\n)+/,
    keep: '.qm-action-panel [type=submit]',
  },
  {
    name: "a general tag's value",
    source: 'study/codebook/CodeForm.tsx',
    open: view('codebook', 'codebook'),
    begin: ['[aria-label="Edit Quite glad"]'],
    field: '.qm-action-panel textarea',
    file: CODEBOOK,
    text: 'They say so',
    other: 'Quite glad',
    done: '.qm-action-panel [type=submit]',
    record: / {6}- id: code-glad\n( {8}.*\n)+/,
    keep: '.qm-action-panel [type=submit]',
  },
  {
    name: "a brand's footer",
    source: 'reports/brand/BrandSetting.tsx',
    open: view('brand', 'acme'),
    field: '[aria-label=Footer] input',
    file: BRAND,
    text: 'Not for customers',
    other: 'For the whole team',
  },
  {
    name: 'the options of a survey question',
    source: 'study/plan/QuestionCard.tsx',
    open: view('survey', STUDY),
    field: '[aria-label="Answer options of How do you travel?"]',
    file: `${STUDY}/plan/survey.md`,
    text: 'By train',
    other: 'very bad',
    isList: true,
  },
  {
    name: 'what an output shows',
    source: 'quant/outputs/Output.tsx',
    open: view('analysis', ANALYSIS),
    field: '[aria-label="Description of Sums"]',
    file: `${ANALYSIS}/analysis.yaml`,
    text: 'How many people left',
    other: 'Counted by hand',
  },
]
