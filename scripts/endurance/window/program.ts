/*
 * Plays a second writer on a file: each call to `work` picks one edit at random and applies it to
 * the file's text. The edits are functions from the whole text to the new one, most of them going
 * through `inLine`, and new words come from `say`, which logs them in `said`. Comparing the marks
 * before and after an edit fills `gone`.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import { editAsAgent } from '../agent-editor'
import type { Random } from '../random'
import { type Kind, marksIn, speaker } from './texts'

/** An agent or another program that writes in the same file. */
export class Program {
  readonly said: string[] = []
  /** What it took out of what it read. */
  readonly gone = new Set<string>()
  readonly did: string[] = []
  private readonly say: () => string
  private count = 0

  constructor(
    private readonly file: string,
    private readonly kind: Kind,
    private readonly random: Random,
  ) {
    const next = speaker('p', random)
    this.say = () => {
      const said = next()
      this.said.push(said)
      return said
    }
  }

  async work(): Promise<void> {
    const works = [
      this.goOn,
      this.addLine,
      this.addLine,
      this.fill,
      this.reword,
      this.remove,
      this.tidy,
    ]
    const work = this.random.pick(works)
    const isSlow = this.random.below(8) === 0
    this.did.push(`${isSlow ? 'slow ' : ''}${work.name}`)
    const change = (text: string) => {
      // Picked out of the list, the methods have lost their `this`; the arrow fields would do
      // without it.
      const next = work.call(this, text)
      const left = new Set(marksIn(next))
      for (const mark of marksIn(text)) if (!left.has(mark)) this.gone.add(mark)
      return next
    }
    if (!isSlow) return editAsAgent(this.file, change)
    // The slow way writes back a text up to a second old: what others write during the wait is
    // overwritten, and isn't added to `gone`.
    const next = change(readFileSync(this.file, 'utf8'))
    await wait(this.random.below(1000))
    writeFileSync(this.file, next)
  }

  /** Changes some line in which people write. */
  private inLine(text: string, change: (line: string, end: number) => string[]): string {
    const lines = text.split('\n')
    const places = [...lines.keys()].filter((at) => this.kind.words.test(lines[at]!))
    if (places.length === 0) return text
    const at = this.random.pick(places)
    // The match has to begin the line, since its length serves as the index where the words end.
    const end = this.kind.words.exec(lines[at]!)![0].length
    return lines.toSpliced(at, 1, ...change(lines[at]!, end)).join('\n')
  }

  private goOn = (text: string) =>
    this.inLine(text, (line, end) => [`${line.slice(0, end)} ${this.say()}${line.slice(end)}`])

  private addLine(text: string): string {
    return this.inLine(text, (line) => {
      const added = this.kind.line(this.say(), `p${++this.count}`)
      return this.random.below(2) ? [added, line] : [line, added]
    })
  }

  /** Writes where nothing stands yet. */
  private fill(text: string): string {
    const added = this.kind.line(this.say(), `p${++this.count}`)
    return text.endsWith('\n\n')
      ? `${text.slice(0, -1)}${added}\n`
      : `${text.trimEnd()}\n${added}\n`
  }

  private reword = (text: string) =>
    this.inLine(text, (line) => {
      // What the researcher has just saved is theirs for a while, as a program may have read before.
      const [old] = /\b([pq]\d+)a \w+ \w+ \1z/.exec(line) ?? []
      // `old` is the whole match, such as from `p7a` to `p7z`; a line without one stays as it is.
      return [old ? line.replace(old, this.say()) : line]
    })

  private remove = (text: string) => this.inLine(text, () => [])

  /**
   * Blanks go first, so that lines of nothing else count as empty: `a \n \n\nb` becomes `a\n\nb`.
   */
  private tidy = (text: string) => text.replace(/[ \t]+$/gm, '').replace(/\n{3,}/g, '\n\n')
}
