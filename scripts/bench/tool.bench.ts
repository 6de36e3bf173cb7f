/*
 * Times whole runs of the command line tool as separate processes, from start to exit, in the
 * reference Workspace. An empty Node program goes first as the floor, since no command can start
 * faster than that.
 */
import { execFile } from 'node:child_process'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import type { Bench, MeasureOptions } from './measure'
import { sessionFolder } from './reference-workspace'

const run = promisify(execFile)

/** The built tool, started as agents and shells do. */
export default async function tool({ measure, reference }: Bench): Promise<void> {
  const root = await reference()
  const start = async (program: string, args: string[], input = '') => {
    // Node ends a program that prints more than `maxBuffer`, and its default is too small for long
    // lists of Notes.
    const started = run(program, args, { cwd: root, maxBuffer: 64 * 1024 * 1024 })
    // Closes the input even when there is none, so a program that reads it to the end does not
    // wait for ever.
    started.child.stdin?.end(input)
    await started.catch((problem) => {
      if (problem.code !== 1) throw problem // its Sessions have no recordings, which is a mistake
    })
  }
  const quillmoor = (name: string, target: number, typed: string, input?: string, times = 5) => {
    const options: MeasureOptions = { times, warmUps: 1 }
    // Splits at each blank, so no argument can hold one.
    const args = typed.split(' ')
    // Made absolute from the folder the bench was started in, as the tool itself runs in the
    // Workspace.
    return measure(name, target, () => start(resolve('bin/quillmoor'), args, input), options)
  }
  const edit = JSON.stringify({
    session_id: 'bench',
    tool_input: { file_path: join(root, sessionFolder(0), 'notes.yaml') },
  })
  await measure('starting `node -e 0`', null, () => start(process.execPath, ['-e', '0']), {
    times: 21,
  })
  await quillmoor('quillmoor help', 150, 'help', '', 21)
  await quillmoor('an agent’s hook before it writes', 150, 'history --hook before', edit, 21)
  await quillmoor('an agent’s hook that checks its Notes', 500, 'validate --hook', edit)
  await quillmoor('quillmoor studies', 500, 'studies')
  await quillmoor('quillmoor query notes --by tag', 3000, 'query notes --by tag')
  await quillmoor('quillmoor validate', 1500, 'validate')
}
