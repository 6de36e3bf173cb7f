import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import {
  LAUNCH_SCRIPT,
  LAUNCHER,
  LAUNCHER_ENV,
  launcherText,
} from '../../app/updates/package-layout'
import { runProgram } from '../../core/system/run-program'

const SCRIPT_FROM_LAUNCHER = relative(dirname(LAUNCHER), LAUNCH_SCRIPT)

/**
 * A double click on a script shows its text: file managers on Linux run programs only. macOS takes
 * an app that never speaks to its Dock for hung, and opens no second one beside it: there the program
 * ends once the app has started, and opening it again brings the window back. A launcher that
 * watches an update's first start is waited for.
 */
const PROGRAM = `
#include <stdlib.h>
#include <string.h>
#include <unistd.h>
#ifdef __APPLE__
#include <mach-o/dyld.h>
#endif

int main(int count, char **words) {
  char path[4096];
#ifdef __APPLE__
  uint32_t size = 4000;
  if (_NSGetExecutablePath(path, &size) != 0) return 1;
  if (!isatty(0) && !getenv("${LAUNCHER_ENV}")) {
    if (fork() != 0) return 0;
    setsid();
  }
#else
  ssize_t length = readlink("/proc/self/exe", path, 4000);
  if (length < 0) return 1;
  path[length] = 0;
#endif
  strcpy(strrchr(path, '/'), "/${SCRIPT_FROM_LAUNCHER}");
  words[0] = path;
  execv(path, words);
  return 1;
}
`

/** For machines without a compiler: it starts from a terminal, and by a file manager's menu. */
const SCRIPT = `#!/bin/sh
exec "$(dirname "$(readlink -f "$0")")/${SCRIPT_FROM_LAUNCHER}" "$@"
`

export async function writeLauncher(folder: string, version: string): Promise<void> {
  const [script, launcher] = [join(folder, LAUNCH_SCRIPT), join(folder, LAUNCHER)]
  for (const file of [script, launcher]) await mkdir(dirname(file), { recursive: true })
  await writeFile(script, launcherText(version), { mode: 0o755 })
  const linking = process.platform === 'darwin' ? [] : ['-s', '-no-pie']
  const options = ['-O2', ...linking, '-x', 'c', '-', '-o', launcher]
  const { code } = await runProgram('cc', options, { input: PROGRAM })
  if (code !== 0) await writeFile(launcher, SCRIPT, { mode: 0o755 })
}
