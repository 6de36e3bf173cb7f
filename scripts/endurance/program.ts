// One of the programs that work in a Workspace at once, until it is told to stop or killed.
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { builtInModules, openWorkspace } from '../../core/index'
import { UndoHistory } from '../../core/kernel/history/undo-history'
import { WorkspaceConflictError } from '../../core/kernel/model/errors'
import { serially } from '../../core/kernel/serially'
import { whileNobodyWrites } from '../../core/kernel/writing-lock'
import { runResearch } from '../../core/records/run-research'
import { findStudy } from '../../core/records/studies/list-studies'
import { whileLocked } from '../../core/system/file-lock'
import { allWritten } from '../../core/system/on-disk'
import { editAsAgent, withNote } from './agent-editor'
import { noteIn } from './journal'
import { marked, marksIn } from './marks'
import { Random } from './random'
import { sessionIds, studyIds } from './scene'

const [root, dataRoot, journal, number, seed] = process.argv.slice(2) as [
  root: string,
  dataRoot: string,
  journal: string,
  number: string,
  seed: string,
]
const random = new Random(Number(seed))
const note = noteIn(journal)
// Some are the app, which watches the folder and keeps an index; most are the tool.
const watch = random.next() < 0.3
const workspace = await openWorkspace(root, { modules: builtInModules, watch, dataRoot })
const { history } = workspace

/**
 * Agents' editors know nothing of each other, nor of the app: both look at a file and then rename
 * theirs into its place. On a disk that is just writing, a rename waits, and the other one's text
 * would go with it.
 */
const agentsTurn = join(dataRoot, 'agents-turn')
const inTurn = (path: string, work: () => Promise<void>) =>
  whileLocked(agentsTurn, async () => whileNobodyWrites(await workspace.stateDir(), path, work))

let marks = 0
function newMark() {
  const mark = `${number}.${++marks}`
  note({ writing: mark })
  return { mark, text: marked(mark, 'she would rather call somebody '.repeat(random.below(9))) }
}

const anySession = () => random.pick(sessionIds)
/** In turn, since a Study that is renamed at this moment is nowhere. */
const notesOf = (session: string) =>
  serially(workspace, () => runResearch(workspace, 'readNotes', session))
const anyText = async () => {
  const study = random.pick(await workspace.list('studies'))
  const files = await workspace.list(`${study.path}/plan`)
  return random.pick(files.filter(({ name }) => name.endsWith('.md'))).path // no agent's draft
}

/** Does something as one entry and gives its id. What the agent runs in its shell is its request's. */
async function act(work: () => Promise<unknown>): Promise<string> {
  const run = random.next() < 0.3 ? await history.latestAgentRun() : null
  const request = run
    ? { ...run, actor: 'agent' as const }
    : { actor: 'you' as const, label: 'Act' }
  return history.action(request, async () => {
    await work()
    return history.currentId()!
  })
}

async function write(work: (text: string) => Promise<string>): Promise<void> {
  const { mark, text } = newMark()
  try {
    note({ written: mark, entry: await work(text) })
  } catch (problem) {
    note({ failed: mark, problem: `${problem}` })
  }
}

const takeNote = () =>
  write((text) => {
    const anchor = { kind: 'transcript' as const, start: random.below(100), end: 200 }
    return act(() => runResearch(workspace, 'createNote', anySession(), { anchor, text }))
  })

/** Takes away what carries a mark. */
async function remove(mark: string | undefined, work: () => Promise<unknown>): Promise<void> {
  if (!mark) return
  note({ deleting: mark })
  try {
    note({ deleted: mark, entry: await act(work) })
  } catch (problem) {
    // Somebody else was faster.
    if (/No (?:Note|code)/.test(`${problem}`)) note({ refused: mark })
    else note({ failed: mark, problem: `${problem}` })
  }
}

async function deleteNote(): Promise<void> {
  const { notes } = await notesOf(anySession())
  const { id, text } = random.pick(notes)
  await remove(marksIn(text)[0], () => runResearch(workspace, 'deleteNote', id))
}

const find = () =>
  write((narrative) =>
    act(() =>
      runResearch(workspace, 'createFinding', random.pick(studyIds), {
        headline: 'Prices',
        narrative,
      }),
    ),
  )

/** A line of a transcript. */
const correct = () =>
  write((words) =>
    act(() =>
      serially(workspace, async () => {
        const session = anySession()
        const transcript = await runResearch(workspace, 'readTranscript', session)
        const index = random.below(transcript!.segments.length)
        const { start: was, text: from } = transcript!.segments[index]!
        const edit = { kind: 'segment' as const, index, was, text: `${from} ${words}`, from }
        await runResearch(workspace, 'editTranscript', session, edit)
      }),
    ),
  )

const importPlan = () =>
  write(async (text) => {
    const source = `${journal}-${marks}.md`
    await writeFile(source, `# From outside\n\n${text}\n`)
    return act(() =>
      runResearch(workspace, 'importPlanDoc', {
        study: random.pick(studyIds),
        source,
        kind: 'plan',
      }),
    )
  })

let codes = 0
const addCode = () =>
  write((definition) =>
    act(() =>
      runResearch(workspace, 'createCode', { name: `Code ${number}.${++codes}`, definition }),
    ),
  )

/** The code goes, and its tags in every file become the other's. */
async function mergeCodes(): Promise<void> {
  const { global } = await runResearch(workspace, 'readCodebook')
  if (global.length < 2) return
  const from = random.pick(global)
  const into = random.pick(global.filter(({ id }) => id !== from.id))
  await remove(marksIn(from.definition)[0], async () => {
    const { notes } = await notesOf(anySession())
    await runResearch(workspace, 'updateNote', random.pick(notes).id, { tags: [from.id] }, {})
    await runResearch(workspace, 'mergeCodes', from.id, into.id)
  })
}

/** The text editor, whose saves are one entry for a while. */
const stretches = new Map<string, string>()
const save = () =>
  write((line) =>
    serially(workspace, async () => {
      const path = await anyText()
      for (;;) {
        const text = await workspace.readFile(path)
        const stretch = stretches.get(path) ?? null
        try {
          const entry = await workspace.editFile(path, `${text}${line}\n`, stretch, text)
          stretches.set(path, entry!)
          return entry!
        } catch (problem) {
          if (!(problem instanceof WorkspaceConflictError)) throw problem
        }
      }
    }),
  )

const rename = () =>
  serially(workspace, async () => {
    const name = `${random.pick(['Price', 'Trust', 'Search'])} ${random.below(1000)}`
    const id = random.pick(studyIds)
    if (random.next() < 0.5) {
      const { name: old } = await findStudy(workspace, id)
      return runResearch(workspace, 'renameStudy', id, name, old)
    }
    const path = await anyText()
    const target = path.replace(/[^/]+$/, `${name}.md`)
    if (!(await workspace.exists(target))) await workspace.rename(path, target)
  })

/** An agent's request: each hook is a process of its own, and its edits know nothing of the app. */
async function request(): Promise<void> {
  const session = `agent-${number}`
  const hooks = () => new UndoHistory(root, workspace.stateDir)
  await hooks().agentRun(session, 'Tidy up the Notes')
  for (let edits = 1 + random.below(4); edits > 0; edits--) await agentEdit(session, hooks)
  if (random.next() < 0.8) await hooks().endAgentRun(session)
}

async function agentEdit(session: string, hooks: () => UndoHistory): Promise<void> {
  const isNote = random.next() < 0.5
  const path = isNote ? (await notesOf(anySession())).file : await serially(workspace, anyText)
  const run = await hooks().agentRun(session)
  const inRequest = <T>(work: (history: UndoHistory) => Promise<T>) => {
    const history = hooks()
    return history.action({ ...run, actor: 'agent' }, () => work(history))
  }
  await inRequest((history) => history.before(path))
  // The researcher is asked whether it may, and sometimes says no.
  await wait(random.below(20))
  if (random.next() < 0.15) return
  const { mark, text } = newMark()
  try {
    await inTurn(path, async () =>
      editAsAgent(join(root, path), (old) =>
        isNote
          ? withNote(old, `note-${mark.replace('.', 'x').padStart(10, '0')}`, text)
          : `${old}${text}\n`,
      ),
    )
  } catch (problem) {
    // Renamed meanwhile: the agent is told that there is no such file.
    if ((problem as NodeJS.ErrnoException).code !== 'ENOENT') throw problem
    return note({ refused: mark })
  }
  const entry = await inRequest(async (history) => {
    await history.after(path)
    return history.currentId()!
  })
  note({ written: mark, entry })
}

async function undo(): Promise<void> {
  const latest = (await history.list()).slice(0, 12)
  const open = latest.filter(
    ({ undoneBy, files, moves }) => !undoneBy && files.length + moves.length,
  )
  if (open.length === 0) return
  const { id } = random.pick(open)
  note({ undoing: id })
  try {
    const outcome = await workspace.undo(id)
    note(outcome.undone ? { undone: id, by: outcome.entry.undoneBy! } : { refused: id })
  } catch (problem) {
    if (problem instanceof WorkspaceConflictError)
      note({ refused: id }) // somebody was faster
    else note({ failed: id, problem: `${problem}` })
  }
}

const CHANGES = [
  ...Array(8).fill(takeNote),
  ...Array(5).fill(save),
  ...Array(3).fill(request),
  ...Array(4).fill(undo),
  find,
  correct,
  importPlan,
  addCode,
  mergeCodes,
  deleteNote,
  rename,
] as (() => Promise<unknown>)[]

let isOver = false
process.on('message', async (asked) => {
  if (asked === 'end') isOver = true
  else process.send?.(await allWritten().then(() => 'written'))
})
process.on('disconnect', () => process.exit())
process.send?.('ready')
while (!isOver) {
  await random.pick(CHANGES)()
  process.send?.('changed')
}
await workspace.close()
process.exit()
