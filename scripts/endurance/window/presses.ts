import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { openAllViews } from '../../../e2e/all-views'
import { openAsAgent, type RunningApp, startApp } from '../../../e2e/harness'

export interface PressPlan {
  /** Windows that are open at once. */
  atOnce: number
  /** Only views whose id has this in it, or `sidebar.Studies` and the like. */
  only?: string
  stop?: AbortSignal
  onProgress?(presses: number): void
}

type View = Awaited<ReturnType<typeof openAllViews>>['views'][number]

/** Where controls are pressed. */
interface Place {
  name: string
  view: View
  part: string
  /** What the sidebar shows, where that matters. */
  section?: string
}

/** Each view, the first one with all that stands around it, then all that the sidebar can show. */
const placesOf = (views: readonly View[]): Place[] => [
  ...views.map((view, at) => ({
    name: `${view.id} ${view.ref}`,
    view,
    part: at === 0 ? '.qm-window' : VIEW,
  })),
  ...['Studies', 'Insights', 'Skills', 'Files', 'Machine Room'].map((section) => ({
    name: `sidebar.${section}`,
    view: views[0]!,
    part: '.qm-dock-explorer',
    section,
  })),
]

/** How long after the first press the second one comes, and how late the window hears each answer. */
const HANDS = [
  { gap: 60, late: 0 },
  { gap: 250, late: 100 },
  { gap: 700, late: 0 },
  { gap: 600, late: 400 },
] as const

type Hand = (typeof HANDS)[number]

const VIEW = '.qm-view:not([hidden])'
/** What a press may open over the window; the last one is in front. */
const LAYER = 'dialog[open], .qm-popover:popover-open, .qm-menu'
const CONTROLS = ':is(button:enabled, summary, [role=button], [role=option], [role=treeitem])'

/** Of these each press is meant, or goes back. */
const GOES_ON = /^(Move |Back|Forward|−\d|\+\d|Faster|Slower|New terminal|Up to )/
const SWITCHES =
  '[aria-pressed], :not(.qm-popover-anchor) > [aria-expanded], [role=switch], [role=tab], input'

/** Presses each control of every page once, then twice: the second press must change nothing more. */
export async function playPresses({ atOnce, only = '', stop, onProgress }: PressPlan) {
  const found = { presses: 0, twice: [] as string[] }
  /** The controls of each place: all windows share the work on them. */
  const shared: { next: number; count: number }[] = []
  const playSome = async () => {
    const app = await startApp()
    await app.page.setViewport({ width: 1440, height: 900 })
    app.page.setDefaultTimeout(15_000)
    // Each sample has other ids.
    const { root, views: all } = await openAllViews(app)
    const places = placesOf(all).filter(({ name }) => name.includes(only))
    const room = new Room(app, root)
    await room.begin(all)
    for (const [at, place] of places.entries()) {
      shared[at] ??= { next: 0, count: Number.POSITIVE_INFINITY }
      const controls = shared[at]
      if (stop?.aborted || controls.next >= controls.count) continue
      const enter = () => room.enter(place)
      try {
        await enter()
      } catch (problem) {
        await app.picture('presses-stuck')
        throw problem
      }
      const press = async (way: Way) => {
        if (stop?.aborted) return
        onProgress?.(++found.presses)
        try {
          const { fault, opened } = await pressedTwice(room, way)
          if (fault) found.twice.push(`${place.name}: ${fault}`)
          // What it opened has controls of its own.
          if (way.length === 1) for (let at = 0; at < opened; at++) await press([...way, at])
        } catch (problem) {
          found.twice.push(`${place.name}, ${way}: ${(problem as Error).stack}`)
          await enter()
        }
      }
      controls.count = await room.count()
      while (controls.next < controls.count) await press([controls.next++])
    }
    await app.quit()
  }
  await Promise.all(Array.from({ length: atOnce }, playSome))
  return found
}

/** The place of a control among those of the page, then among those of what it opens. */
type Way = readonly number[]

async function pressedTwice(room: Room, way: Way): Promise<{ fault?: string; opened: number }> {
  const control = await room.reach(way)
  if (!control || control.isSwitch || GOES_ON.test(control.name)) return { opened: 0 }
  const press = async (hand?: Hand) => {
    const again = await room.reach(way)
    return again?.name === control.name ? room.press(again, hand) : null
  }
  const once = await room.press(control)
  const opened = way.length === 1 ? await room.count(LAYER) : 0
  // Who opens a menu and thinks again closes it.
  for (const hand of HANDS.filter(({ gap }) => !control.opensMenu || gap < 500)) {
    const twice = await press(hand)
    // What the app does by itself may come between: only what is so again is a fault.
    if (!twice || twice === once || (await press()) !== once || (await press(hand)) !== twice)
      continue
    const late = hand.late ? `, answers ${hand.late} ms late` : ''
    const fault = `“${control.name}” twice within ${hand.gap} ms${late}`
    return { fault: `${fault}\n  once:  ${once}\n  twice: ${twice}`, opened }
  }
  return { opened }
}

interface Control {
  name: string
  isSwitch: boolean
  opensMenu: boolean
  x: number
  y: number
}

/** A window on the sample, which is put back as it was after each press. */
class Room {
  private files = new Map<string, Buffer>()
  private place: Place | undefined
  private rest = ''
  private readonly page: Page

  constructor(
    app: RunningApp,
    private readonly root: string,
  ) {
    this.page = app.page
  }

  /** What the app adds by itself, such as ids, is there once it has seen all. */
  async begin(views: readonly View[]): Promise<void> {
    for (const view of views) {
      await openAsAgent(this.page, { view })
      await wait(200)
    }
    await this.settle()
    this.files = await this.read()
  }

  async enter(place: Place): Promise<void> {
    this.place = place
    await this.reload()
  }

  count(part = this.place!.part): Promise<number> {
    return this.page.$$eval(
      part,
      (parts, controls) => {
        return parts.at(-1)?.querySelectorAll(controls).length ?? 0
      },
      CONTROLS,
    )
  }

  /** Puts all back, and opens what the control is in. */
  async reach(way: Way): Promise<Control | null> {
    await this.restore()
    const [first = 0, second] = way
    const control = await this.find(this.place!.part, first)
    if (second === undefined || !control) return control
    await this.press(control)
    return this.find(LAYER, second)
  }

  private async reload(): Promise<void> {
    await this.page.evaluate(() => localStorage.clear())
    // Editors save as they are left.
    await this.page.reload()
    await this.page.waitForSelector('[role=treeitem]')
    await this.putBack()
    const { view, section } = this.place!
    await openAsAgent(this.page, { view })
    await this.page.waitForSelector(`${VIEW} h1`)
    if (section) await this.showSection(section)
    await this.settle()
    this.rest = await this.shown()
  }

  private showSection(section: string): Promise<void> {
    return this.page.$$eval(
      '.qm-rail button:not([aria-current])',
      (others, section) => others.find((other) => other.textContent === section)?.click(),
      section,
    )
  }

  /** Null where it isn't to be seen. */
  private find(part: string, index: number): Promise<Control | null> {
    return this.page.evaluate(
      (part, controls, index, switches) => {
        const front = [...document.querySelectorAll(part)].at(-1)
        const element = front?.querySelectorAll<HTMLElement>(controls)[index]
        if (!element?.checkVisibility()) return null
        element.scrollIntoView({ block: 'center', behavior: 'instant' })
        const { left, top, width, height } = element.getBoundingClientRect()
        const [x, y] = [left + Math.min(width / 2, 40), top + height / 2]
        if (!element.contains(document.elementFromPoint(x, y))) return null
        const text = element.getAttribute('aria-label') ?? element.textContent ?? ''
        // Its key is another one while the terminal has the focus.
        const name = text.replace(element.querySelector('kbd')?.textContent ?? '', '').trim()
        const isSwitch = element.matches(switches)
        const opensMenu = element.matches('[aria-expanded]')
        return { name: name.slice(0, 60), isSwitch, opensMenu, x, y }
      },
      part,
      CONTROLS,
      index,
      SWITCHES,
    )
  }

  /** Gives what came of it. */
  async press({ x, y }: Control, hand?: Hand): Promise<string> {
    const { mouse } = this.page
    await mouse.move(x + 40, y + 40)
    await mouse.move(x, y)
    const inTime = hand?.late ? await this.answerLate(hand.late) : null
    const begun = performance.now()
    await mouse.click(x, y)
    if (hand) {
      // On a busy machine the press itself takes a while.
      await wait(Math.max(0, hand.gap - (performance.now() - begun)))
      await mouse.click(x, y, { clickCount: hand.gap < 500 ? 2 : 1 } as never)
    }
    await this.settle()
    await inTime?.()
    return JSON.stringify({ ...(await this.look()), files: await this.changes() })
  }

  private async answerLate(ms: number): Promise<() => Promise<void>> {
    await this.page.evaluate((ms) => {
      const send = quillmoorSend_bridge
      globalThis.quillmoorSend_bridge = (text) => void setTimeout(() => send(text), ms)
      Object.assign(globalThis, { sendAtOnce: send })
    }, ms)
    return () =>
      this.page.evaluate(() => {
        const { sendAtOnce } = globalThis as unknown as { sendAtOnce: typeof quillmoorSend_bridge }
        globalThis.quillmoorSend_bridge = sendAtOnce
      })
  }

  private look() {
    return this.page.evaluate(
      (view, layer) => {
        const names = (selector: string) =>
          [...document.querySelectorAll(selector)].map(
            (each) => each.getAttribute('aria-label') ?? each.textContent?.slice(0, 40),
          )
        return {
          over: names(layer),
          tabs: names('.qm-tabs [role=tab]'),
          front: names('.qm-tabs [aria-selected=true]'),
          terminals: names('.qm-terminal-tabs [role=tab]').length,
          editors: document.querySelectorAll(`${view} [data-editing]`).length,
        }
      },
      VIEW,
      LAYER,
    )
  }

  /** The front view's words, and how much else can be pressed: a part may be folded away. */
  private shown(): Promise<string> {
    return this.page.evaluate(
      (view, controls) => {
        const all = [...document.querySelectorAll(controls)]
        const seen = all.filter((control) => control.checkVisibility()).length
        return `${seen} ${document.querySelector(view)?.textContent}`
      },
      VIEW,
      CONTROLS,
    )
  }

  /** Until nothing has moved for a while. */
  private async settle(): Promise<void> {
    await this.page.evaluate(async () => {
      let last = performance.now()
      const changes = new MutationObserver(() => {
        last = performance.now()
      })
      changes.observe(document.body, { subtree: true, childList: true, attributes: true })
      const until = last + 4000
      while (performance.now() - last < 450 && performance.now() < until)
        await new Promise((next) => setTimeout(next, 50))
      changes.disconnect()
    })
  }

  async restore(): Promise<void> {
    // The app would ask on in the next page what it has no answer to.
    for (let times = 0; times < 6 && (await this.look()).over.length > 0; times++) {
      await this.page.keyboard.press('Escape')
      await wait(100)
    }
    const { over, tabs, editors } = await this.look()
    const isAsItWas = over.length + editors === 0 && tabs.length === 1 && (await this.putBack())
    if (!isAsItWas || (await this.shown()) !== this.rest) await this.reload()
  }

  /** False where anything had changed. */
  private async putBack(): Promise<boolean> {
    const now = await this.read()
    let isSame = true
    for (const path of now.keys())
      if (!this.files.has(path)) {
        isSame = false
        await rm(join(this.root, path), { force: true })
      }
    for (const [path, bytes] of this.files)
      if (!now.get(path)?.equals(bytes)) {
        isSame = false
        await mkdir(dirname(join(this.root, path)), { recursive: true })
        await writeFile(join(this.root, path), bytes)
      }
    return isSame
  }

  /** What differs from the beginning; new ids have other letters each time. */
  private async changes(): Promise<string[]> {
    const now = await this.read()
    const masked = (path: string) => path.replace(/-[a-z0-9]{10}\b/g, '-…')
    return [
      ...[...now].flatMap(([path, bytes]) => {
        const before = this.files.get(path)
        return !before ? `+ ${masked(path)}` : before.equals(bytes) ? [] : `~ ${path}`
      }),
      ...[...this.files.keys()].flatMap((path) => (now.has(path) ? [] : `- ${path}`)),
    ].sort()
  }

  private async read(): Promise<Map<string, Buffer>> {
    const entries = await readdir(this.root, { recursive: true, withFileTypes: true })
    const files = new Map<string, Buffer>()
    for (const entry of entries) {
      const path = join(entry.parentPath, entry.name).slice(this.root.length + 1)
      // What the app keeps for itself.
      if (!entry.isFile() || path.startsWith('.')) continue
      const bytes = await readFile(join(this.root, path)).catch(() => null)
      if (bytes) files.set(path, bytes)
    }
    return files
  }
}
