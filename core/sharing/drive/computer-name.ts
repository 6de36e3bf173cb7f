import { hostname } from 'node:os'
import { runProgram } from '../../system/run-program'

let ownName: Promise<string> | undefined

/** What this machine is called in the names of its copies. */
export function computerName(): Promise<string> {
  ownName ??= askComputerName()
  return ownName
}

async function askComputerName(): Promise<string> {
  if (process.platform !== 'darwin') return hostname()
  const { code, out } = await runProgram('scutil', ['--get', 'ComputerName'], { timeoutMs: 3000 })
  return (code === 0 && out.toString().trim()) || hostname()
}
