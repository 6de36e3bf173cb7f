/*
 * Checks that this machine can run the app, installs what it can and names the rest. A wrong Node
 * version or npm packages that can't be installed make setUp give false, while missing programs
 * only cost features and leave it true. packagesFit compares two lock files, and isThere looks for
 * an entry of programs, which also holds the words for the messages. It imports nothing but Node's
 * own modules, because it runs before the npm packages are there.
 */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const mac = process.platform === 'darwin'

/**
 * Each name serves twice: as a folder in R's library for the check, and after r-cran- as a Debian
 * package, so ggplot2 becomes r-cran-ggplot2.
 */
const R_PACKAGES = ['ggplot2', 'svglite', 'haven', 'ragg', 'systemfonts']

/** What the app calls, by its commands, its Debian package and its place on macOS. */
const programs = [
  {
    name: 'a Chromium-family browser',
    without: 'no window opens (the quillmoor tool works)',
    commands: [
      'chromium',
      'chromium-browser',
      'google-chrome',
      'google-chrome-stable',
      'microsoft-edge',
      'brave-browser',
    ],
    apps: ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'],
    debian: 'chromium',
    brew: '--cask google-chrome',
  },
  {
    name: 'ffmpeg',
    without: 'recordings can’t be imported, transcribed or cut',
    commands: ['ffmpeg'],
    debian: 'ffmpeg',
    brew: 'ffmpeg',
  },
  {
    name: 'Git LFS',
    without: 'recordings stay out of Workspaces shared through git',
    commands: ['git-lfs'],
    debian: 'git-lfs',
    brew: 'git-lfs',
  },
  {
    name: 'R with its packages for charts and SPSS files',
    without: 'Analyses don’t run and SPSS files can’t be imported',
    commands: ['Rscript'],
    rPackages: R_PACKAGES,
    debian: ['r-base-core', ...R_PACKAGES.map((name) => `r-cran-${name}`)].join(' '),
    // The formula builds it for an hour.
    brew: '--cask r',
  },
]

/**
 * accessSync throws both for a file that isn't there and for one that may not be executed, so
 * either gives false.
 */
const runs = (file) => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Where Debian keeps them; elsewhere the app installs them from its Settings. */
const hasRPackage = (name) =>
  !runs('/usr/bin/apt-get') ||
  ['/usr/lib/R', '/usr/local/lib/R'].some((r) => existsSync(`${r}/site-library/${name}`))

const isThere = ({ commands, apps = [], rPackages = [] }) => {
  const folders = [...(process.env.PATH ?? '').split(delimiter), '/opt/homebrew/bin']
  return (
    (commands.some((command) => folders.some((folder) => runs(join(folder, command)))) ||
      (mac && apps.some((app) => existsSync(`/Applications/${app}.app`)))) &&
    rPackages.every(hasRPackage)
  )
}

/** Whether the packages are those of the lock file; others' platforms have packages of their own. */
function packagesFit() {
  const read = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages
  try {
    const installed = read('node_modules/.package-lock.json')
    // The entry with the empty path is the project itself and is passed over. A package that isn't
    // installed is accepted only if the lock file marks it optional; one installed at another
    // version is not.
    return Object.entries(read('package-lock.json')).every(
      ([path, { version, optional }]) =>
        !path || (installed[path] ? installed[path].version === version : optional),
    )
  } catch {
    // Without node_modules the read throws, and false makes setUp run npm ci.
    return false
  }
}

function run(command, args, options = {}) {
  // A command that can't be started or is killed has the status null, so it counts as failed.
  const { status } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  return status === 0
}

/** Installs what is missing, or names the one command that does. False when the app can't run. */
export function setUp() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  // 20.18.3 is refused and 20.19.0 accepted; from 21 on the minor number doesn't matter.
  if (major < 20 || (major === 20 && minor < 19)) {
    console.error(`Quillmoor needs Node 20.19 or later; this is ${process.versions.node}.`)
    return false
  }
  if (!packagesFit()) {
    console.log('Installing the npm packages. The first time takes a minute or two …')
    if (!run('npm', ['ci', '--no-audit', '--no-fund'])) {
      console.error('The npm packages couldn’t be installed. Check that this machine is online.')
      return false
    }
  }
  let missing = programs.filter((program) => !isThere(program))
  if (missing.length && process.getuid?.() === 0 && runs('/usr/bin/apt-get')) {
    // An entry can hold several packages in one string, as R does with six; apt-get needs each as
    // its own argument.
    const packages = missing.flatMap(({ debian }) => debian.split(' '))
    console.log(`Installing ${packages.join(', ')} …`)
    const quiet = {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      stdio: ['ignore', 'ignore', 'inherit'],
    }
    run('apt-get', ['update', '-qq'], quiet)
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], quiet)
    // What apt-get achieved is judged by looking again, not by its exit code.
    missing = missing.filter((program) => !isThere(program))
  }
  if (missing.length) {
    // On macOS each program gets its own brew command, since --cask would hold for all names in
    // one.
    const command = mac
      ? missing.map(({ brew }) => `brew install ${brew}`).join(' && ')
      : `sudo apt-get install ${missing.map(({ debian }) => debian).join(' ')}`
    for (const { name, without } of missing) console.log(`${name} is missing: ${without}.`)
    const needsBrew = mac && !isThere({ commands: ['brew'] })
    const first = needsBrew ? ', once you have Homebrew from https://brew.sh' : ''
    console.log(`This installs what is missing${first}: ${command}`)
  }
  return true
}

// True when Node was started with this file, not when another script imports setUp.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  if (!setUp()) process.exitCode = 1
  else if (programs.every(isThere)) console.log('Everything is there.')
}
