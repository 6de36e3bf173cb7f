import { htmlAttribute } from './html-tokens'

interface Count {
  count: number
  /** What the page calls the last item; the first of a list is 1 here, whatever it says. */
  said: number
}

interface List extends Count {
  isOrdered: boolean
  level: number
}

/** Some word processors write no list within another, and name its level instead. */
const NAMED_LEVEL = /\blst-kix_\w+-(\d)\b/

/** The open lists of a web page: where an item stands, and its sign. */
export class HtmlLists {
  /** Numbers the top-level lists: items of one stand together. */
  top = 0
  private readonly open: List[] = []
  /** Of each level, how far the last list counted. */
  private readonly counted: (Count | undefined)[] = []

  begin(isOrdered: boolean, attributes: string): void {
    const level = Number(NAMED_LEVEL.exec(attributes)?.[1] ?? this.open.length)
    const said = (Number.parseInt(htmlAttribute(attributes, 'start'), 10) || 1) - 1
    const last = this.counted[level]
    // Programs end a list for what stands within it, or at every item.
    const goesOn = isOrdered && said > 0 && last?.said === said
    if (this.open.length === 0 && level === 0 && !goesOn) this.top++
    this.open.push({ isOrdered, level, count: goesOn ? last.count : 0, said })
  }

  end(): void {
    const list = this.open.pop()
    if (!list) return
    this.counted.length = Math.min(this.counted.length, list.level)
    this.counted[list.level] = list.isOrdered ? list : undefined
  }

  /** What stands before the next item. */
  nextSign(): string {
    const list = this.open.at(-1)
    if (!list) return '- '
    list.count++
    list.said++
    return `${'  '.repeat(list.level)}${list.isOrdered ? `${list.count}.` : '-'} `
  }
}
