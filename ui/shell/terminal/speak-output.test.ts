/*
 * Runs `speakOutput` on a hand-made widget with fake timers, and gathers in `said` what it would
 * speak. The test swaps `screen` and calls `written` to stand for each write.
 */
import type { Terminal } from '@xterm/xterm'
import { afterAll, expect, test, vi } from 'vitest'

const said: string[] = []
vi.mock('../../kit/say', () => ({ say: (text: string) => said.push(text) }))

// Other files' tests have loaded the real one, and go on with that.
vi.resetModules()
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetModules()
})

test('an answer that grows bit by bit is heard once, when it is whole', async () => {
  vi.useFakeTimers()
  const { speakOutput } = await import('./speak-output')
  const textarea = new EventTarget()
  vi.stubGlobal('document', { activeElement: textarea })
  let screen = ['Welcome', '> ']
  let written = () => {}
  const active = {
    baseY: 0,
    cursorY: 0,
    get length() {
      return screen.length
    },
    getLine: (row: number) =>
      row in screen ? { isWrapped: false, translateToString: () => screen[row] } : undefined,
  }
  speakOutput({
    options: {},
    _core: { _accessibilityManager: { value: {} } },
    element: { contains: (place: unknown) => place === textarea },
    textarea,
    buffer: { active, onBufferChange() {} },
    registerMarker: () => ({ line: 0, isDisposed: false, dispose() {} }),
    onKey() {},
    onWriteParsed(listener: () => void) {
      written = listener
    },
  } as unknown as Terminal)
  // Makes the first two lines known, so they are never said.
  textarea.dispatchEvent(new Event('focus'))

  const answer = 'Ben finds the price fair'
  // Writes 80 ms apart never leave 400 ms of quiet, so only the looks at 2000 and 4000 ms run. The
  // first finds the answer whole but holds it back; the second finds it unchanged and says it,
  // while the Thinking line has changed again and waits.
  for (let step = 1; step <= 50; step++) {
    screen = [
      'Welcome',
      '> ',
      answer.slice(0, step),
      `${'⠋⠙⠹⠸⠼'[step % 5]} Thinking… (${step >> 3} s)`,
    ]
    written()
    await vi.advanceTimersByTimeAsync(80)
  }
  screen = ['Welcome', '> ', answer, 'May I write plan.md?']
  written()
  await vi.advanceTimersByTimeAsync(1000)
  // One call of `say` may carry several lines, so they are compared one by one.
  expect(said.join('\n').split('\n')).toEqual([answer, 'May I write plan.md?'])
})
