import { quillmoor } from '../../bridge/quillmoor'

/** A prompt is there once the shell's first output has paused. */
const PAUSE_MS = 150
/** A shell that says nothing is typed into all the same. */
const LONGEST_MS = 5000

/** What is typed into a shell before its prompt is there would show twice. */
export function shellPrompt(terminal: number): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    let timer = setTimeout(done, LONGEST_MS)
    const stop = quillmoor.terminal.onData((id) => {
      if (id !== terminal) return
      clearTimeout(timer)
      timer = setTimeout(done, PAUSE_MS)
    })
  })
}
