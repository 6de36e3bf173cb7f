import { startApp } from '../../../e2e/harness'
import { playInWindow } from './play'

export interface WindowPlan {
  seed: number
  plays: number
  /** Windows that are open at once. */
  atOnce: number
  stop?: AbortSignal
  onProgress?(plays: number): void
}

/** A researcher types in the real window while a program writes in the same file, again and again. */
export async function playWindows({ seed, plays, atOnce, stop, onProgress }: WindowPlan) {
  const found = { plays: 0, texts: 0, questions: 0, faults: [] as string[] }
  let next = seed
  const goOn = () => next < seed + plays && !stop?.aborted
  const playOne = async () => {
    while (goOn()) {
      const app = await startApp({
        files: {
          '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
          'studies/a/study.yaml': 'id: study-0123456789\nname: A\n',
        },
      })
      await app.page.setViewport({ width: 1440, height: 900 })
      await app.page.waitForSelector('[role=treeitem]')
      // A window that a play left in the middle of something isn't used again.
      for (let isWhole = true; isWhole && goOn(); ) {
        const play = next++
        try {
          const { texts, questions, faults } = await playInWindow(app, play)
          found.texts += texts
          found.questions += questions
          found.faults.push(...faults)
        } catch (problem) {
          isWhole = false
          await app.picture(`play-${play}`).catch(() => undefined)
          // Null where somebody ended it from outside, such as the machine or a careless `pkill`.
          const end = `the app ended with ${await app.end()}${app.output() && `: ${app.output()}`}`
          found.faults.push(`play ${play}: ${(problem as Error).stack}\n${end}`)
        }
        found.plays++
        onProgress?.(found.plays)
      }
      await app.quit()
    }
  }
  await Promise.all(Array.from({ length: atOnce }, playOne))
  return found
}
