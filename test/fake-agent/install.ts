import { chmod, mkdir, readFile, symlink } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const program = fileURLToPath(new URL('agent.js', import.meta.url))

/** Puts the stand-in where the app looks for that agent first. */
export async function installFakeAgents(home: string, ...names: string[]): Promise<void> {
  const folder = join(home, '.local', 'bin')
  await mkdir(folder, { recursive: true })
  await chmod(program, 0o755)
  for (const name of names) await symlink(program, join(folder, name))
}

interface LogEntry {
  agent: string
  started?: string[]
  request?: string
  ended?: string
  hook?: string
  said?: string
  failed?: string
}

/** What the stand-ins have been sent and done. */
export async function agentLog(home: string): Promise<LogEntry[]> {
  const text = await readFile(join(home, 'agent.log'), 'utf8').catch(() => '')
  return text.split('\n').flatMap((line) => (line ? [JSON.parse(line)] : []))
}
