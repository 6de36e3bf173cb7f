import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openAllViews } from '../../../e2e/all-views'
import { type RunningApp, startApp } from '../../../e2e/harness'
import { installFakeAgents } from '../../../test/fake-agent/install'
import { type Hand, type Place, Room, type Seen, VIEW, type View, type Way } from './room'

export interface PressPlan {
  /** Windows that are open at once. */
  atOnce: number
  /** Only views whose id has this in it, or `sidebar.Studies` and the like. */
  only?: string
  stop?: AbortSignal
  onProgress?(presses: number): void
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

const HANDS = [
  { gap: 60, late: 0 },
  { gap: 250, late: 100 },
  { gap: 700, late: 0 },
  { gap: 600, late: 400 },
] as const satisfies Hand[]

const DEPTH = 3
/** Of rows and buttons that are alike, so many are pressed: the second has others on both sides. */
const ALIKE = 2

/** Of these each press is meant. */
const GOES_ON =
  /^(Move .*(up|down|left|right)$|Back$|Forward$|−\d|\+\d|Faster|Slower|New terminal|Up to )/
/** They end the window, or leave it to the system. */
const LEAVES = /^(Quit|Close$|Close Window|Reload|.*Developer Tools|.*Full Screen|Minimi[sz]e|Zoom)/
/** Above the sample lies what isn't the crawl's. */
const LEADS_OUT = /^Up to /
/** Presses each control of every page once, then twice: the second press must change nothing more. */
export async function playPresses({ atOnce, only = '', stop, onProgress }: PressPlan) {
  const found = { presses: 0, twice: [] as string[] }
  /** The controls of each place: all windows share the work on them. */
  const shared: { next: number; count: number }[] = []
  const pressed = new Map<string, number>()
  const isNew = (kind: string) => {
    const before = pressed.get(kind) ?? 0
    pressed.set(kind, before + 1)
    return before < ALIKE
  }
  const playSome = async () => {
    const app = await startWithAgent()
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
          for (const [at, kind] of opened.entries())
            if (kind && isNew(kind)) await press([...way, at])
        } catch (problem) {
          // The windows are told to end, too.
          if (stop?.aborted) return
          found.twice.push(`${place.name}, ${way}: ${(problem as Error).stack}`)
          await enter()
        }
      }
      const kinds = await room.kinds()
      controls.count = kinds.length
      while (controls.next < controls.count) {
        const next = controls.next++
        const kind = kinds[next]
        if (kind && isNew(kind)) await press([next])
      }
    }
    await app.quit()
  }
  await Promise.all(Array.from({ length: atOnce }, playSome))
  return found
}

/** What a press sends to an agent is to be seen, too. */
async function startWithAgent(): Promise<RunningApp> {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-presses-'))
  await mkdir(join(home, 'data'))
  await writeFile(join(home, 'data', 'state.json'), '{"agent":"claude","onboarded":true}')
  await installFakeAgents(home, 'claude')
  return startApp({ home })
}

async function pressedTwice(room: Room, way: Way): Promise<{ fault?: string; opened: string[] }> {
  const control = await room.reach(way)
  if (!control || LEAVES.test(control.name)) return { opened: [] }
  const isLast = way.length === DEPTH || LEADS_OUT.test(control.name)
  const untouched = control.isSwitch ? await room.look() : null
  const press = async (hand?: Hand) => {
    const again = await room.reach(way)
    return again?.name === control.name ? room.press(again, hand) : null
  }
  const once = await room.press(control)
  const opened = isLast ? [] : await room.broughtUp()
  if (GOES_ON.test(control.name)) return { opened }
  /** What the app does by itself may come between: only what is so again is a fault. */
  const unsteady = new Set<string>()
  const differences = (twice: Seen) =>
    // A switch is as it was; that it was pressed may stay to be seen elsewhere.
    twice.states === untouched?.states
      ? []
      : Object.keys(once).filter((what) => !unsteady.has(what) && twice[what] !== once[what])
  const hands = way.length === 1 ? HANDS : [HANDS[0], HANDS[3]]
  // Who opens a menu and thinks again closes it.
  const counts = ({ gap }: Hand) => (gap < 500 ? !control.isDoubleClicked : !control.opensMenu)
  for (const hand of hands.filter(counts)) {
    const twice = await press(hand)
    if (!twice || differences(twice).length === 0) continue
    const [onceMore, twiceMore] = [await press(), await press(hand)]
    if (!onceMore || !twiceMore) continue
    for (const what of Object.keys(once)) if (onceMore[what] !== once[what]) unsteady.add(what)
    const wrong = differences(twice).filter((what) => twiceMore[what] === twice[what])
    if (wrong.length === 0) continue
    const late = hand.late ? `, answers ${hand.late} ms late` : ''
    const told = wrong.map((what) => `\n  ${what}: ${difference(once[what]!, twice[what]!)}`)
    const fault = `“${control.name}” (${way}) twice within ${hand.gap} ms${late}${told.join('')}`
    return { fault, opened }
  }
  return { opened }
}

/** The lines that only one of them has, or has more often. */
function difference(once: string, twice: string): string {
  const [before, after] = [once.split('\n'), twice.split('\n')]
  const only = (lines: string[], others: string[]) => {
    const left = [...others]
    const more = lines.filter((line) => {
      const at = left.indexOf(line)
      if (at >= 0) left.splice(at, 1)
      return at < 0
    })
    return more.join(' | ').slice(0, 400)
  }
  return `once “${only(before, after)}”, twice “${only(after, before)}”`
}
