import { randomBytes } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { type Chain, createChain } from '../base/chain'
import { ReadableError } from '../base/errors'
import { asMapping, type Mapping } from '../base/mapping'
import { writeFileAtomic } from '../system/atomic-file'
import { readFile } from '../system/read-file'
import { runProgram } from '../system/run-program'
import { findGit } from './git/git'
import { gitSetting } from './git/run-git'
import type { Identity } from './model/identity'

/** The researcher on this machine, in the app's data folder. */
export const ME_FILE = 'me.json'
const MAX_NAME = 80
const PRESENCE_ID = /^[0-9a-f]{12}$/

export async function read(dataRoot: string): Promise<Mapping> {
  try {
    return asMapping(JSON.parse(await readFile(join(dataRoot, ME_FILE), 'utf8'))) ?? {}
  } catch {
    return {}
  }
}

const updates = new Map<string, Chain>()

/** Changes some keys and keeps the others, one update after another. */
export function update(dataRoot: string, patch: Mapping): Promise<void> {
  const chain = updates.get(dataRoot) ?? createChain()
  updates.set(dataRoot, chain)
  return chain.run(async () => {
    const me = { ...(await read(dataRoot)), ...patch }
    await mkdir(dataRoot, { recursive: true })
    await writeFileAtomic(join(dataRoot, ME_FILE), `${JSON.stringify(me, null, 2)}\n`, {
      mode: 0o600,
    })
  })
}

/** Each empty when unset. */
export async function readMe(dataRoot: string): Promise<Identity> {
  const { name, email } = await read(dataRoot)
  return { name: textOf(name), email: textOf(email) }
}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

export async function writeMe(dataRoot: string, me: Identity): Promise<Identity> {
  const name = me.name.trim().replace(/\s+/g, ' ')
  const email = me.email.trim()
  if (!name) throw new ReadableError('Enter your name.')
  if (name.length > MAX_NAME) throw new ReadableError(`A name has at most ${MAX_NAME} characters.`)
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    throw new ReadableError(`“${email}” isn't an e-mail address.`)
  await update(dataRoot, { name, email })
  return { name, email }
}

const presenceIds = new Map<string, Promise<string>>()

/** Tells this machine apart from a teammate's, whatever people call themselves. */
export function presenceId(dataRoot: string): Promise<string> {
  return rememberedIn(presenceIds, dataRoot, async () => {
    const { presence } = await read(dataRoot)
    if (typeof presence === 'string' && PRESENCE_ID.test(presence)) return presence
    const id = randomBytes(6).toString('hex')
    await update(dataRoot, { presence: id })
    return id
  })
}

const fallbacks = new Map<string, Promise<string>>()

/** What the researcher is called in records and commits; never empty. */
export async function authorName(dataRoot: string, root: string): Promise<string> {
  const { name } = await readMe(dataRoot)
  return name || rememberedIn(fallbacks, root, async () => (await gitName(root)) || osUser())
}

async function gitName(folder: string): Promise<string | null> {
  const bin = await findGit()
  const name = bin ? await gitSetting({ program: bin, root: folder }, 'user.name') : null
  return name || null
}

export function osUser(): string {
  try {
    return userInfo().username || 'me'
  } catch {
    return 'me' // an account the system has no name for
  }
}

/** The account's full name, to suggest when the researcher is asked for theirs. */
export async function accountName(): Promise<string> {
  if (process.platform !== 'darwin') return osUser()
  const { code, out } = await runProgram('id', ['-F'], { timeoutMs: 3000 })
  return (code === 0 && out.toString().trim()) || osUser()
}

/** Worked out once; a failure is forgotten, so that the next call tries again. */
function rememberedIn<T>(
  answers: Map<string, Promise<T>>,
  key: string,
  find: () => Promise<T>,
): Promise<T> {
  const known = answers.get(key)
  if (known) return known
  const answer = find()
  answers.set(key, answer)
  answer.catch(() => answers.delete(key))
  return answer
}
