/*
 * Plays cases in a running editor and tells which lines ended up with a wrong ID. Two tables hold
 * the steps as functions that do nothing until they get the hands of one question: the first sets
 * the caret or a selection, the second presses keys there. playCases writes one file with a block
 * of lines per case, runs the cases from top to bottom in the same editor, and waits until the
 * saved words are those that the editor shows. Then each block is cut out of the saved file and
 * judged by itself.
 */
import { expect } from 'vitest'
import { openAsAgent, pressKeys, type RunningApp } from './harness'

/**
 * A researcher at the lines that name research questions: each way to a place or selection, and each key
 * there. However the words end, each ID stays with those that it names.
 */

/** Places in a line, and beside it. */
type Spot = 'start' | 'middle' | 'end' | 'right' | 'below'
type Spots = Record<Spot, { x: number; y: number }>

interface Hands {
  click(spot: Spot, count?: number): Promise<void>
  drag(from: Spot, to: Spot): Promise<void>
  press(...keys: string[]): Promise<void>
  /** As an input method does. */
  compose(...signs: string[]): Promise<void>
}

type Act = (hands: Hands) => Promise<void>

/**
 * The keys go where the click has put the caret, so the order counts: End twice is a click at the
 * start and then two presses of End.
 */
const click =
  (spot: Spot, ...keys: string[]): Act =>
  async (hands) => {
    await hands.click(spot)
    await hands.press(...keys)
  }
const drag =
  (from: Spot, to: Spot): Act =>
  (hands) =>
    hands.drag(from, to)

export const WAYS: Record<string, Act> = {
  'a click behind the words': click('end'),
  'a click to the right of the line': click('right'),
  'a click between the words': click('middle'),
  'a click before the words': click('start'),
  End: click('middle', 'End'),
  'End twice': click('start', 'End', 'End'),
  Home: click('middle', 'Home'),
  'Home twice': click('end', 'Home', 'Home'),
  'the arrow back from the next line': click('below', 'Home', 'Home', 'ArrowLeft'),
  'the arrow up from the next line, and End': click('below', 'ArrowUp', 'End'),
  'Shift+End from the start': click('start', 'Shift+End'),
  'Shift+End from the middle': click('middle', 'Shift+End'),
  'Shift+Home from the end': click('end', 'Shift+Home'),
  'the last word by keys': click('right', 'Control+Shift+ArrowLeft'),
  'Shift+↓': click('middle', 'Shift+ArrowDown'),
  'the last words by mouse': drag('middle', 'end'),
  'words and what is right of them': drag('middle', 'right'),
  'all words by mouse': drag('start', 'right'),
  'all words from behind': drag('right', 'start'),
  'words up to the next line’s': drag('middle', 'below'),
  'a double click on the first word': (hands) => hands.click('start', 2),
  'a double click at the end': (hands) => hands.click('end', 2),
  'a triple click': (hands) => hands.click('middle', 3),
}

const press =
  (...keys: string[]): Act =>
  (hands) =>
    hands.press(...keys)

export const KEYS: Record<string, Act> = {
  'a letter': press('x'),
  'a word': press('Space', 'n', 'o', 'w'),
  é: (hands) => hands.compose('´', 'é'),
  日本語: (hands) => hands.compose('に', 'にほ', '日本語'),
  Backspace: press('Backspace'),
  Delete: press('Delete'),
  'Ctrl+Backspace': press('Control+Backspace'),
  'Ctrl+Delete': press('Control+Delete'),
  Enter: press('Enter'),
  cut: press('Control+x'),
  'cut and paste': press('Control+x', 'Control+v'),
  'copy and paste': press('Control+c', 'Control+v'),
  'delete and undo': press('Backspace', 'Control+z'),
  'type, undo and redo': press('x', 'Control+z', 'Control+Shift+Z'),
  'move up': press('Alt+ArrowUp'),
  'copy up': press('Shift+Alt+ArrowUp'),
}

const LONG = ' and what would have to change before they come back to us, if anything would'
/**
 * These add 0, 5, 77 and 231 characters to the question, and a fault is reported with that number.
 */
export const LENGTHS = ['', ' soon', LONG, LONG.repeat(3)]

export interface Kind {
  view: string
  file: string
  mark: string
}
export const KINDS: readonly Kind[] = [
  { view: 'plan', file: 'plan.md', mark: '- ' },
  { view: 'guide', file: 'discussion-guide.md', mark: '## ' },
  { view: 'survey', file: 'survey.md', mark: '### ' },
]

/**
 * way and key must be names in WAYS and KEYS; length is the added text itself. With " soon", the
 * question of case 0 reads t0 when do people leave soon t0z? and has the ID rq-t0, from its first
 * word.
 */
export interface Case {
  way: string
  key: string
  length: string
}

/** Each case has four lines: one that nothing is done to, one above, the question, one below. */
const textOf = (cases: readonly Case[], { mark }: Kind): string =>
  `# Study\n\n## Research questions\n\n${cases
    .flatMap(({ length }, n) => [
      `s${n} stays`,
      `a${n} is above`,
      `t${n} when do people leave${length} t${n}z?`,
      `b${n} is below`,
    ])
    .map((words) => `${mark}${words} <!-- rq-${/\w+/.exec(words)![0]} -->\n`)
    .join('')}`

const EDITOR = '.qm-view:not([hidden]) .qm-editor:not([hidden])'

/** What went wrong, of some cases done one after the other in a new Study's file. */
export async function playCases(
  app: RunningApp,
  study: string,
  kind: Kind,
  cases: readonly Case[],
): Promise<string[]> {
  const { page } = app
  const path = `studies/${study}/plan/${kind.file}`
  await app.write(`studies/${study}/study.yaml`, `id: study-${study}\nname: ${study}\n`)
  await app.write(path, textOf(cases, kind))
  const view = { id: `research.${kind.view}`, ref: `studies/${study}`, title: study }
  await openAsAgent(page, { view })
  await page.waitForSelector(`${EDITOR} .cm-line ::-p-text(t0 )`)
  for (const [n, { way, key }] of cases.entries()) {
    const hands = handsAt(app, n)
    await WAYS[way]!(hands)
    await KEYS[key]!(hands)
  }
  // Copying all gives the words as the editor holds them after the last case, to hold the saved
  // file against.
  await pressKeys(page, 'Control+a', 'Control+c')
  const text = await page.evaluate(() => navigator.clipboard.readText())
  // Who leaves the editor has all saved at once.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  let file = ''
  // Each poll also keeps the file as read, with its IDs, so the one whose words matched is the one
  // judged below.
  const words = async () => {
    file = await app.read(path)
    return file.replace(/ ?<!-- rq-[\w-]+ -->/g, '')
  }
  await expect.poll(words, { timeout: 10_000 }).toBe(text)
  return cases.flatMap(({ way, key, length }, n) => {
    // The s line opens a block, and the space after its number keeps s1 from finding s10. The last
    // case finds no next block, gets -1, and takes all up to the end.
    const from = file.indexOf(`${kind.mark}s${n} `)
    const to = file.indexOf(`${kind.mark}s${n + 1} `)
    const lines = file.slice(from, to < 0 ? undefined : to).trimEnd()
    const fault = faultIn(lines.split('\n'), n, kind)
    return fault ? [`${kind.view}, ${way}, ${key} (${length.length}): ${fault}\n${lines}`] : []
  })
}

/** The first words of a line that were there before tell what it is, and which ID it has. */
function faultIn(lines: readonly string[], n: number, { view }: Kind): string | null {
  const known = lines.map((line) => ({
    words: line.replace(/<!--.*?-->/g, '').replace(/^[-#\s]+/, ''),
    id: /<!-- rq-([satb]\d+) -->/.exec(line)?.[1],
  }))
  // Neither t10 nor the closing t1z? counts as t1, so the tail of a split question is not taken
  // for its beginning.
  const firstIn = (words: string) => RegExp(`[satb]${n}(?!\\d|z)`).exec(words)?.[0]
  const there = new Set(known.map(({ words }) => firstIn(words)))
  // Where that word is gone, the others are still the same line's, or stand in their place.
  const gone = [`t${n}`, `b${n}`].find((first) => !there.has(first))
  // A line with other words gets the name that is missing: where x was typed over all of t0's
  // words, x must have the ID t0. An empty line must have none of these IDs, nor may the second
  // half of a question split by Enter, as t0 and b0 are both still there.
  const named = known.map(({ words, id }) => ({ first: firstIn(words) ?? (words && gone), id }))
  for (const { first, id } of named) {
    const same = named.filter((line) => line.first === first)
    // In the plan, just one of several lines with the same first word may have its ID; in the
    // other views each copy must have it.
    const isCopied = view === 'plan' && first && same.length > 1
    if (isCopied ? same.filter(({ id }) => id === first).length !== 1 : id !== (first || undefined))
      return `${first} is named ${same.map(({ id }) => id)}`
  }
  return null
}

function handsAt({ page }: RunningApp, n: number): Hands {
  const { mouse } = page
  const spots = (): Promise<Spots> =>
    page.evaluate(
      async (editor, n) => {
        const drawn = () => new Promise(requestAnimationFrame)
        const scroller = document.querySelector(`${editor} .cm-scroller`)!
        // NaN equals nothing, so the first measurement can't end the loop: the line must stand at
        // the same height in two rounds, a frame apart.
        let [lines, at, top]: [Element[], number, number] = [[], -1, NaN]
        for (;;) {
          lines = [...document.querySelectorAll(`${editor} .cm-line`)]
          at = lines.findIndex(({ textContent }) => textContent.includes(`t${n} `))
          const before = top
          // CodeMirror draws only the lines near the visible part, so the question or the line
          // after it may not be there yet. The search only goes down, 200 pixels a frame, which
          // relies on cases being played from top to bottom.
          if (at >= 0 && lines[at + 1]) {
            lines[at]!.scrollIntoView({ block: 'center' })
            top = lines[at]!.getBoundingClientRect().top
            if (top === before) break
          } else scroller.scrollTop += 200
          await drawn()
        }
        // Finds the point behind as many characters as the offset says, or before the first for 0.
        // With text nodes of 5 and 7 characters, offset 9 becomes 4 in the second node, whose
        // fourth character is measured.
        const place = (line: Element, offset: number) => {
          const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT)
          let left = offset
          for (let text = texts.nextNode() as Text; text; text = texts.nextNode() as Text) {
            if (left <= text.length) {
              const range = document.createRange()
              range.setStart(text, Math.max(0, left - 1))
              range.setEnd(text, Math.max(1, left))
              // Half a pixel inside the right edge still hits the character, but the nearest place
              // for the caret is the one behind it.
              const { left: start, right, top, bottom } = [...range.getClientRects()].at(-1)!
              return { x: left === 0 ? start : right - 0.5, y: (top + bottom) / 2 }
            }
            left -= text.length
          }
          throw new Error(`No such place in ${line.textContent}`)
        }
        const line = lines[at]!
        const { length } = line.textContent
        const end = place(line, length)
        return {
          start: place(line, line.textContent.indexOf(`t${n} `)),
          middle: place(line, Math.floor(length / 2)),
          end,
          right: { x: line.getBoundingClientRect().right - 4, y: end.y },
          below: place(lines[at + 1]!, lines[at + 1]!.textContent.length - 3),
        }
      },
      EDITOR,
      n,
    )
  return {
    async click(spot, count = 1) {
      const { x, y } = (await spots())[spot]
      await mouse.click(x, y, { count })
    },
    async drag(from, to) {
      // Both points are read before the button goes down, as reading them may scroll the line.
      const places = await spots()
      await mouse.move(places[from].x, places[from].y)
      await mouse.down()
      await mouse.move(places[to].x, places[to].y, { steps: 3 })
      await mouse.up()
    },
    press: (...keys) => pressKeys(page, ...keys),
    async compose(...signs) {
      const session = await page.createCDPSession()
      // Each text replaces the one being composed, and insertText ends the composition with the
      // last, so 日本語 gets into the line once.
      for (const text of signs) {
        const [selectionStart, selectionEnd] = [text.length, text.length]
        await session.send('Input.imeSetComposition', { text, selectionStart, selectionEnd })
      }
      await session.send('Input.insertText', { text: signs.at(-1)! })
      await session.detach()
    },
  }
}
