import { readFileSync, renameSync, statSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'

const stateOf = (file: string) => {
  const { ino, size, mtimeMs, ctimeMs } = statSync(file)
  return `${ino} ${size} ${mtimeMs} ${ctimeMs}`
}

/**
 * Changes a file as an agent's own editor does: past the Workspace and without
 * its locks, but not over what was written since it read.
 */
export function editAsAgent(file: string, change: (text: string) => string): void {
  const draft = join(dirname(file), `.${basename(file)}.${process.pid}.swp`)
  let seen: string
  do {
    seen = stateOf(file)
    writeFileSync(draft, change(readFileSync(file, 'utf8')))
    // A busy machine holds up who has worked for long: between the look and the write, others would save.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1)
  } while (stateOf(file) !== seen)
  renameSync(draft, file)
}

/** A Note as agents write it, at the top of the list. */
export function withNote(text: string, id: string, note: string): string {
  const entry = `- id: ${id}\n  anchor: { kind: transcript, start: 1, end: 2 }\n  text: ${JSON.stringify(note)}\n  tags: []\n  source: agent\n`
  const [head, rest] = text.split(/^notes:.*\n/m)
  if (rest === undefined) throw new Error(`No list of Notes in ${text.slice(0, 80)}`)
  const indent = /^( *)- /.exec(rest)?.[1] ?? '  '
  return `${head}notes:\n${entry.replace(/^(?=.)/gm, indent)}${rest}`
}
