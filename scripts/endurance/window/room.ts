import { createHash } from 'node:crypto'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import type { openAllViews } from '../../../e2e/all-views'
import { openAsAgent, type RunningApp } from '../../../e2e/harness'

export type View = Awaited<ReturnType<typeof openAllViews>>['views'][number]

/** Where controls are pressed. */
export interface Place {
  name: string
  view: View
  part: string
  /** What the sidebar shows, where that matters. */
  section?: string
}

/** How long after the first press the second one comes, and how late the window hears each answer. */
export interface Hand {
  gap: number
  late: number
}

/** The place of a control among those of the page, then among those that each press before brought up. */
export type Way = readonly number[]

export const VIEW = '.qm-view:not([hidden])'
/** What a press may open over the window; the last one is in front. */
const LAYER = 'dialog[open], .qm-popover:popover-open, .qm-menu'
const ROLES = ['button', 'option', 'treeitem', 'menuitem', 'menuitemradio', 'radio']
const CONTROLS = `:is(${[
  'button:enabled, summary, a[href], mark, tr[tabindex], [data-line], [type=checkbox], [type=radio]',
  ...ROLES.map((role) => `[role=${role}]`),
].join()}):not([aria-disabled=true])`
/** What a press brings up belongs to it, wherever it shows. */
const BROUGHT_UP = [VIEW, '.qm-notice', LAYER].join()
/** A double click is for something else: it goes into a folder, or selects a word. */
const DOUBLE_CLICKED = '.qm-file-list [role=option], [data-line]'
/** Pressed again, it may go back. */
const SWITCHES =
  '[aria-pressed], :not(.qm-popover-anchor) > [aria-expanded], [role=switch], [role=tab], input, summary, [aria-label=Play]'

/**
 * Without what differs each time: ids, times, what the agent is doing, and keys, which are others while
 * the terminal has the focus.
 */
const masked = (text: string): string =>
  text
    .replace(/\b(Ctrl|Alt|Shift)\+\S+/g, '…')
    .replace(/^(Working.*|Waiting for you|\S.* waits for you)$/gm, '')
    .replace(/-[a-z0-9]{10}\b/g, '-…')
    .replace(/\d{4}-\d\d-\d\dT[\d:.]+Z?/g, '…')
    .replace(/\b\d{1,2}:\d\d(:\d\d)?( [AP]M)?/g, '…')

export interface Control {
  name: string
  isSwitch: boolean
  opensMenu: boolean
  isDoubleClicked: boolean
  x: number
  y: number
}

/** What can be seen after a press, and the files. */
export type Seen = Record<string, string>

/** A window on the sample, which is put back as it was after each press. */
export class Room {
  private files = new Map<string, Buffer>()
  /** Beside the Workspace: a press may make another one. */
  private beside: string[] = []
  private place: Place | undefined
  private rest = ''
  private front = ''
  private readonly page: Page

  constructor(
    app: RunningApp,
    private readonly root: string,
  ) {
    this.page = app.page
  }

  /** What the app adds by itself, such as ids, is there once it has seen all. */
  async begin(views: readonly View[]): Promise<void> {
    await this.follow()
    for (const view of views) {
      await openAsAgent(this.page, { view })
      await wait(200)
    }
    await this.settle()
    this.files = await this.read()
    this.beside = await readdir(dirname(this.root))
  }

  async enter(place: Place): Promise<void> {
    this.place = place
    await this.reload()
  }

  /** Of each control of the place, what it has in common with those that are alike; empty when hidden. */
  kinds(): Promise<string[]> {
    const { part, view } = this.place!
    return this.page.evaluate(kindsOf, part, CONTROLS, view.id, false)
  }

  /** The same of those that weren't there before the last press. */
  async broughtUp(): Promise<string[]> {
    // Another page has a place of its own.
    const { front } = await this.look()
    if (front !== this.front) return []
    return this.page.evaluate(kindsOf, BROUGHT_UP, CONTROLS, this.place!.view.id, true)
  }

  /** Puts all back, and opens what the control is in. */
  async reach(way: Way): Promise<Control | null> {
    await this.restore()
    const [first = 0, ...others] = way
    let control = await this.find(this.place!.part, first, false)
    for (const next of others) {
      if (!control) return null
      await this.press(control)
      control = await this.find(BROUGHT_UP, next, true)
    }
    return control
  }

  private async reload(): Promise<void> {
    await this.page.evaluate(() => localStorage.clear())
    // Editors save as they are left.
    await this.page.reload()
    await this.page.waitForFunction(() => 'quillmoor' in globalThis)
    await this.follow()
    const open = await this.page.evaluate(() => quillmoor.workspace.current())
    if (open?.root !== this.root)
      await this.page.evaluate((root) => quillmoor.workspace.openPath(root), this.root)
    for (const name of await this.made())
      await rm(join(dirname(this.root), name), { recursive: true, force: true })
    await this.page.waitForSelector('[role=treeitem]')
    await this.putBack()
    const { view, section } = this.place!
    await openAsAgent(this.page, { view })
    await this.page.waitForSelector(`${VIEW} h1`)
    if (section) await this.showSection(section)
    await this.agentWaits()
    await this.settle()
    const seen = await this.look()
    this.rest = shownOf(seen)
    this.front = seen.front!
  }

  /** It comes up when it will. */
  private async agentWaits(): Promise<void> {
    await this.page
      .waitForFunction(
        () => document.querySelector('.qm-status-bar')?.textContent?.includes('Waiting for you'),
        { timeout: 5000 },
      )
      .catch(() => undefined)
  }

  private showSection(section: string): Promise<void> {
    return this.page.$$eval(
      '.qm-rail button:not([aria-current])',
      (others, section) => others.find((other) => other.textContent === section)?.click(),
      section,
    )
  }

  /** Null where it isn't to be seen. */
  private find(part: string, index: number, isNew: boolean): Promise<Control | null> {
    return this.page.evaluate(
      (part, controls, isNew, index, switches, doubleClicked) => {
        const { seenBefore } = globalThis as unknown as { seenBefore?: WeakSet<Element> }
        const all = [...document.querySelectorAll(part)].flatMap((each) => [
          ...each.querySelectorAll<HTMLElement>(controls),
        ])
        const element = [...new Set(all)].filter((each) => !(isNew && seenBefore?.has(each)))[index]
        if (!element?.checkVisibility()) return null
        element.scrollIntoView({ block: 'center', behavior: 'instant' })
        const { left, top, width, height } = element.getBoundingClientRect()
        const [x, y] = [left + Math.min(width / 2, 40), top + height / 2]
        if (!element.contains(document.elementFromPoint(x, y))) return null
        const text = element.getAttribute('aria-label') ?? element.textContent ?? ''
        // Its key is another one while the terminal has the focus.
        const key = element.querySelector('kbd')?.textContent ?? ''
        const name = text.endsWith(key) ? text.slice(0, text.length - key.length).trim() : text
        const isSwitch = element.matches(switches)
        const opensMenu = element.matches('[aria-expanded]')
        const isDoubleClicked = element.matches(doubleClicked)
        return { name: name.slice(0, 60), isSwitch, opensMenu, isDoubleClicked, x, y }
      },
      part,
      CONTROLS,
      isNew,
      index,
      SWITCHES,
      DOUBLE_CLICKED,
    )
  }

  /** Gives what came of it. */
  async press({ x, y }: Control, hand?: Hand): Promise<Seen> {
    const { mouse } = this.page
    await mouse.move(x + 40, y + 40)
    await mouse.move(x, y)
    await this.page.evaluate(
      (controls, late) => {
        const seenBefore = new WeakSet(document.querySelectorAll(controls))
        Object.assign(globalThis, { seenBefore, answersLate: late })
      },
      CONTROLS,
      hand?.late ?? 0,
    )
    const begun = performance.now()
    await mouse.click(x, y)
    if (hand) {
      // On a busy machine the press itself takes a while.
      await wait(Math.max(0, hand.gap - (performance.now() - begun)))
      await mouse.click(x, y, { clickCount: hand.gap < 500 ? 2 : 1 } as never)
    }
    await this.settle()
    return this.look()
  }

  /** Holds up what the page asks for where that is wanted, and knows what it waits for. */
  private async follow(): Promise<void> {
    await this.page.evaluate(() => {
      const asked = new Set<number>()
      const all = Object.assign(globalThis, { asked, answersLate: 0 })
      const send = quillmoorSend_bridge
      globalThis.quillmoorSend_bridge = (text) => {
        const { id } = JSON.parse(text)
        if (id !== undefined) asked.add(id)
        if (all.answersLate) setTimeout(() => send(text), all.answersLate)
        else send(text)
      }
      const { bridge } = quillmoorInbox
      const { push } = bridge
      bridge.push = (text) => {
        asked.delete(JSON.parse(text).id)
        push(text)
      }
    })
  }

  async look(): Promise<Seen> {
    const seen = await this.page.evaluate(
      (view, layer) => {
        const names = (selector: string) =>
          [...document.querySelectorAll(selector)]
            .map((each) => each.getAttribute('aria-label') ?? each.textContent?.slice(0, 40))
            .join('\n')
        const fields = document.querySelectorAll<HTMLInputElement>(
          'input:not([type=range]), textarea, select',
        )
        const states = ['aria-pressed', 'aria-selected', 'aria-expanded', 'aria-checked', 'open']
        const set = document.querySelectorAll(states.map((state) => `[${state}]`).join())
        const linesOf = (lines: string[]) => lines.map((line) => line.replace(/\s+/g, ' ').trim())
        const terminals = [...document.querySelectorAll<HTMLElement>('.xterm-rows')]
        // One that another covers has its place, too.
        const shown = terminals.filter((each) => each.checkVisibility({ visibilityProperty: true }))
        const rows = shown.flatMap((terminal) => [...terminal.children])
        const typed = linesOf(rows.map((row) => row.textContent))
        // biome-ignore lint/performance/useDomNodeTextContent: what is folded away isn't seen
        const seenIn = (element: HTMLElement) => linesOf(element.innerText.split('\n'))
        // What is only heard is gone again after a while, and terminals are looked at apart.
        const others = [...document.querySelectorAll<HTMLElement>('[aria-live], .xterm')]
        const apart = new Set(others.flatMap(seenIn))
        const words = seenIn(document.body)
        return {
          over: names(layer),
          tabs: names('.qm-tabs [role=tab]'),
          front: names('.qm-tabs [aria-selected=true]'),
          terminals: names('.qm-terminal-tabs [role=tab]'),
          editors: String(document.querySelectorAll(`${view} [data-editing]`).length),
          typed: typed.join('\n').trimEnd(),
          words: words.filter((line) => !apart.has(line)).join('\n'),
          fields: [...fields].map((field) => `${field.value} ${field.checked}`).join('\n'),
          states: [...set]
            .map((each) => {
              const name = each.getAttribute('aria-label') ?? each.textContent?.slice(0, 30)
              return `${name}: ${states.map((state) => each.getAttribute(state) ?? '').join(' ')}`
            })
            .join('\n'),
        }
      },
      VIEW,
      LAYER,
    )
    const words = masked(seen.words).split('\n').filter(Boolean).join('\n')
    return { ...seen, words, files: (await this.changes()).join('\n') }
  }

  /** Until nothing has moved for a while, and all that was asked for is there. */
  private async settle(): Promise<void> {
    await this.page.evaluate(async (layer) => {
      const { asked } = globalThis as unknown as { asked: Set<number> }
      let last = performance.now()
      const changes = new MutationObserver(() => {
        last = performance.now()
      })
      changes.observe(document.body, { subtree: true, childList: true, attributes: true })
      const begun = last
      let answered = begun
      for (;;) {
        const now = performance.now()
        // What a dialog asks is open until somebody answers.
        const waits = asked.size > 0 && !document.querySelector(layer)
        if (waits && now - begun < 15_000) answered = now
        else if (now - last > 450 || now - answered > 4000) break
        await new Promise((next) => setTimeout(next, 50))
      }
      changes.disconnect()
    }, LAYER)
  }

  async restore(): Promise<void> {
    // The app would ask on in the next page what it has no answer to.
    for (let times = 0; times < 6 && (await this.look()).over !== ''; times++) {
      await this.page.keyboard.press('Escape')
      await wait(100)
    }
    // A key or menu may do another thing where the press before has left the focus.
    await this.page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur())
    if (await this.isAtRest()) return
    // Mostly it was another page that came up, which takes far less than a page that loads anew.
    await this.openPlace()
    if (!(await this.isAtRest())) await this.reload()
  }

  private async isAtRest(): Promise<boolean> {
    return (await this.putBack()) && shownOf(await this.look()) === this.rest
  }

  private async openPlace(): Promise<void> {
    await openAsAgent(this.page, { view: this.place!.view })
    await this.page.$$eval('.qm-tab:not(:has([aria-selected=true])) .qm-tab-close', (others) => {
      for (const other of others as HTMLElement[]) other.click()
    })
    await this.settle()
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

  /** What differs from the beginning, and what it is now. */
  private async changes(): Promise<string[]> {
    const now = await this.read()
    const digest = (bytes: Buffer) =>
      createHash('sha256')
        .update(masked(bytes.toString('latin1')))
        .digest('hex')
        .slice(0, 8)
    return [
      ...(await this.made()).map((name) => `+ ../${name}`),
      ...[...now].flatMap(([path, bytes]) => {
        const before = this.files.get(path)
        if (before?.equals(bytes)) return []
        return `${before ? '~' : '+'} ${masked(path)} ${digest(bytes)}`
      }),
      ...[...this.files.keys()].flatMap((path) => (now.has(path) ? [] : `- ${path}`)),
    ].sort()
  }

  /** Other Workspaces. */
  private async made(): Promise<string[]> {
    return (await readdir(dirname(this.root))).filter((name) => !this.beside.includes(name))
  }

  private async read(): Promise<Map<string, Buffer>> {
    const entries = await readdir(this.root, { recursive: true, withFileTypes: true })
    const files = new Map<string, Buffer>()
    for (const entry of entries) {
      const path = join(entry.parentPath, entry.name).slice(this.root.length + 1)
      // What the app keeps for itself.
      if (!entry.isFile() || path.startsWith('.quillmoor')) continue
      const bytes = await readFile(join(this.root, path)).catch(() => null)
      if (bytes) files.set(path, bytes)
    }
    return files
  }
}

const shownOf = ({ files, ...shown }: Seen): string => JSON.stringify(shown)

/** Runs in the page. */
function kindsOf(part: string, controls: string, view: string, isNew: boolean): string[] {
  const { seenBefore } = globalThis as unknown as { seenBefore?: WeakSet<Element> }
  const all = [...document.querySelectorAll(part)].flatMap((each) => [
    ...each.querySelectorAll<HTMLElement>(controls),
  ])
  const shown = [...new Set(all)].filter((each) => !(isNew && seenBefore?.has(each)))
  return shown.map((control) => {
    if (!control.checkVisibility()) return ''
    const classes: string[] = []
    for (let each: Element | null = control; each && classes.length < 4; each = each.parentElement)
      classes.push(`${each.tagName}.${each.getAttribute('class')}`)
    const name = control.getAttribute('aria-label') ?? control.textContent ?? ''
    // A long one says what it is about, and so do rows.
    const says = name.length > 30 || control.matches('[role=option], [role=treeitem]')
    // Dialogs and menus are the same everywhere.
    const where = control.closest('dialog, [popover]') ? '' : view
    return `${where} ${classes} ${says ? '' : name.split(' ')[0]}`
  })
}
