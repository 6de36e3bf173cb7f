import { marked, marksIn } from './marks'

/** What people wrote, each text under a mark of its own, and what somebody took away since. */
export class Words {
  private readonly written = new Set<string>()
  /** Whether these are still there depends on who was faster, so nobody asks for them. */
  private readonly taken = new Set<string>()

  get count(): number {
    return this.written.size
  }

  get standing(): string[] {
    return [...this.written].filter((mark) => !this.taken.has(mark))
  }

  /** A text to write; `writer` is a number. */
  next(writer: number): string {
    const mark = `${writer}.${this.written.size + 1}`
    this.written.add(mark)
    return marked(mark, 'she would rather call somebody')
  }

  take(text: string): void {
    for (const mark of marksIn(text)) this.taken.add(mark)
  }
}
