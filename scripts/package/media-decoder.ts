import {
  copyFile,
  mkdir,
  readdir,
  readFile,
  rename,
  rm,
  symlink,
  writeFile,
} from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { basename, join } from 'node:path'
import { findProgram } from '../../core/system/find-program'
import { type ProgramOptions, runProgram } from '../../core/system/run-program'

/** The program that reads and cuts recordings, ready to be packaged. */
export interface MediaDecoder {
  program: string
  /** For the acknowledgements. */
  notices: string
  /** Its licence asks that whoever gets the program can get these too. */
  sources: string | null
}

/** By Debian's names: those of its parts whose licences ask for their sources. */
const SOURCES = ['ffmpeg', 'x264', 'lame']
const LIBRARIES = {
  'libx264-dev': 'libx264.a',
  'libmp3lame-dev': 'libmp3lame.a',
  'libaom-dev': 'libaom.a',
  'zlib1g-dev': 'libz.a',
}
const BUILT_WITH = ['gcc', 'make', 'nasm', 'pkg-config', 'dpkg-dev', ...Object.keys(LIBRARIES)]

/** It reads all that ffmpeg does itself, and reaches no network. */
const CONFIGURATION = [
  ...['--disable-autodetect', '--disable-network', '--disable-doc', '--disable-debug'],
  ...['--disable-ffplay', '--disable-ffprobe', '--disable-devices', '--enable-indev=lavfi'],
  ...['--enable-gpl', '--enable-libx264', '--enable-libmp3lame', '--enable-libaom'],
  ...['--enable-zlib', '--pkg-config-flags=--static', '--extra-ldflags=-Lbrought'],
]

const OWN_DECODER = 'QUILLMOOR_PACKAGE_FFMPEG'

async function must(program: string, args: string[], options?: ProgramOptions): Promise<string> {
  const { code, out, err } = await runProgram(program, args, options)
  if (code !== 0) throw new Error(`${program} ${args[0]} failed: ${err.trim().slice(-2000)}`)
  return out.toString()
}

/**
 * Built from Debian's own sources, which get its security fixes, and kept in `folder` until those
 * change. Elsewhere `QUILLMOOR_PACKAGE_FFMPEG` names one that runs by itself; null without it.
 */
export async function mediaDecoder(folder: string): Promise<MediaDecoder | null> {
  const { [OWN_DECODER]: own } = process.env
  if (own) {
    const notices = `FFmpeg\n\n${await must(own, ['-hide_banner', '-L'])}`
    return { program: own, notices, sources: null }
  }
  if (!findProgram('apt-get')) return null
  const [program, notices, stamp] = ['ffmpeg', 'notices', 'made-of'].map((name) =>
    join(folder, name),
  ) as [string, string, string]
  const sources = join(folder, 'sources')
  const descriptions = await fetchSources(folder, sources)
  const recipe = [...descriptions, ...CONFIGURATION].join('\n')
  if ((await readFile(stamp, 'utf8').catch(() => '')) !== recipe) {
    console.log('Building the media decoder. The first time takes some minutes …')
    const build = join(folder, 'build')
    await buildIn(build, join(sources, descriptions.find((name) => /^ffmpeg_/.test(name)) ?? ''))
    await copyFile(join(build, 'ffmpeg'), program)
    await writeFile(notices, await noticesOf(build))
    await rm(build, { recursive: true })
    await writeFile(stamp, recipe)
  }
  return { program, notices: await readFile(notices, 'utf8'), sources }
}

/** Gives the names of what describes them; offline, of those fetched before. */
async function fetchSources(folder: string, sources: string): Promise<string[]> {
  const fresh = `${sources}.new`
  await rm(fresh, { recursive: true, force: true })
  await mkdir(fresh, { recursive: true })
  const options = [...(await sourceApt(folder)), 'source', '--download-only']
  const { code, err } = await runProgram('apt-get', [...options, ...SOURCES], { cwd: fresh })
  if (code === 0) {
    await rm(sources, { recursive: true, force: true })
    await rename(fresh, sources)
  }
  const files = await readdir(sources).catch(() => [])
  if (files.length === 0)
    throw new Error(`The media decoder’s sources couldn’t be fetched: ${err.trim()}`)
  return files.filter((name) => name.endsWith('.dsc')).sort()
}

async function buildIn(folder: string, description: string): Promise<void> {
  await installBuildPackages()
  await rm(folder, { recursive: true, force: true })
  await must('dpkg-source', ['--no-copy', '-x', description, folder])
  await bringLibraries(join(folder, 'brought'))
  await must('./configure', CONFIGURATION, { cwd: folder })
  await must('make', [`-j${availableParallelism()}`, 'ffmpeg'], { cwd: folder })
}

async function installBuildPackages(): Promise<void> {
  const { code } = await runProgram('dpkg-query', ['--show', ...BUILT_WITH])
  if (code === 0) return
  const install = ['install', '-y', '--no-install-recommends', ...BUILT_WITH]
  if (process.getuid?.() !== 0)
    throw new Error(`Building the media decoder needs more: sudo apt-get ${install.join(' ')}`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  await must('apt-get', ['update'], { env })
  await must('apt-get', install, { env })
}

/** Debian machines rarely list sources: these options read them beside the machine's own lists. */
async function sourceApt(folder: string): Promise<string[]> {
  const [lists, parts] = [join(folder, 'lists'), join(folder, 'parts')]
  await mkdir(join(lists, 'partial'), { recursive: true })
  await mkdir(parts, { recursive: true })
  const others = (await readdir('/etc/apt/sources.list.d')).map((file) => `sources.list.d/${file}`)
  for (const file of ['sources.list', ...others].filter((name) => /\.(list|sources)$/.test(name))) {
    const text = await readFile(join('/etc/apt', file), 'utf8').catch(() => '')
    const sources = text.replace(/^Types:.*$/gm, 'Types: deb-src').replace(/^deb /gm, 'deb-src ')
    await writeFile(join(parts, basename(file)), sources)
  }
  const options = [
    'Dir::Etc::SourceList=/dev/null',
    `Dir::Etc::SourceParts=${parts}`,
    `Dir::State::Lists=${lists}`,
    `Dir::Cache=${folder}`,
  ].flatMap((option) => ['-o', option])
  // Others' lists may have no sources: what is missing shows in the next step.
  await runProgram('apt-get', [...options, 'update'])
  return options
}

/** The linker takes what it finds there: libraries that become part of the program. */
async function bringLibraries(folder: string): Promise<void> {
  await mkdir(folder)
  for (const [name, library] of Object.entries(LIBRARIES)) {
    const files = (await must('dpkg-query', ['--listfiles', name])).split('\n')
    const file = files.find((each) => each.endsWith(`/${library}`))
    if (!file) throw new Error(`${name} has no ${library}`)
    await symlink(file, join(folder, library))
  }
}

async function noticesOf(build: string): Promise<string> {
  const texts = await Promise.all([
    readFile(join(build, 'COPYING.GPLv2'), 'utf8'),
    readFile(join(build, 'debian/copyright'), 'utf8'),
    ...Object.keys(LIBRARIES).map((name) => readFile(`/usr/share/doc/${name}/copyright`, 'utf8')),
  ])
  return `FFmpeg, with x264, LAME, libaom and zlib, is a program of its own beside Quillmoor. Its source code lies where the package was downloaded, as quillmoor-media-decoder-sources.tar.\n\n${texts.join('\n\n')}`
}
