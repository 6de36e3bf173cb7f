import { credentialHelper, launcherIn, mergeDriverCommand } from './own-settings'

/** Settings whose value is run by what the app has git do. Editors and pagers never are. */
const PROGRAMS = [
  /^core\.(fsmonitor|sshcommand|gitproxy|askpass|alternaterefscommand)$/,
  /^credential\.(.+\.)?helper$/,
  /^filter\..+\.(clean|smudge|process)$/,
  /^merge\..+\.driver$/,
  /^diff\.(external|.+\.(command|textconv))$/,
  /^gpg\.(program|.+\.program|ssh\.defaultkeycommand)$/,
  /^(trailer\..+|hook\..+)\.(command|cmd)$/,
  /^gc\.recentobjectshook$/,
  /^remote\..+\.(uploadpack|receivepack|vcs)$/,
  /^remote\.-/, // git takes such a name for an option, which may name a program
  /^remotes\./, // several names
  /^lfs\.(standalonetransferagent|customtransfer\..+|extension\..+)$/,
  /^alias\.lfs$/,
]

/** Settings that lead a connection, with the researcher's sign-in, past its host's own checks. */
const CONNECTIONS = [
  /^(http|remote)\.(.+\.)?proxy$/,
  /^http\.(.+\.)?(sslverify|sslcainfo|sslcapath|curloptresolve|cookiefile|emptyauth|delegation)$/,
  /^url\..+\.(pushinsteadof|insteadof)$/,
  /^protocol\.(.+\.)?allow$/,
  /^lfs\.storage$/,
]

/** An address such as `ext::sh -c …` runs a program too. */
const ADDRESS = /^(remote|branch|lfs)\..*(url|remote)$/

const YES_OR_NO = /^(true|false|yes|no|on|off|[01])?$/i

/** What many people have in their repositories, and what can do no harm whoever wrote it. */
const HARMLESS: [setting: RegExp, value: RegExp][] = [
  [/./, /^$/], // takes back what the researcher's own settings say
  [/^core\.fsmonitor$/, YES_OR_NO],
  [/^remotes\./, /^\w\S*(\s+\w\S*)*$/],
  [/^http\..*sslverify$/, /^(true|yes|on|1)$/i],
  [/^core\.sshcommand$/, /^ssh( -i [\w~./@+-]+| -o IdentitiesOnly=yes)*$/],
  [
    /^credential\./,
    /^(cache( --timeout[= ]\d+)?|store|osxkeychain|manager(-core)?|libsecret|gnome-keyring)$/,
  ],
  [/^filter\..+\.clean$/, /^git[- ]lfs clean( --)? %f$/],
  [/^filter\..+\.smudge$/, /^git[- ]lfs smudge( --skip)?( --)? %f$/],
  [/^filter\..+\.process$/, /^git[- ]lfs filter-process( --skip)?$/],
  [/^merge\..+\.driver$/, /^(true|false)$/],
  [/^diff\..+\.textconv$/, /^cat$/],
]

/** What a setting of a repository has git do that nobody would expect of it; null for most. */
export function tells(
  name: string,
  value: string,
  dataRoot: string,
): 'program' | 'connection' | null {
  const setting = name.toLowerCase()
  const is = (patterns: readonly RegExp[]) => patterns.some((pattern) => pattern.test(setting))
  const isProgram = is(PROGRAMS) || (ADDRESS.test(setting) && /^\w+::/.test(value))
  const kind = isProgram ? 'program' : is(CONNECTIONS) ? 'connection' : null
  if (!kind || HARMLESS.some(([of, known]) => of.test(setting) && known.test(value))) return null
  const own = [mergeDriverCommand(launcherIn(dataRoot)), credentialHelper(dataRoot)]
  return own.includes(value) ? null : kind
}

const LFS_HOOK_LINES = [
  /^(#.*)?$/,
  /^command -v git-lfs >\/dev\/null 2>&1 \|\| \{ (echo|printf) >&2 "(\\n|[^"\\$`])*"; exit \d; \}$/,
  /^git lfs (pre-push|post-checkout|post-commit|post-merge|push --stdin) ("\$@"|\$\*)$/,
]

/** Whether a hook is one that git LFS writes, of any of its versions. */
export const isLfsHook = (text: string): boolean =>
  /^#!\/bin\/sh\r?\n/.test(text) &&
  text.split(/\r?\n/).every((line) => LFS_HOOK_LINES.some((known) => known.test(line)))
