import { main } from '../cli/main'

export interface Ran {
  code: number
  /** Lines of standard output. */
  out: string[]
  err: string[]
}

interface Shell {
  cwd: string
  env?: Record<string, string | undefined>
}

/** The `quillmoor` tool as a shell in that folder runs it: `run(['query', '--by', 'tag'])`. */
export const toolIn =
  ({ cwd, env = {} }: Shell) =>
  async (args: readonly string[], input: unknown = ''): Promise<Ran> => {
    const out: string[] = []
    const err: string[] = []
    const code = await main(args, {
      cwd,
      env,
      stdin: async () => (typeof input === 'string' ? input : JSON.stringify(input)),
      out: (text) => void out.push(...text.split('\n')),
      err: (text) => void err.push(...text.split('\n')),
    })
    return { code, out, err }
  }
