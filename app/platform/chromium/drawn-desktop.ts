import { STANDARD_COMMANDS } from '../../bridge/channels/commands'
import type {
  DesktopQueries,
  Drawn,
  DrawnItem,
  FromDesktop,
  StandardItem,
  ToDesktop,
} from '../../bridge/channels/desktop'
import type { MenuItem, MenuSpec } from '../platform'
import { folderQueries } from './folder-queries'

type Queries = { [Name in keyof DesktopQueries]: (...args: never[]) => unknown }

export interface DesktopHost {
  send(text: string): void
  act(item: StandardItem): void | Promise<void>
  pathOf(index: number): Promise<string>
  mac: boolean
}

/**
 * The main process's half of menus, message boxes and pickers: it tells the page what to draw and
 * waits for the answer. What is open when the page reloads is drawn again.
 */
export class DrawnDesktop {
  private nextId = 0
  private menus: MenuSpec[] = []
  /** Those of menu bars before stay: a choice may be on its way while the bar is drawn anew. */
  private readonly clicks = new Map<number, () => void | Promise<void>>()
  private readonly open = new Map<number, { drawn: Drawn; answer(value: unknown): void }>()
  private readonly queries: Queries

  constructor(private readonly host: DesktopHost) {
    this.queries = { ...folderQueries, pathOf: host.pathOf }
  }

  receive(message: FromDesktop): void {
    if ('ready' in message) this.drawAgain()
    else if ('chosen' in message) void this.clicks.get(message.chosen)?.()
    else if ('act' in message) void this.host.act(message.act)
    else if ('closed' in message) this.open.get(message.closed)?.answer(message.value)
    else void this.answer(message)
  }

  setMenuBar(menus: MenuSpec[]): void {
    this.menus = menus
    this.drawMenuBar()
  }

  draw(drawn: Drawn): Promise<unknown> {
    // A double click asks twice.
    const isPicking = [...this.open.values()].some((other) => other.drawn.kind === 'picker')
    if (drawn.kind === 'picker' && isPicking) return Promise.resolve(null)
    const id = ++this.nextId
    return new Promise((resolve) => {
      this.open.set(id, {
        drawn,
        answer: (value) => {
          this.open.delete(id)
          resolve(value)
        },
      })
      this.tell({ draw: drawn, id })
    })
  }

  /** The chosen item acts before the answer, so that callers see its effect. */
  async showMenu(items: MenuItem[]): Promise<void> {
    const clicks = new Map<number, () => void | Promise<void>>()
    const chosen = await this.draw({ kind: 'menu', items: this.drawnItems(items, clicks) })
    await clicks.get(chosen as number)?.()
  }

  /** Answers whatever waits as if it had been dismissed: the window is gone. */
  dismissAll(): void {
    for (const { answer } of [...this.open.values()]) answer(null)
  }

  private drawAgain(): void {
    this.drawMenuBar()
    // A menu belongs to the place that was pressed, which is gone.
    for (const [id, { drawn, answer }] of [...this.open])
      if (drawn.kind === 'menu') answer(null)
      else this.tell({ draw: drawn, id })
  }

  private drawMenuBar(): void {
    const menuBar = this.menus.map(({ label, items }) => ({
      label,
      items: this.drawnItems(items, this.clicks),
    }))
    this.tell({ menuBar, mac: this.host.mac })
  }

  private drawnItems(
    items: MenuItem[],
    clicks: Map<number, () => void | Promise<void>>,
  ): DrawnItem[] {
    const drawn = items.flatMap((item): DrawnItem[] => {
      if ('separator' in item) return [{ kind: 'separator' }]
      if ('submenu' in item)
        return [
          { kind: 'submenu', label: item.label, items: this.drawnItems(item.submenu, clicks) },
        ]
      const id = ++this.nextId
      if ('standard' in item) {
        const { standard } = item
        const { macKey, ...text } = STANDARD_COMMANDS[standard]
        clicks.set(id, () => this.host.act(standard))
        return [
          {
            kind: 'item',
            id,
            ...text,
            ...(macKey && this.host.mac && { key: macKey }),
            ...(item.label && { label: item.label }),
          },
        ]
      }
      const { label, key, detail, tooltip, disabled, click } = item
      if (click) clicks.set(id, click)
      return [{ kind: 'item', id, label, key, detail, tooltip, ...(disabled && { disabled }) }]
    })
    return withoutIdleSeparators(drawn)
  }

  private async answer({ ask, query, args }: Extract<FromDesktop, { ask: number }>): Promise<void> {
    try {
      const work = this.queries[query] as (...args: unknown[]) => unknown
      this.tell({ answer: ask, value: await work(...args) })
    } catch (problem) {
      this.tell({
        answer: ask,
        error: problem instanceof Error ? problem.message : String(problem),
      })
    }
  }

  private tell(message: ToDesktop): void {
    this.host.send(JSON.stringify(message))
  }
}

/** Leaving out an item can leave two lines together, or one at an end. */
const withoutIdleSeparators = (items: DrawnItem[]): DrawnItem[] =>
  items.filter(
    (item, place) =>
      item.kind !== 'separator' ||
      (place > 0 &&
        items[place - 1]?.kind !== 'separator' &&
        items.slice(place).some(({ kind }) => kind !== 'separator')),
  )
