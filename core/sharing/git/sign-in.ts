import { shellQuote } from '../../system/shell-quote'
import { pastedAddress } from '../model/repository-address'
import { addressOf } from './git'
import { credentialHelper } from './guard/own-settings'
import { inOwnFile } from './guard/settings'
import type { Repository } from './repository'
import type { GitOptions } from './run-git'

/** A name and password that somebody pasted with an address. */
export interface SignIn {
  /** The address without them: it stands in settings and in the system's list of programs. */
  address: string
  protocol: string
  host: string
  user: string
  password: string
}

const WITH_PASSWORD = /^(https?):\/\/([^/\s:@]*):([^/\s]*)@([^/\s@]+)(.*)$/is
/** What some hosts have people write after a token that stands for the name. */
const NO_PASSWORD = /^(x-oauth-basic)?$/

/** Null for an address without a password. */
export function signInOf(pasted: string): SignIn | null {
  const [, protocol = '', user = '', password = '', host = '', path = ''] =
    WITH_PASSWORD.exec(pasted) ?? []
  if (!host) return null
  const isToken = NO_PASSWORD.test(password)
  const address = `${protocol}://${user && !isToken ? `${user}@` : ''}${host}${path}`
  const [name, secret] = [decoded(user), decoded(password)]
  return { address, protocol: protocol.toLowerCase(), host, user: name, password: secret }
}

function decoded(part: string): string {
  try {
    const text = decodeURIComponent(part)
    return /[\0\r\n]/.test(text) ? part : text
  } catch {
    return part
  }
}

/** Answers git from its environment, which only the researcher's own programs can read. */
const ONCE =
  '!f() { test "$1" = get && printf "username=%s\\npassword=%s\\n" "$QUILLMOOR_GIT_USER" "$QUILLMOOR_GIT_PASSWORD"; }; f'

/** Runs git with a sign-in that isn't kept anywhere yet: it may be wrong. */
export async function withSignIn(
  repo: Repository,
  args: readonly string[],
  { address, signIn }: { address: string; signIn: SignIn | null },
  dataRoot: string,
  options: GitOptions = {},
) {
  if (!signIn)
    return repo.withHost([...(await ownKeeper(repo, address, dataRoot)), ...args], options)
  const { user, password } = signIn
  const env = { ...options.env, QUILLMOOR_GIT_USER: user, QUILLMOOR_GIT_PASSWORD: password }
  const helper = ['-c', 'credential.helper=', '-c', `credential.helper=${ONCE}`]
  return repo.withHost([...helper, ...args], { ...options, env })
}

/** Whether git has a place for the passwords of an address; `cache` forgets within minutes. */
async function hasKeeper(repo: Repository, address: string): Promise<boolean> {
  const settings = await repo.allSettings()
  // Only git can tell which addresses such a setting is for.
  const helper = settings.some(({ name }) => /^credential\..+\.helper$/.test(name))
    ? await repo.ask('config', '--get-urlmatch', 'credential.helper', address)
    : await repo.setting('credential.helper')
  return helper !== null && helper !== '' && !/^cache\b/.test(helper)
}

const addOwnKeeper = (repo: Repository, dataRoot: string) =>
  repo.git(['config', '--local', '--add', 'credential.helper', credentialHelper(dataRoot)])

/** Hands a sign-in to where git keeps them; without such a place, to a file of the app's. */
export async function keepSignIn(
  repo: Repository,
  signIn: SignIn,
  dataRoot: string,
): Promise<boolean> {
  const { protocol, host } = signIn
  if ((await hasKeeper(repo, `${protocol}://${host}`)) && (await isKept(repo, signIn))) return true
  await addOwnKeeper(repo, dataRoot)
  return isKept(repo, signIn)
}

const WEB = /^https?:/i

/** Has git keep what is typed into a terminal, where it would ask anew each time. */
export async function setUpKeeper(repo: Repository, dataRoot: string): Promise<void> {
  const address = await addressOf(repo, 'origin')
  if (address && WEB.test(address) && !(await hasKeeper(repo, address)))
    await addOwnKeeper(repo, dataRoot)
}

/** The app's keeper, for git outside of any repository, where git has none. */
export async function ownKeeper(
  outside: Repository,
  address: string,
  dataRoot: string,
): Promise<string[]> {
  return WEB.test(address) && !(await hasKeeper(outside, address))
    ? ['-c', `credential.helper=${credentialHelper(dataRoot)}`]
    : []
}

/**
 * Makes git ask for the sign-in in a terminal. Nothing in the address is more than text to the
 * shell, and its password isn't shown there, nor kept in the shell's history.
 */
export async function signInCommand(
  outside: Repository,
  pasted: string,
  dataRoot: string,
): Promise<string> {
  const address = pastedAddress(pasted).replace(/^([a-z][a-z\d+.-]*:\/\/[^/:@]*):[^/]*@/i, '$1@')
  const asked = [...(await ownKeeper(outside, address, dataRoot)), 'ls-remote', address]
  return ['git', ...asked.map((part) => (/^[\w-]+$/.test(part) ? part : shellQuote(part)))].join(
    ' ',
  )
}

async function isKept(
  repo: Repository,
  { protocol, host, user, password }: SignIn,
): Promise<boolean> {
  const asked = `protocol=${protocol}\nhost=${host}\nusername=${user}\n`
  await repo.git(['credential', 'approve'], { input: `${asked}password=${password}\n\n` })
  const env = { GIT_ASKPASS: 'true' } // answers nothing where a program would ask the researcher
  const { out } = await repo.git(['credential', 'fill'], { env, input: `${asked}\n` })
  return out.split('\n').includes(`password=${password}`)
}

/** Takes passwords out of the addresses of a repository that git signs in to with them. */
export async function hidePasswords(repo: Repository, dataRoot: string): Promise<void> {
  for (const { name, value } of inOwnFile(await repo.allSettings())) {
    const signIn = /^remote\..*url$/.test(name) ? signInOf(value) : null
    if (!signIn || !(await keepSignIn(repo, signIn, dataRoot))) continue
    const before = `^${value.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}$`
    await repo.git(['config', '--local', '--replace-all', name, signIn.address, before])
  }
}
