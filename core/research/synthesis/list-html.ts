interface OpenList {
  tag: 'ul' | 'ol'
  depth: number
}

/** Lines of HTML, where items open and close the lists that they stand in. */
export class ListHtml {
  private readonly lines: string[] = []
  /** The outermost first. */
  private readonly open: OpenList[] = []

  /** `number` is null for a bullet. */
  item(html: string, depth: number, number: number | null): void {
    while (this.open.length > 1 && this.open.at(-2)!.depth >= depth) this.closeList()
    const tag = number === null ? 'ul' : 'ol'
    const list = this.open.at(-1)
    const goesOn = list && depth <= list.depth
    if (goesOn) list.depth = depth
    if (goesOn && list.tag !== tag) this.closeList()
    if (!goesOn || list.tag !== tag) {
      // What stands between two items doesn't make the second a first one.
      const start = number === null || number === 1 ? '' : ` start="${number}"`
      this.lines.push(`${this.openItem()}<${tag}${start}>`)
      this.open.push({ tag, depth })
    }
    this.lines.push(html)
  }

  /** What belongs to the item above it stays in there. */
  other(html: string, inItem: boolean): void {
    if (inItem && this.open.length > 0) this.lines.push(`${this.openItem()}${html}</li>`)
    else this.close().push(html)
  }

  close(): string[] {
    while (this.open.length > 0) this.closeList()
    return this.lines
  }

  private closeList(): void {
    const { tag } = this.open.pop()!
    this.lines.push(this.open.length > 0 ? `</${tag}></li>` : `</${tag}>`)
  }

  /** The last item, for more to go into; nothing outside lists. */
  private openItem(): string {
    return this.open.length > 0 ? this.lines.pop()!.replace(/<\/li>$/, '') : ''
  }
}
