import { appendFileSync, readFileSync, writeFileSync } from 'node:fs'

/** What a program notes before and after each change; what only began may or may not have happened. */
export type Line =
  | { writing: string }
  | { written: string; entry: string }
  | { deleting: string }
  | { deleted: string; entry: string }
  | { failed: string; problem: string }
  | { undoing: string }
  | { undone: string; by: string }
  | { refused: string }

export const noteIn = (journal: string) => (line: Line) =>
  appendFileSync(journal, `${JSON.stringify({ ...line, at: Date.now() })}\n`)

/** What was noted as done since then only began: the power went before it was on the disk. */
export function forgetSince(journal: string, time: number): void {
  const isKept = (text: string) => {
    const line = JSON.parse(text) as Line & { at: number }
    return line.at < time || 'writing' in line || 'deleting' in line || 'undoing' in line
  }
  const lines = readFileSync(journal, 'utf8').split('\n').filter(Boolean).filter(isKept)
  writeFileSync(journal, lines.map((line) => `${line}\n`).join(''))
}

/** Which marks must be in the files, and which must not, by what every program noted. */
export class Outcome {
  readonly present: string[] = []
  readonly absent: string[] = []
  /** Written for good, and taken away since. */
  readonly deleted: string[] = []
  /** Changes that were refused though nothing spoke against them. */
  readonly failed: string[] = []
  private readonly entryOf = new Map<string, string>()
  private readonly deletions = new Map<string, string[]>()
  private readonly undoneBy = new Map<string, string>()
  /** Entries that a killed program was undoing, and marks that one was deleting. */
  private readonly unsure = new Set<string>()

  constructor(journals: readonly string[]) {
    const unwritten = journals.flatMap((journal) => this.read(journal))
    for (const [mark, entry] of this.entryOf) {
      const deletions = this.deletions.get(mark) ?? []
      if (this.unsure.has(mark) || [entry, ...deletions].some((each) => this.isUnsure(each)))
        continue
      if (!this.stands(entry)) {
        // Taken back while it was deleted, it is there again with the deletion taken back too.
        if (deletions.every((each) => this.stands(each))) this.absent.push(mark)
      } else if (deletions.some((each) => this.stands(each))) this.deleted.push(mark)
      else this.present.push(mark)
    }
    this.absent.push(...unwritten)
  }

  /** Gives the marks whose writing was refused. */
  private read(journal: string): string[] {
    const refused: string[] = []
    const begun = new Set<string>()
    for (const text of readFileSync(journal, 'utf8').split('\n')) {
      if (!text) continue
      const line = JSON.parse(text) as Line
      if ('deleting' in line) begun.add(line.deleting)
      else if ('undoing' in line) begun.add(line.undoing)
      else if ('refused' in line) begun.delete(line.refused)
      else if ('written' in line) this.entryOf.set(line.written, line.entry)
      else if ('deleted' in line) {
        begun.delete(line.deleted)
        const others = this.deletions.get(line.deleted) ?? []
        this.deletions.set(line.deleted, [...others, line.entry])
      } else if ('undone' in line) {
        begun.delete(line.undone)
        this.undoneBy.set(line.undone, line.by)
      } else if ('failed' in line) {
        this.failed.push(line.problem)
        if (!begun.delete(line.failed)) refused.push(line.failed)
      }
    }
    for (const each of begun) this.unsure.add(each)
    return refused
  }

  private stands(entry: string): boolean {
    const by = this.undoneBy.get(entry)
    return by === undefined || !this.stands(by)
  }

  private isUnsure(entry: string): boolean {
    const by = this.undoneBy.get(entry)
    return this.unsure.has(entry) || (by !== undefined && this.isUnsure(by))
  }
}
