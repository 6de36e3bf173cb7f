import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { versionIn } from '../../../core/kernel/history/versions'
import { pressKeys, type RunningApp } from '../../../e2e/harness'
import type { Random } from '../random'
import { type Kind, marksIn, speaker } from './texts'

export const VIEW = '.qm-editor:not([hidden])'
const CONTENT = `${VIEW} .cm-content`

/** A researcher at the keyboard, in the editor of one file. */
export class Typist {
  readonly said: string[] = []
  /** What they took back. */
  readonly gone = new Set<string>()
  /** What they took back in the History: it stays so. */
  readonly back = new Set<string>()
  readonly did: string[] = []
  private readonly say: () => string
  private count = 0

  constructor(
    private readonly app: RunningApp,
    private readonly path: string,
    private readonly kind: Kind,
    private readonly random: Random,
  ) {
    const next = speaker('r', random)
    this.say = () => {
      const said = next()
      this.said.push(said)
      return said
    }
  }

  /** In one look: between two, a line that was found may have got the words of another. */
  shown = (): Promise<string> =>
    this.app.page.evaluate(
      (lines) =>
        [...document.querySelectorAll(lines)].map(({ textContent }) => textContent).join('\n'),
      `${CONTENT} .cm-line`,
    )

  async work(): Promise<void> {
    const { random } = this
    const often = [this.goOn, this.goOn, this.addLine, this.addLine]
    const works = [this.addAbove, this.joinAndUndo, this.undo, this.correct, this.think]
    const atEnds = [this.goOnAtEnd, this.correctAtEnds, this.rewordToEnd]
    const ofLines = [this.joinBelowAndUndo, this.rewordLine, this.moveLine]
    const work = random.pick([...often, ...works, ...atEnds, ...ofLines, this.undoInHistory])
    this.did.push(work.name)
    await work.call(this)
  }

  private get isProse(): boolean {
    return this.kind.path.endsWith('.md')
  }

  private pause = () => wait(this.random.pick([0, 0, 50, 300, 1100]))
  private type = (text: string) => this.app.page.keyboard.type(text)
  private press = (...keys: string[]) => pressKeys(this.app.page, ...keys)

  /** Puts the caret before or behind the words of some line, as a click does. */
  private async click(where: 'before' | 'behind'): Promise<boolean> {
    const place = this.random.next()
    for (;;) {
      const isThere = await this.clickOnce(where, place)
      // Where the text is drawn anew just then, the caret stays where it was.
      if (isThere !== 'missed') return isThere
    }
  }

  private clickOnce(where: 'before' | 'behind', place: number): Promise<boolean | 'missed'> {
    return this.app.page.evaluate(
      async (content, source, place, where) => {
        const words = new RegExp(source)
        const lines = [...document.querySelectorAll(`${content} .cm-line`)]
          .map((line) => ({ line, found: words.exec(line.textContent) }))
          .filter(({ found }) => found)
        if (lines.length === 0) return false
        const { line, found } = lines[Math.floor(place * lines.length)]!
        const front = /^(?:- |# )?/.exec(found![0])![0].length
        let left = where === 'behind' ? found![0].length : front
        const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT)
        for (let text = texts.nextNode(); text; text = texts.nextNode()) {
          const { length } = text as Text
          if (left <= length) {
            getSelection()!.collapse(text, left)
            await new Promise((heard) => setTimeout(heard, 30))
            const { anchorNode, anchorOffset } = getSelection()!
            return text.isConnected && anchorNode === text && anchorOffset === left
              ? true
              : 'missed'
          }
          left -= length
        }
        return false
      },
      CONTENT,
      this.kind.words.source,
      place,
      where,
    )
  }

  private async goOn(): Promise<void> {
    if (await this.click('behind')) await this.type(` ${this.say()}`)
  }

  private async addLine(): Promise<void> {
    if (!(await this.click('behind'))) return
    await this.press('End', 'Enter')
    if (this.random.below(2)) await this.pause()
    const line = this.kind.line(this.say(), `r${++this.count}`)
    await this.type(line.slice(this.kind.mark.length))
  }

  private async addAbove(): Promise<void> {
    if (!this.isProse || !(await this.click('before'))) return
    await this.type(`${this.say()}?`)
    await this.press('Enter')
  }

  /** Backspace makes two lines one. */
  private async joinAndUndo(): Promise<void> {
    if (!this.isProse || !(await this.click('before'))) return
    await wait(600)
    await this.press('Backspace')
    await this.pause()
    await this.takeBack()
  }

  private async takeBack(): Promise<string[]> {
    const before = marksIn(await this.shown())
    await this.press('Control+z')
    const after = marksIn(await this.shown())
    const taken = before.filter((mark) => !after.includes(mark))
    for (const mark of taken) this.gone.add(mark)
    return taken
  }

  private async undo(): Promise<void> {
    const taken = await this.takeBack()
    if (this.random.below(3)) return
    await this.pause()
    await this.press('Control+Shift+Z')
    const shown = marksIn(await this.shown())
    for (const mark of shown) this.gone.delete(mark)
    // Taken back in the History just before, which the window may hear of later than of these keys: either
    // counts then.
    for (const mark of taken)
      if (shown.includes(mark) && this.back.delete(mark)) this.gone.add(mark)
  }

  /** As `quillmoor undo` does, while the caret stays where it is. */
  private async undoInHistory(): Promise<void> {
    await wait(1200)
    const undone = await this.app.page.evaluate(async (path) => {
      const entries = await quillmoor.history.list()
      const last = entries.find(({ files }) => files.some((file) => file.path === path))
      if (!last || last.undoes || !last.label.startsWith('Edit ')) return
      if (!(await quillmoor.history.undo(last.id)).undone) return
      const undoing = (await quillmoor.history.list()).find(({ undoes }) => undoes === last.id)
      return undoing?.files.find((file) => file.path === path)
    }, this.path)
    if (!undone) return
    // What was typed may have been saved just before: only the History tells what was there.
    const [before, after] = await Promise.all([undone.before, undone.after].map(this.marksAt))
    for (const mark of before!) if (!after!.includes(mark)) this.back.add(mark)
  }

  private marksAt = async (hash?: string | null): Promise<string[]> => {
    const history = join(this.app.home, 'data/workspaces/ws-0123456789/history')
    return hash ? marksIn(await readFile(versionIn(history, hash), 'utf8')) : []
  }

  private async correct(): Promise<void> {
    if (!(await this.click('behind'))) return
    await this.type(' oops')
    await this.press(...Array(5).fill('Backspace'))
  }

  private async goOnAtEnd(): Promise<void> {
    if (!(await this.click('before'))) return
    // Twice, where the line is folded.
    await this.press('End', 'End')
    await this.type(` ${this.say()}`)
  }

  private async correctAtEnds(): Promise<void> {
    if (!(await this.click('before'))) return
    await this.press('End')
    await this.type('x')
    await this.press('Backspace', 'Home')
    await this.type('x')
    await this.press('ArrowLeft', 'Delete')
  }

  private async rewordToEnd(): Promise<void> {
    if (!this.isProse || !(await this.click('before'))) return
    // Twice, where the line is folded.
    await this.takeOut(['Shift+End', 'Shift+End'], () => this.type(this.say()))
  }

  /** A triple click takes the whole line. */
  private async rewordLine(): Promise<void> {
    if (!this.isProse || !(await this.click('behind'))) return
    const { x, y } = await this.app.page.evaluate(() => {
      const { left, top, bottom } = getSelection()!.getRangeAt(0).getBoundingClientRect()
      return { x: left - 2, y: (top + bottom) / 2 }
    })
    await this.app.page.mouse.click(x, y, { count: 3 })
    await this.takeOut([], () => this.type(this.kind.line(this.say(), '')))
  }

  private async joinBelowAndUndo(): Promise<void> {
    if (!this.isProse || !(await this.click('behind'))) return
    await wait(600)
    await this.press('End', 'Delete')
    await this.pause()
    await this.takeBack()
  }

  /** With nothing selected, the whole line is cut, and stands above another one then. */
  private async moveLine(): Promise<void> {
    if (!this.isProse || !(await this.click('behind'))) return
    await this.takeOut(['Control+x'], async () => {
      await this.click('before')
      await this.press('Control+v')
    })
  }

  /** Whatever goes with these keys and isn't there again afterwards. */
  private async takeOut(keys: string[], goOn: () => Promise<void>): Promise<void> {
    const before = marksIn(await this.shown())
    await this.press(...keys)
    await goOn()
    const after = marksIn(await this.shown())
    // What a program wrote between the words that were selected went with them.
    const meanwhile = marksIn(await this.app.read(this.path))
    for (const mark of [...before, ...meanwhile]) if (!after.includes(mark)) this.gone.add(mark)
  }

  private async think(): Promise<void> {
    if (!(await this.click('behind'))) return
    await this.type(` ${this.say()} `)
    await this.pause()
    await this.type(this.say())
  }
}
