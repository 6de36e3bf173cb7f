import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Ways in which a pull breaks off, as a shell does them right before git runs. */
export const ENDS = {
  'the app is ended': 'kill -9 $PPID; sleep 0.1; exit 1',
  'git is ended': 'kill -9 $$',
  'git can’t write': "trap '' XFSZ; ulimit -f 1",
}

/** A git program in `folder` that works but for one call: the nth, or the first of a command. */
export async function stoppedGit(folder: string, at: number | string, end: string) {
  await mkdir(folder, { recursive: true })
  const [program, calls] = [join(folder, 'git'), join(folder, 'calls')]
  const count = typeof at === 'number' ? 'wc -l' : `grep -cFx '${at}'`
  const script = `#!/bin/sh
echo "$1" >> '${calls}'
if [ "$1" = '${at}' ] || [ ${typeof at} = number ]; then
  if [ "$(${count} < '${calls}' | tr -d ' ')" = ${typeof at === 'number' ? at : 1} ]; then ${end}; fi
fi
exec git "$@"
`
  await writeFile(program, script, { mode: 0o755 })
  return { program, calls }
}
