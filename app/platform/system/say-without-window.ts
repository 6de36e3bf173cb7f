import { spawn } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findProgram } from '../../../core/system/find-program'

/** Desktops bring one of these each; the text file opens wherever none is. */
const BOXES: readonly [program: string, args: (text: string) => string[]][] = [
  ['zenity', (text) => ['--error', '--no-markup', '--title=Quillmoor', `--text=${text}`]],
  ['kdialog', (text) => ['--title', 'Quillmoor', '--error', text]],
  ['xmessage', (text) => ['-center', '-title', 'Quillmoor', inLines(text)]],
  ['xdg-open', (text) => [textFile(text)]],
]

/** `xmessage` breaks no lines itself. */
const inLines = (text: string): string => text.replace(/(.{1,70})(?: |$)/g, '$1\n')

const MAC_BOX = 'on run argv\ndisplay alert "Quillmoor" message (item 1 of argv)\nend run'

function textFile(text: string): string {
  const file = join(tmpdir(), 'Quillmoor.txt')
  writeFileSync(file, `${text}\n`)
  return file
}

/**
 * Why no window opens, for whoever waits for it: in the terminal that started the app, else in a
 * box of the desktop.
 */
export function sayWithoutWindow(text: string, hasDisplay: boolean): void {
  console.error(text)
  if (process.stderr.isTTY || !hasDisplay) return
  const [program, args] =
    process.platform === 'darwin' ? ['osascript', ['-e', MAC_BOX, text]] : desktopBox(text)
  if (program) spawn(program, args, { detached: true, stdio: 'ignore' }).unref()
}

function desktopBox(text: string): [program: string | null, args: string[]] {
  for (const [name, args] of BOXES) {
    const program = findProgram(name)
    if (program) return [program, args(text)]
  }
  return [null, []]
}
