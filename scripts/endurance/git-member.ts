/*
 * Changes git clones directly on disk, as members of a team would, and records which texts must be
 * there after Sync. `GitLedger` hands out texts with a new mark each and keeps who deleted which.
 * The methods of `GitMember` that write text take it from there, and those whose deletions count
 * tell it so, which lets the marks found in files be compared with it. `decide` answers open
 * clashes by chance and brings the ledger in line with the answers before it finishes the merge.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { turnOnLfs } from '../../core/sharing/git/lfs'
import { lfsOn } from '../../core/sharing/git/lfs-lines'
import { finishGitMerge } from '../../core/sharing/git/pull/finish-merge'
import { gitMergeView, unmerged } from '../../core/sharing/git/pull/open-merge'
import { undoPull } from '../../core/sharing/git/pull/undo-pull'
import type { Repository } from '../../core/sharing/git/repository'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import type { MergeFilePicks, SyncResult } from '../../core/sharing/model/git-sync'
import { runProgram } from '../../core/system/run-program'
import { repository } from '../../test/git'
import { editAsAgent, withNote } from './agent-editor'
import { marked, marksIn } from './marks'
import type { Random } from './random'
import { stoppedGit } from './stopped-git'

/** What a team wrote, and what became of it. */
export class GitLedger {
  private last = 0
  readonly written = new Set<string>()
  /** Who deleted a text; whoever keeps it all the same takes back one deletion and not the other. */
  private readonly deleted = new Map<string, Set<string>>()
  /** Those of recordings: whoever has one keeps it, whatever happens to its Session. */
  readonly recordings = new Set<string>()
  /** Questions that nobody had to be asked. */
  readonly needless: string[] = []
  questions = 0

  /**
   * Names are kept in a set, so a second deletion by the same member changes nothing.
   */
  delete(mark: string, by: string): void {
    this.deleted.set(mark, (this.deleted.get(mark) ?? new Set()).add(by))
  }

  /**
   * Takes back the deletions of those whom the answer overrules. If Ana and Ben both deleted a
   * text and only Ben is overruled, Ana's deletion stands and the text is still gone.
   */
  keep(mark: string, isOverruled: (by: string) => boolean): void {
    const by = [...(this.deleted.get(mark) ?? [])]
    this.deleted.set(mark, new Set(by.filter((name) => !isOverruled(name))))
  }

  isGone(mark: string): boolean {
    return (this.deleted.get(mark)?.size ?? 0) > 0
  }

  /** A new text, with its mark. */
  text(): string {
    // Counts up before use, so the marks are 1.1, 1.2 and so on, and none comes twice from one
    // ledger.
    const mark = `1.${++this.last}`
    this.written.add(mark)
    return marked(mark, `she would rather call ${this.last}`)
  }
}

/** Git takes its time, and texts cost none. */
const AT_ONCE = 20
const STUDY = /^id: (study-\w+)$/m

interface Clone {
  name: string
  root: string
  program: string
  ledger: GitLedger
  random: Random
  /** Where `git-sync.js` is. */
  built: string
}

/** Somebody's clone, changed past the app: what counts here is what Sync makes of it. */
export class GitMember {
  readonly name: string
  readonly root: string
  private readonly repo: Repository
  private readonly ledger: GitLedger
  private readonly random: Random

  constructor(private readonly clone: Clone) {
    const { name, root, program, ledger, random } = clone
    this.name = name
    this.root = root
    this.ledger = ledger
    this.random = random
    this.repo = repository(root, program)
  }

  private get author() {
    return { name: this.name, email: `${this.name}@example.com` }
  }

  sync(): Promise<SyncResult> {
    return syncWorkspace({ repo: this.repo, author: this.author, privateValues: ['Berta Olsen'] })
  }

  /** A Sync that breaks off at its nth call of git; false when it has fewer, and works. */
  async syncUntil(at: number, end: string): Promise<boolean> {
    // Number of texts and call are both in the name, so that tries at different calls don't share
    // a folder.
    const folder = `${this.root}-git-${this.ledger.written.size}-${at}`
    const { program, calls } = await stoppedGit(folder, at, end)
    await runProgram(process.execPath, [
      `${this.clone.built}/git-sync.js`,
      this.root,
      program,
      this.name,
    ])
    // One line for each call; without `trimEnd` the last line break would count as one more. With
    // `at` 5 and three calls the break was never reached, and the answer is false.
    const count = readFileSync(calls, 'utf8').trimEnd().split('\n').length
    await rm(folder, { recursive: true, force: true })
    return count >= at
  }

  /** How many commits say that somebody wrote in a file. */
  async commitsTo(path: string): Promise<number> {
    // Git ends each hash with a line break, so three commits split into four parts, and none into
    // one: hence the minus 1.
    const asked = ['log', '--no-merges', `--author=${this.name}`, '--format=%h', '--', path]
    return (await this.repo.git(asked)).out.split('\n').length - 1
  }

  read = (path: string): string => readFileSync(join(this.root, path), 'utf8')

  async write(path: string, text: string): Promise<void> {
    await mkdir(dirname(join(this.root, path)), { recursive: true })
    await writeFile(join(this.root, path), text)
  }

  /** Where a Study is, whatever it is called now. */
  study(id = 'study-a000000000'): string | null {
    // Looks for the id inside `study.yaml` and not at the folder's name, which `renameStudy`
    // changes. Folders without that file are passed over, and null means that no folder has the
    // id.
    const folders = readdirSync(join(this.root, 'studies'))
    const found = folders.find((folder) => {
      const file = join(this.root, 'studies', folder, 'study.yaml')
      return existsSync(file) && STUDY.exec(readFileSync(file, 'utf8'))?.[1] === id
    })
    return found ? `studies/${found}` : null
  }

  sessions(): string[] {
    // Without the Study this becomes `null/sessions`, which isn't there, and the list is empty.
    const area = `${this.study()}/sessions`
    const folders = existsSync(join(this.root, area)) ? readdirSync(join(this.root, area)) : []
    return folders
      .map((folder) => `${area}/${folder}`)
      .filter((folder) => existsSync(join(this.root, folder, 'session.yaml')))
  }

  async takeNotes(session: string, count: number): Promise<void> {
    const path = `${session}/notes.yaml`
    // A new file needs the `notes:` line from the start, as `withNote` throws when it finds none.
    let text = existsSync(join(this.root, path)) ? this.read(path) : 'notes:\n'
    for (let n = 0; n < count * AT_ONCE; n++) {
      const note = this.ledger.text()
      // The id comes from the mark, so it is as unique: 1.37 gives `note-0000001x37`.
      text = withNote(text, `note-${marksIn(note)[0]!.replace('.', 'x').padStart(10, '0')}`, note)
    }
    await this.write(path, text)
  }

  /** Lines below a heading of one's own. */
  async writePlan(count: number): Promise<void> {
    const path = `${this.study()}/plan/plan.md`
    const lines = Array.from({ length: count * AT_ONCE }, () => this.ledger.text())
    const heading = `## ${this.name}\n`
    // The plan must have the member's heading already: without it nothing is replaced, though the
    // ledger counts the texts as written. New lines go directly below it, above earlier ones.
    await this.write(path, this.read(path).replace(heading, `${heading}\n${lines.join('\n\n')}\n`))
  }

  /** Corrects every second line of a transcript: each member has their own. */
  async correct(session: string, ofTwo: 0 | 1): Promise<void> {
    const path = `${session}/transcript.yaml`
    // The number of texts so far is added as seconds, so a later correction has a later time: 75
    // texts give 10:01:15, local time, before it is turned into UTC.
    const edited = `edited: ${new Date(2026, 4, 1, 10, 0, this.ledger.written.size).toISOString()}`
    const text = this.read(path).replace(/^edited: .*$/m, edited)
    const correct = (line: string, n: string) =>
      Number(n) % 2 === ofTwo ? `${line} ${this.ledger.text()}` : line
    // The pattern wants the line to end with its number, so a line once corrected no longer
    // matches and isn't corrected twice. Of the twelve lines of a new transcript, `ofTwo` 0
    // changes 0, 2, 4, 6, 8 and 10.
    await this.write(path, text.replace(/^ {4}text: Line (\d+)$/gm, correct))
  }

  async renameStudy(name: string): Promise<void> {
    const [old, now] = [this.study()!, `studies/${name.toLowerCase().replaceAll(' ', '-')}`]
    // The folder moves before `study.yaml` is written: written first, the file would make the new
    // folder, and a folder can't be renamed onto one that isn't empty.
    if (now !== old) await rename(join(this.root, old), join(this.root, now))
    await this.write(`${now}/study.yaml`, `id: study-a000000000\nname: ${name}\n`)
  }

  /** A new Study, in a folder that another one may have had. */
  async beginStudy(folder: string, id: string): Promise<void> {
    await this.write(`${folder}/study.yaml`, `id: ${id}\nname: Another\n`)
    await this.write(`${folder}/plan/plan.md`, `# Another\n\n${this.ledger.text()}\n`)
  }

  async move(from: string, to: string): Promise<void> {
    await mkdir(dirname(join(this.root, to)), { recursive: true })
    await rename(join(this.root, from), join(this.root, to))
  }

  jot = (path: string) => this.write(path, `${this.ledger.text()}\n`)

  /** Another paragraph of a text. */
  async goOn(path: string, where: 'above' | 'below' = 'below'): Promise<void> {
    const [text, more] = [this.read(path), `${this.ledger.text()}\n`]
    await this.write(path, where === 'above' ? `${more}\n${text}` : `${text}\n${more}`)
  }

  /** Takes a folder away in which nothing counts as deleted. */
  remove = (folder: string) => rm(join(this.root, folder), { recursive: true })

  /** An agent's correction, as long as what it corrects. */
  correctPlan(): void {
    const plan = join(this.root, `${this.study()}/plan/plan.md`)
    const before = marksIn(readFileSync(plan, 'utf8')).at(-1)!
    let text = this.ledger.text()
    while (marksIn(text)[0]!.length < before.length) text = this.ledger.text()
    let isDone = false
    // `editAsAgent` calls this again when the file changed in between, so `isDone` is set anew
    // each time and tells of the last try, the one that is saved.
    editAsAgent(plan, (old) => {
      const now = old.replace(new RegExp(`<${before}>.*</${before}>`), text)
      isDone = now !== old
      return now
    })
    // If the old paragraph had vanished by then, the new text was never written, and its mark is
    // the one that counts as deleted.
    this.ledger.delete(isDone ? before : marksIn(text)[0]!, this.name)
  }

  /** The first or the last paragraph of a Session's summary, after other Notes. */
  async summarise(session: string, at: 'First' | 'Last'): Promise<void> {
    const path = `${session}/summary.md`
    const text = this.read(path).replace(`${at}\n`, `${at}\n${this.ledger.text()}\n`)
    await this.write(path, text.replace(/notesHash: .*/, `notesHash: of-${this.name}`))
  }

  async record(session: string): Promise<void> {
    // The recording is a marked text under a video's name, so `marksBelow` finds it like any
    // other.
    const sound = this.ledger.text()
    this.ledger.recordings.add(marksIn(sound)[0]!)
    await this.write(`${session}/recording.mp4`, sound)
  }

  sendsRecordings = () => lfsOn(this.root)
  sendRecordings = () => turnOnLfs(this.repo)
  /**
   * Inside the arrow the bare name is the imported function, not this field, so it doesn't call
   * itself.
   */
  undoPull = () => undoPull(this.repo)

  /** A Session with its recording, which stays on this machine. */
  async importSession(name: string, id: string, into = this.study()!): Promise<string> {
    const folder = `${into}/sessions/${name}`
    // Not a real time: the count and the member's name make two imports of the same Session
    // differ.
    const imported = `2026-05-01T10:${this.ledger.written.size}-${this.name}`
    await this.write(`${folder}/session.yaml`, `id: ${id}\nname: ${name}\nimported: ${imported}\n`)
    const lines = Array.from({ length: 12 }, (_, n) => `  - start: ${n}\n    text: Line ${n}\n`)
    const transcript = `session: ${id}\nedited: 2026-05-01T09:00:00.000Z\nsegments:\n${lines.join('')}`
    await this.write(`${folder}/transcript.yaml`, transcript)
    await this.record(folder)
    return folder
  }

  async deleteSession(folder: string): Promise<void> {
    // The marks have to be read before the folder goes, as nothing could tell afterwards which
    // texts were in it.
    for (const mark of this.marksBelow(folder)) this.ledger.delete(mark, this.name)
    await rm(join(this.root, folder), { recursive: true })
  }

  marksBelow(folder: string): string[] {
    // Takes a file as well as a folder, and gives nothing for a path that isn't there. A mark in
    // two files comes twice.
    const place = join(this.root, folder)
    if (!existsSync(place)) return []
    if (statSync(place).isFile()) return marksIn(readFileSync(place, 'utf8'))
    const options = { recursive: true, withFileTypes: true } as const
    return readdirSync(place, options)
      .filter((entry) => entry.isFile() && !entry.parentPath.includes('/.git'))
      .flatMap((entry) => marksIn(readFileSync(join(entry.parentPath, entry.name), 'utf8')))
  }

  /**
   * Decides what waits; `expected` are the clashes that are real, by file or label. `meanwhile`
   * happens while the dialog is open.
   */
  async decide(expected: RegExp, meanwhile = async () => {}): Promise<void> {
    const picks: MergeFilePicks = {}
    const files = (await gitMergeView(this.repo))?.files ?? []
    const waiting = [...(await unmerged(this.repo)).keys()]
    // Comes after the clashes were read and before they are answered, so the picks rest on what
    // the dialog showed at first.
    await meanwhile()
    for (const file of files) {
      const side = this.random.pick(['ours', 'theirs'] as const)
      if (file.kind === 'items') {
        picks[file.path] = Object.fromEntries(file.conflicts.map(({ key }) => [key, side]))
        for (const { label, ours, theirs } of file.conflicts)
          this.asked(`${file.path}: ${label}: ${ours} | ${theirs}`, expected)
      } else {
        picks[file.path] = side
        this.asked(`${file.path}: ${file.kind}`, expected)
        // Ours against a deletion there keeps the file, as does theirs against a deletion here;
        // the other two picks delete it.
        const isKept = (side === 'ours') === (file.kind === 'deleted-there')
        // When the file is kept, the side that had deleted it is overruled: this member for
        // `deleted-here`, everybody else for `deleted-there`.
        const isOverruled = (by: string) => (by === this.name) === (file.kind === 'deleted-here')
        // The slash at the end of both lets a file match itself and a folder what is in it, but
        // not `plan` match `plan-2`.
        const own = waiting.filter((path) => `${path}/`.startsWith(`${file.path}/`))
        for (const mark of own.flatMap((path) => this.marksBelow(path)))
          if (isKept) this.ledger.keep(mark, isOverruled)
          else this.ledger.delete(mark, this.name)
      }
    }
    await finishGitMerge(this.repo, picks, this.author)
  }

  private asked(what: string, expected: RegExp): void {
    this.ledger.questions++
    // `expected` must not have the `g` flag, with which `test` would go on from its last match and
    // miss some.
    if (!expected.test(what)) this.ledger.needless.push(what)
  }

  async tree(): Promise<string> {
    // The hash of the content alone: clones with the same files give the same one, even if their
    // commits differ.
    return (await this.repo.git(['rev-parse', 'HEAD^{tree}'])).out.trim()
  }
}
