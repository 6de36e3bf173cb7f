/*
 * Lets shells and programs reach the running app through a `quillmoor` command. `setUpCli` puts
 * the socket and the data folder into an environment, starts serving the socket, and writes a
 * shell script that runs the tool with the app's own executable. The install functions wait for
 * `app.cliLauncher` and link that script into a folder for every shell, on macOS through an
 * administrator if rights are missing. The link holds the script's path, not its text, so it goes
 * on working when the script is rewritten in place.
 */
import { chmod, mkdir, realpath, rm, symlink } from 'node:fs/promises'
import { delimiter, dirname, join } from 'node:path'
import { messageOf } from '../core/base/errors'
import { SOCKET_ENV, SOCKET_FILE } from '../core/kernel/model/app-request'
import { DATA_ENV } from '../core/kernel/state-folder'
import { launcherIn } from '../core/sharing/git/guard/own-settings'
import { writeFileAtomic } from '../core/system/atomic-file'
import { ownProgram } from '../core/system/own-program'
import { runProgram } from '../core/system/run-program'
import { shellQuote } from '../core/system/shell-quote'
import type { App } from './app'
import type { CliInstall } from './bridge/channels/app'
import { serveApp } from './socket-server'
import { navigate } from './tool-requests'

/** Where every shell finds the command. */
const SYSTEM_LINK = '/usr/local/bin/quillmoor'

/**
 * A place left out gets no line in the script; the tool then sees only what its caller's
 * environment has.
 */
interface Places {
  socket?: string
  data?: string
}

/**
 * Makes the tool reach this app from everything the app starts. Gives the launcher's path, or
 * null when it couldn't be written.
 */
export async function setUpCli(app: App, env: NodeJS.ProcessEnv): Promise<string | null> {
  // `env` is changed in place, and both variables stay set even when the launcher can't be written
  // and null is returned.
  const socket = join(app.dataFolder, SOCKET_FILE)
  env[SOCKET_ENV] = socket
  env[DATA_ENV] = app.dataFolder
  // Without it the tool says that the app isn't running.
  serveApp(socket, (request) => navigate(app, request)).catch(() => undefined)
  const folder = dirname(launcherIn(app.dataFolder))
  try {
    const { executable } = app.platform.life
    const places = { socket, data: app.dataFolder }
    const launcher = await writeLauncher(folder, executable, ownProgram('tool', '.cjs'), places)
    // Reached only after the launcher was written, so a failure leaves `PATH` as it was.
    env.PATH = withPathEntry(env.PATH, folder)
    return launcher
  } catch {
    return null
  }
}

/** A shell that has places of its own keeps them. */
function launcherScript(executable: string, script: string, places: Places): string {
  // `-z` holds for an unset and for an empty variable, so an empty one is filled in as well.
  // `exec` then replaces the shell, which makes the tool's exit code the launcher's own.
  const variables = Object.entries({ [SOCKET_ENV]: places.socket, [DATA_ENV]: places.data })
  return [
    '#!/bin/sh',
    '# Quillmoor CLI launcher; rewritten each time the app starts.',
    ...variables.flatMap(([name, value]) =>
      value ? [`if [ -z "$${name}" ]; then ${name}=${shellQuote(value)}; export ${name}; fi`] : [],
    ),
    `exec ${shellQuote(executable)} ${shellQuote(script)} "$@"`,
    '',
  ].join('\n')
}

export async function writeLauncher(
  folder: string,
  executable: string,
  script: string,
  places: Places,
): Promise<string> {
  const launcher = join(folder, 'quillmoor')
  await mkdir(folder, { recursive: true })
  // In one step: an agent's hook may be starting from it right now.
  await writeFileAtomic(launcher, launcherScript(executable, script, places))
  // `chmod` isn't narrowed by the umask, so the mode ends as 0755 in any environment.
  await chmod(launcher, 0o755)
  return launcher
}

/** Puts a folder first on a `PATH`, once. */
export const withPathEntry = (path: string | undefined, folder: string): string =>
  [folder, ...(path ?? '').split(delimiter).filter((entry) => entry && entry !== folder)].join(
    delimiter,
  )

export async function installedSystemWide(
  launcher: string,
  link: string = SYSTEM_LINK,
): Promise<boolean> {
  // A path that can't be resolved becomes null. Without the null check below, a missing link and a
  // missing launcher would count as equal.
  const real = (path: string) => realpath(path).catch(() => null)
  const there = await real(link)
  return there !== null && there === (await real(launcher))
}

/** Links the command for every shell; macOS asks for an administrator's password where it must. */
export async function installSystemWide(
  launcher: string,
  link: string = SYSTEM_LINK,
  mac: boolean = process.platform === 'darwin',
): Promise<CliInstall> {
  try {
    await mkdir(dirname(link), { recursive: true })
    // `symlink` fails if something already has that name; `force` lets a missing one pass.
    await rm(link, { force: true })
    await symlink(launcher, link)
    return { ok: true, cancelled: false, message: '', link }
  } catch (problem) {
    const { code } = problem as NodeJS.ErrnoException
    // Only missing rights lead to the administrator; any other problem is returned as a message.
    if (mac && (code === 'EACCES' || code === 'EPERM'))
      return installAsAdministrator(launcher, link)
    return { ok: false, cancelled: false, message: messageOf(problem) }
  }
}

async function installAsAdministrator(launcher: string, link: string): Promise<CliInstall> {
  const folder = shellQuote(dirname(link))
  const command = `mkdir -p ${folder} && ln -sf ${shellQuote(launcher)} ${shellQuote(link)}`
  // The shell's quoting comes first, then this one for the AppleScript string around it: `"`
  // becomes `\"` and `\` becomes `\\`. AppleScript takes this layer off again, so the shell gets
  // `command` unchanged.
  const text = command.replace(/[\\"]/g, '\\$&')
  const script = `do shell script "${text}" with administrator privileges`
  const { code, err } = await runProgram('osascript', ['-e', script])
  if (code === 0) return { ok: true, cancelled: false, message: '', link }
  // `osascript` exits with an error for a cancelled dialog too; only its text, with AppleScript's
  // number -128, tells that apart from a real failure.
  return {
    ok: false,
    cancelled: /User canceled|-128/.test(err),
    message: err.trim() || 'The administrator’s password is needed.',
  }
}

export async function installCliResult(app: App): Promise<CliInstall> {
  const launcher = await app.cliLauncher
  return launcher
    ? installSystemWide(launcher)
    : { ok: false, cancelled: false, message: 'The launcher could not be written.' }
}

/** The menu's item: says how it went. */
export async function installCli(app: App): Promise<void> {
  const { ok, cancelled, message, link } = await installCliResult(app)
  // Whoever cancelled the password dialog knows it, so no second dialog follows.
  if (cancelled) return
  await app.platform.ask(
    ok
      ? {
          kind: 'info',
          message: 'The quillmoor command is installed',
          detail: `It now works in any terminal (${link}). Try: quillmoor help`,
        }
      : {
          kind: 'error',
          message: "Couldn't install the quillmoor command",
          detail: message,
        },
    { window: app.window !== null },
  )
}
