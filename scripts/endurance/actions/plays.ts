/*
 * Turns two tables of prepared plays, one of research commands with their arguments and one of
 * changes to files, into one flat list of actions that others can run. A research play goes
 * through the Workspace's `run`, a file play calls the Workspace itself, and both end up with the
 * same shape. Commands marked with a word instead of arguments stay in the table but give no
 * action. Nothing here opens a Workspace or keeps one: whoever runs an action hands it over,
 * together with the folder of files to import.
 */
import type { Workspace } from '../../../core/kernel/model/workspace'
import type { ResearchModuleCommands } from '../../../core/records/model/commands'
import { BY_STATUS } from '../../../core/records/model/insight-board'
import { OTHER_STUDY, STUDY } from './files'

/** It only tells what is there. */
const READS = 'reads'
/** It changes nothing in the Workspace but what another program, a drive or a model brings. */
const ELSEWHERE = 'elsewhere'

/**
 * The keys of the table and the arguments in it are both checked against this type. So a command
 * that gets other parameters stops its entry from compiling once the arguments there no longer
 * fit.
 */
type Commands = ResearchModuleCommands
/** Arguments for each way to play it; a function is given a folder with files to import. */
type Plays<Name extends keyof Commands> =
  | typeof READS
  | typeof ELSEWHERE
  | (Parameters<Commands[Name]> | ((folder: string) => Parameters<Commands[Name]>))[]

/**
 * Relative to the root of the Workspace, like `STUDY`. Three of the file plays rename, move or
 * remove this folder, and `giveNewId` gets the same path with " copy" behind it, so a change here
 * reaches all of them.
 */
const FOUNDER = `${STUDY}/sessions/founder`
const NOTE = 'note-c7p3m1z8vh'
const FINDING = 'f-a000000001'
const OTHER_FINDING = 'f-5x7c2m8ktn'
const DIARY = 'src-9g5x1n3ltz'
export const INSIGHT = 'ins-a000000001'
const OTHER_INSIGHT = 'ins-a000000002'
const QUESTION = 'rq-0123456789'

/** Every command of the module: one that is missing here doesn't compile. */
export const RESEARCH_PLAYS: { [Name in keyof Commands]: Plays<Name> } = {
  listStudies: READS,
  createStudy: [['Third']],
  renameStudy: [[STUDY, 'Another name', 'Single sign-on setup']],
  archiveStudy: [[STUDY]],

  readCodebook: READS,
  createCode: [[{ name: 'New', parent: 'code-price' }], [{ name: 'New', study: STUDY }]],
  updateCode: [['code-price', { name: 'Prices' }, { name: 'Price' }]],
  mergeCodes: [['code-trust', 'code-price']],
  deleteCode: [['code-price'], ['code-own']],
  createDimension: [[{ name: 'New', values: ['One', 'Two'], appliesTo: ['notes'] }]],
  updateDimension: [['dim-phase', { select: 'one' }, { select: 'many' }]],
  moveDimension: [['dim-phase', 0]],
  mergeDimensions: [['dim-phase', 'dim-mood']],
  deleteDimension: [['dim-mood']],
  addStarterDimensions: [[]],
  createDimensionValue: [['dim-mood', { name: 'New' }]],
  updateDimensionValue: [['code-good', { name: 'Fine' }, { name: 'Good' }]],
  moveDimensionValue: [['code-bad', 0]],
  mergeDimensionValues: [['code-bad', 'code-good']],
  deleteDimensionValue: [['code-good']],

  giveNewId: [[`${FOUNDER} copy`]],
  renumberSessions: [[[]]],
  readNotes: READS,
  readStudyNotes: READS,
  readSourceNotes: READS,
  createNote: [
    ['S02', { anchor: { kind: 'transcript', start: 5, end: 9 }, text: 'New', tags: ['code-own'] }],
    [DIARY, { anchor: { kind: 'source', source: DIARY, start: 46, end: 54 }, quote: 'The page' }],
  ],
  updateNote: [[NOTE, { text: 'New', tags: ['code-trust'] }, { tags: ['code-price'] }]],
  deleteNote: [[NOTE]],
  queryNotes: READS,

  readSummary: READS,
  writeSummary: [['S02', `- New [[${NOTE}]]`, `- Left at the certificate [[${NOTE}]]`]],
  markSummaryCurrent: [['S02']],

  readSynthesis: READS,
  readFinding: READS,
  writeKeyTakeaway: [[STUDY, 'New', 'The certificate stops them.']],
  createFinding: [
    [
      STUDY,
      {
        headline: 'New',
        evidence: [{ ref: { type: 'transcript-note', v: 1, id: NOTE }, role: 'supports' }],
      },
    ],
  ],
  updateFinding: [[FINDING, { headline: 'New' }, { headline: 'Half of them get through' }]],
  moveFinding: [[FINDING, 1]],
  deleteFinding: [[OTHER_FINDING]],
  reciteMovedNotes: [[]],
  takeCodesAlong: [[]],
  synthesisMatrix: READS,
  uncitedEvidence: READS,
  exportSynthesis: READS,

  listInsights: READS,
  citedFindings: READS,
  readInsight: READS,
  createInsight: [[{ statement: 'New' }]],
  updateInsight: [[INSIGHT, { status: 'validated' }, { status: 'draft' }]],
  deleteInsight: [[INSIGHT]],
  linkFinding: [[INSIGHT, FINDING]],
  promoteFinding: [[FINDING]],
  mergeInsights: [[INSIGHT, OTHER_INSIGHT]],
  insightBoard: READS,
  boardContents: READS,
  listBoardViews: READS,
  saveBoardView: [
    [
      'New',
      {
        layout: 'board',
        groupBy: BY_STATUS,
        filters: { tags: ['code-good'], studies: ['sso-setup'], statuses: [], attributes: {} },
        sort: 'latest',
      },
    ],
  ],
  deleteBoardView: [['readout']],

  workspaceHome: READS,
  sessionList: READS,
  sourceList: READS,
  reportList: READS,
  planView: READS,
  studyOverview: READS,
  skillFacts: READS,
  journey: READS,

  listSessions: READS,
  readSession: READS,
  renameSession: [['S02', 'New', 'Interview S02']],
  setSessionAttributes: [['S02', { segment: 'New' }, { segment: 'SMB' }]],
  setSessionStakeholder: [['S02', true]],
  setSessionDate: [['S02', '2026-05-01']],
  probeRecording: READS,
  importSession: [
    (folder) => [{ study: STUDY, source: `${folder}/Call.wav`, mode: 'copy', transcribe: false }],
    (folder) => [{ study: STUDY, source: `${folder}/Call.vtt` }],
  ],
  looseFiles: READS,
  makeSession: [[`${STUDY}/sessions/Call.wav`]],
  downloadRecording: ELSEWHERE,
  freeUpRecording: ELSEWHERE,
  recordingPlaying: ELSEWHERE,
  studyRecordings: READS,
  downloadAllRecordings: ELSEWHERE,
  freeUpAllRecordings: ELSEWHERE,
  linkedRecordings: READS,
  leftRecordings: READS,
  deleteLeftRecordings: ELSEWHERE,
  copyRecordingIn: ELSEWHERE,
  copyLinkedRecordingsIn: ELSEWHERE,
  transcribeSession: ELSEWHERE,
  addSpeakers: ELSEWHERE,
  transcriptionEngine: READS,
  readTranscript: READS,
  editTranscript: [
    ['S02', { kind: 'renameSpeaker', from: 'Founder', to: 'Kim' }],
    ['S02', { kind: 'delete', index: 1, was: 5 }],
  ],
  mergeSpeakers: [['S02', 'Speaker 3', 'Founder']],
  splitFromHere: [['S02', { index: 1, was: 5 }]],

  probeSource: READS,
  importSource: [(folder) => [{ study: STUDY, source: `${folder}/Diary.md` }]],
  listSources: READS,
  readSource: READS,
  renameSource: [[DIARY, 'New', 'Diary, second week']],
  setSourceKind: [[DIARY, 'field-notes']],
  setSourceDate: [[DIARY, null]],
  detectDrop: READS,
  cancelDetectDrop: READS,
  checkSourceTranscript: READS,
  convertSourceToSession: [['src-a000000001']],
  giveQuestionIds: [[STUDY]],
  startPlan: [[OTHER_STUDY]],
  importPlanDoc: [
    (folder) => [{ study: STUDY, source: `${folder}/Diary.md`, kind: 'plan' }],
    (folder) => [{ study: STUDY, source: `${folder}/Diary.md`, kind: 'guide' }],
  ],
  guideView: READS,
  startGuide: [[OTHER_STUDY]],
  setGuideQuestion: [[{ study: STUDY, line: 6, title: 'Help', question: QUESTION }]],
  surveyView: READS,
  startSurvey: [[OTHER_STUDY]],
  editSurveyQuestion: [
    [{ study: STUDY, line: 2, text: 'How far did you get?', type: 'multiple' }, { type: 'single' }],
  ],
  surveyWritten: READS,
  importSurveyDoc: [
    (folder) => [{ study: STUDY, source: `${folder}/Diary.md`, existing: 'replace' }],
  ],

  listDatasets: READS,
  readDataset: READS,
  datasetPage: READS,
  readDatasetFile: READS,
  importDataset: [
    (folder) => [{ study: STUDY, source: `${folder}/Answers.csv`, columns: [{ keep: 'data' }] }],
  ],
  restorePersonalData: ELSEWHERE,

  studyAnalyses: READS,
  analysisPage: READS,
  newAnalysis: [[STUDY, 'New', 'admin-survey']],
  runAnalysis: ELSEWHERE,
  describeOutput: [[`${STUDY}/analyses/last-step`, 'qr-2b7f5j8sdk', 'New', '']],
  exportOutput: READS,
  rSessionRun: ELSEWHERE,
  rSessionState: READS,
  rSessionStop: ELSEWHERE,
  saveConsole: ELSEWHERE,
  rSetup: READS,
  installRPackages: ELSEWHERE,

  createReport: [[STUDY]],
  listReports: READS,
  readReport: READS,
  setReportOptions: [[`${STUDY}/reports/readout`, { form: 'deck' }]],
  listBrands: READS,
  readBrand: READS,
  updateBrand: [['default', { name: 'New' }, { name: 'Default' }]],
  setBrandLogo: [(folder) => ['default', `${folder}/Logo.svg`]],
  createBrand: [['New']],
  brandFonts: READS,
  brandSample: READS,
}

/** What people do with the files themselves. */
export const FILE_PLAYS: Record<string, (workspace: Workspace) => Promise<unknown>> = {
  'write a text': (workspace) => workspace.writeFile(`${STUDY}/plan/ideas.md`, 'New\n'),
  'change a text': (workspace) => workspace.editFile(`${STUDY}/plan/survey.md`, '# New\n', null),
  'rename a Session’s folder': (workspace) => workspace.rename(FOUNDER, `${STUDY}/sessions/new`),
  'move a Session to another Study': (workspace) =>
    workspace.rename(FOUNDER, `${OTHER_STUDY}/sessions/founder`),
  'delete a Session': (workspace) => workspace.remove(FOUNDER, { keep: true }),
  'delete a Study': (workspace) => workspace.remove(STUDY, { keep: true }),
  'delete a Document': (workspace) =>
    workspace.remove(`${OTHER_STUDY}/sources/diary-second-week`, { keep: true }),
}

/**
 * One change that can be played on whichever Workspace it is given. That lets `Stage` run the same
 * action in its own open Workspace or, for an agent, in a second one opened on the same folder.
 */
export interface Action {
  /**
   * More than a label: `only` and `deletes` go by how it begins, and the rows of undos look for
   * names that end in "a text" and for exactly "renameStudy". A second play for `renameStudy`
   * would make it "renameStudy 1", which that comparison no longer finds.
   */
  name: string
  /** It takes something out: what cited that may be told that it is gone. */
  deletes: boolean
  /**
   * `imports` is the folder from which plays take files such as `Call.wav`; those that import
   * nothing ignore it. A failure is passed on as a rejection, and the caller decides whether it
   * counts as a fault.
   */
  act(workspace: Workspace, imports: string): Promise<unknown>
}

/**
 * Research actions come first, in the order of their table, then those on files. `only` holds
 * beginnings of names: "createDimension" also picks "createDimensionValue", and "deleteCode" picks
 * both "deleteCode 1" and "deleteCode 2". Without `only` all are given, but an empty list gives
 * none.
 */
export function actions(only?: readonly string[]): Action[] {
  // Each list of arguments becomes an action, numbered from 1 only where there are several:
  // `importSession` gives "importSession 1" and "importSession 2", `createStudy` keeps its bare
  // name. Mind the brackets: `[[]]` is one play without arguments, `[[[]]]` is one play with an
  // empty list as its argument, and `[]` would give no action at all.
  const research = Object.entries(RESEARCH_PLAYS).flatMap(([name, plays]) =>
    typeof plays === 'string'
      ? []
      : plays.map((args, at) => ({
          name: plays.length > 1 ? `${name} ${at + 1}` : name,
          // The command runs under its key in the table, without the number. A function is called
          // only now, as the folder isn't known before: with `/a/imports`, `importSource` gets
          // `/a/imports/Diary.md`. Arguments written out as a list are the same objects at each
          // run, so a command that altered them would change later plays too.
          act: (workspace: Workspace, imports: string) =>
            workspace.run('research', name, ...(typeof args === 'function' ? args(imports) : args)),
        })),
  )
  // The key is the name as it stands, never numbered. These functions take only the Workspace, so
  // the folder passed as second argument is dropped.
  const files = Object.entries(FILE_PLAYS).map(([name, act]) => ({ name, act }))
  // `deletes` follows from the name alone: "deleteCode 2" and "delete a Study" have it,
  // `mergeCodes` doesn't. In `validate`, an action without it is held to more: errors about
  // something gone count, and so do citations that lost what they cite. A command that takes
  // something out under another verb gets that stricter check.
  return [...research, ...files]
    .filter(({ name }) => !only || only.some((each) => name.startsWith(each)))
    .map((action) => ({ ...action, deletes: action.name.startsWith('delete') }))
}
