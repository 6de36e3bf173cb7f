import { appendFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import { findBrowser } from '../../app/platform/chromium/find-browser'
import { openAsAgent, type RunningApp, startApp } from '../../e2e/harness'
import type { Bench } from './measure'
import { usedDuring } from './process-use'
import { findingId, REFERENCE, sessionFolder, studyFolder } from './reference-workspace'

const CHANGED_FILES = 500
const REST_MS = 60_000
/** Ten a second, on a busy machine too, where all else takes longer. */
const WAKE_UPS = 600
/** What follows from a change, or from a key, is over by then. */
const CALM_MS = 15_000

const MB = 1_000_000

/** Read by the main process before anything else: it tells what it holds when it is asked. */
const TELLS_HEAP = `
  import { setFlagsFromString } from 'node:v8'
  import { runInNewContext } from 'node:vm'
  delete process.env.NODE_OPTIONS
  setFlagsFromString('--expose_gc')
  const clean = runInNewContext('gc')
  process.on('SIGUSR2', () => {
    clean()
    console.log('heap: ' + process.memoryUsage().heapUsed)
  })`

async function heapOf({ pid, output }: RunningApp): Promise<number> {
  const told = () => output().match(/heap: \d+/g) ?? []
  const before = told().length
  process.kill(pid, 'SIGUSR2')
  while (told().length === before) await wait(50)
  return Number(told().at(-1)!.slice('heap: '.length))
}

/** Notes and Findings in turn, each saved by itself as an agent does. */
async function changeFiles(root: string): Promise<void> {
  for (let n = 0; n < CHANGED_FILES; n++) {
    const finding = n % REFERENCE.findings
    const path =
      n % 2
        ? `${studyFolder(finding % REFERENCE.studies)}/synthesis/findings/${findingId(finding)}.md`
        : `${sessionFolder((n / 2) % REFERENCE.sessions)}/notes.yaml`
    await appendFile(join(root, path), '\n')
    await wait(100)
  }
}

/** The app lies open all day, beside recordings and calls. */
export default async function day({ compare, reference, folder }: Bench): Promise<void> {
  const empty = await puppeteer.launch({
    executablePath: findBrowser()!,
    userDataDir: await folder('empty'),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  const workspace = await reference()
  const app = await startApp({
    workspace,
    env: { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(TELLS_HEAP)}` },
  })
  const seconds = (value: number) => `${value.toFixed(2)} s`
  const times = (value: number) => String(value)
  /** Both at once: where others keep the machine busy, all work takes longer. */
  const rest = async (keyboard: string) => {
    await wait(CALM_MS)
    const minute = () => wait(REST_MS)
    const [own, least] = await Promise.all([
      usedDuring(app.pid, minute),
      usedDuring(empty.process()!.pid!, minute),
    ])
    compare(`a minute at rest, the keyboard in ${keyboard}`, own.cpuSeconds, 0.5, seconds)
    compare('  an empty browser window', least.cpuSeconds, null, seconds)
    compare('  times that it woke up', own.wakeUps, WAKE_UPS, times)
    compare('  an empty browser window', least.wakeUps, null, times)
  }
  try {
    await app.page.waitForSelector('.xterm-rows')
    await wait(CALM_MS)
    const before = await heapOf(app)
    const { cpuSeconds } = await usedDuring(app.pid, () => changeFiles(workspace))
    compare(`while another program changes ${CHANGED_FILES} files`, cpuSeconds, null, seconds)
    await wait(CALM_MS)
    const more = ((await heapOf(app)) - before) / MB
    compare('  memory that stays taken', more, 100, (value) => `${value.toFixed(0)} MB`)

    await app.page.click('.xterm-screen')
    await rest('the terminal')
    await openAsAgent(app.page, {
      view: { id: 'research.plan', ref: studyFolder(0), title: 'Plan' },
    })
    await app.page.locator('.cm-content').click()
    await rest('a plan')
  } finally {
    await app.quit()
    await empty.close()
  }
}
