import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { LAUNCH_SCRIPT, LAUNCHER, launcherText } from '../../app/updates/package-layout'
import { runProgram } from '../../core/system/run-program'

/** A double click on a script shows its text: file managers on Linux run programs only. */
const PROGRAM = `
#include <string.h>
#include <unistd.h>

int main(int count, char **words) {
  char path[4096];
  ssize_t length = readlink("/proc/self/exe", path, 4000);
  if (length < 0) return 1;
  path[length] = 0;
  strcpy(strrchr(path, '/'), "/${LAUNCH_SCRIPT}");
  words[0] = path;
  execv(path, words);
  return 1;
}
`

/** For machines without a compiler: it starts from a terminal, and by a file manager's menu. */
const SCRIPT = `#!/bin/sh
exec "$(dirname "$(readlink -f "$0")")/${LAUNCH_SCRIPT}" "$@"
`

export async function writeLauncher(folder: string, version: string): Promise<void> {
  const script = join(folder, LAUNCH_SCRIPT)
  await mkdir(dirname(script), { recursive: true })
  await writeFile(script, launcherText(version), { mode: 0o755 })
  if (LAUNCHER === LAUNCH_SCRIPT) return
  const launcher = join(folder, LAUNCHER)
  const options = ['-O2', '-s', '-no-pie', '-x', 'c', '-', '-o', launcher]
  const { code } = await runProgram('gcc', options, { input: PROGRAM })
  if (code !== 0) await writeFile(launcher, SCRIPT, { mode: 0o755 })
}
