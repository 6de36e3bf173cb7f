import { messageOf } from '../../core/base/errors'
import { endWithParent } from '../../core/system/end-with-parent'
import { ENGINE_INPUT, type EngineMessage } from './engine-messages'

const tell = (message: EngineMessage, then?: () => void): void => {
  process.send?.(message, undefined, undefined, then)
}

/** The child's side of `runEngine`: does the work, tells how it went and ends. */
export async function asEngine<Input>(
  work: (input: Input, onProgress: (fraction: number) => void) => unknown,
): Promise<void> {
  // Without the app nobody waits for the result.
  process.on('disconnect', () => process.exit(1))
  endWithParent()
  // A library that drops its work without a word must end the process, not leave it waiting.
  process.channel?.unref()
  try {
    const input = JSON.parse(process.env[ENGINE_INPUT] ?? '') as Input
    const result = await work(input, (progress) => tell({ progress }))
    tell({ result }, () => process.exit(0))
  } catch (problem) {
    tell({ error: messageOf(problem) }, () => process.exit(1))
  }
}
