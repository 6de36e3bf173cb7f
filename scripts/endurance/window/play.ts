import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isProse } from '../../../core/base/join/join-text'
import { readYaml } from '../../../core/base/yaml'
import { openAsAgent, type RunningApp } from '../../../e2e/harness'
import { withoutEnds } from '../../../ui/editor/line-ids-text'
import { Random } from '../random'
import { Program } from './program'
import { KINDS, type Kind, marksIn, speaker } from './texts'
import { Typist, VIEW } from './typist'

const PAUSES = [0, 0, 50, 200, 600]

export interface Played {
  texts: number
  questions: number
  faults: string[]
}

/**
 * A researcher and a program write in one file, each as they like. What either wrote and nobody took out
 * has to stand there once, in one piece, and where it was put.
 */
export async function playInWindow(app: RunningApp, seed: number): Promise<Played> {
  const { page } = app
  const random = new Random(seed)
  const kind = random.pick(KINDS)
  const numbered = (text: string) => text.replaceAll('%', `${seed}`)
  const path = numbered(kind.path)
  const first = numbered(kind.text(speaker('q', random)))
  await app.write(path, first)
  await openAsAgent(page, { file: path })
  const typist = new Typist(app, path, kind, new Random(seed + 2 ** 28))
  // The comments that name questions are in the file alone.
  const isShown = async (text: string) => (await typist.shown()) === withoutEnds(text).text
  await until(() => isShown(first))
  await page.focus(`${VIEW} .cm-content`)
  const program = new Program(join(app.root, path), kind, new Random(seed + 2 ** 29))
  const takeTurns = async (who: Typist | Program, random: Random, times: number) => {
    for (; times > 0; times--) {
      await wait(random.pick(PAUSES))
      await who.work()
    }
  }
  await Promise.all([
    takeTurns(typist, new Random(seed + 1e6), 3 + random.below(4)),
    takeTurns(program, new Random(seed + 2e6), 2 + random.below(4)),
  ])
  // Who leaves the editor has all saved at once.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  const gone = new Set([...typist.gone, ...typist.back, ...program.gone])
  let [text, questions] = ['', 0]
  await until(async () => {
    const before = text
    text = readFileSync(join(app.root, path), 'utf8')
    const isAsked = await answer()
    questions += Number(isAsked)
    return !isAsked && text === before && (await isShown(text))
  })
  await page.click('.qm-tab-front .qm-tab-close')
  const said = [first, ...typist.said, ...program.said]
  const isLate = program.did.some((what) => what.startsWith('slow'))
  // Of a record or a line of code that both changed, the researcher's stays when a program comes late.
  if (isLate && !isProse(path)) for (const mark of program.said.flatMap(marksIn)) gone.add(mark)
  const faults = [
    ...faultsIn(text, kind, said.flatMap(marksIn), gone),
    ...strayed(first, text, kind, gone),
  ]
  const back = marksIn(text).filter((mark) => typist.back.has(mark) && !isLate)
  faults.push(...back.map((mark) => `${mark} was taken back, and is there again`))
  const story = `${typist.did.join(', ')}; program: ${program.did.join(', ')}\n${text}`
  return {
    texts: said.length,
    questions,
    faults: faults.map((fault) =>
      `play ${seed}, ${path}: ${fault}\n${story}`.replaceAll('\n', '\n        '),
    ),
  }

  /** Picks a side where both changed the same words; what only the other has is gone. */
  async function answer(): Promise<boolean> {
    const picked = random.below(2)
    const before = marksIn(await typist.shown())
    const sides = await page.evaluate(
      (clash, picked) => {
        const asked = document.querySelector(clash)
        if (!asked) return null
        const sides = [...asked.querySelectorAll('pre')].map(({ textContent }) => textContent)
        asked.querySelectorAll<HTMLElement>('.qm-clash-side')[picked]!.click()
        return sides
      },
      `${VIEW} .qm-clash`,
      picked,
    )
    if (!sides) return false
    await wait(200)
    const left = new Set(marksIn(await typist.shown()))
    for (const mark of left) typist.back.delete(mark)
    for (const mark of [...before, ...sides.flatMap(marksIn)]) if (!left.has(mark)) gone.add(mark)
    return true
  }
}

function faultsIn(text: string, kind: Kind, marks: readonly string[], gone: ReadonlySet<string>) {
  const found = marksIn(text)
  const faults = marks.flatMap((mark) => {
    const count = found.filter((each) => each === mark).length
    if (count > 1) return [`${mark} stands there ${count} times`]
    return count === 0 && !gone.has(mark) ? [`${mark} is lost`] : []
  })
  for (const [, mark, between] of text.matchAll(/\b([rpq]\d+)a(.*?)\b\1z/gs))
    if (!/^ \w+ \w+ $/.test(between!)) faults.push(`${mark} is torn by “${between}”`)
  if (kind.path.endsWith('.yaml') && readYaml(text) === undefined) faults.push('it can’t be read')
  return faults
}

/** What stands at another name than at first. */
function strayed(
  first: string,
  text: string,
  { records, name }: Kind,
  gone: ReadonlySet<string>,
): string[] {
  const homes = (text: string) =>
    new Map(
      records(text).flatMap((each) => marksIn(each).map((mark) => [mark, name.exec(each)?.[0]])),
    )
  const now = homes(text)
  return [...homes(first)].flatMap(([mark, home]) =>
    home && !gone.has(mark) && now.has(mark) && now.get(mark) !== home
      ? [`${mark} stands at ${now.get(mark)}, not ${home}`]
      : [],
  )
}

/** However long it takes: only what never comes is a fault. */
async function until(isSo: () => Promise<boolean>): Promise<void> {
  for (const end = Date.now() + 60_000; !(await isSo()); await wait(100))
    if (Date.now() > end) throw new Error('It never comes to rest')
}
