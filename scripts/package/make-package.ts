/*
 * Assembles a package folder from the built app, the production npm packages, Node, a launcher and
 * the notices, then packs it into a `.tar.gz` under `out`. The folder is only a staging place: it
 * is emptied at the start and removed once the archive exists. With a private key, the archive's
 * size and SHA-512 go into a signed description, so that step comes last.
 */
import { createHash, type KeyObject } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { appendFile, cp, mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { writeFileList } from '../../app/updates/file-list'
import { APP_FILES, NODE, PACKAGE_FOLDER } from '../../app/updates/package-layout'
import { publicKeyText, releaseFile, THIS_MACHINE, writeRelease } from '../../app/updates/release'
import { runProgram } from '../../core/system/run-program'
import { writeLauncher } from './launcher'
import { finishForMac } from './mac'
import type { MediaDecoder } from './media-decoder'
import { bringSpeechLibrary } from './speech-library'

export interface PackageOptions {
  /** The project's folder. */
  root: string
  /** The built app's files, from there. */
  files: string[]
  out: string
  version: string
  /** Where the package looks for its updates. */
  feed: string
  /** Signs the package; without one it has updates off. */
  privateKey: KeyObject | null
  /** Without one, the package uses the machine's own. */
  decoder?: MediaDecoder | null
  /** Brings Node and the npm packages in. */
  bring?(from: string, to: string): Promise<void>
}

export interface Package {
  archive: string
  size: number
  /** What running apps read; null when it isn't signed. */
  description: string | null
}

/** Nothing reads these while the app runs. */
const FOR_DEVELOPERS = /\.(map|d\.[cm]?ts)$/

/**
 * Links are followed, so the package holds real files. The filter drops `run.js.map` and
 * `index.d.mts`, but keeps a plain `x.ts`.
 */
const copy = (from: string, to: string): Promise<void> =>
  cp(from, to, {
    recursive: true,
    dereference: true,
    filter: (file) => !FOR_DEVELOPERS.test(file),
  })

export async function makePackage(options: PackageOptions): Promise<Package> {
  const { root, out, version, privateKey, decoder, bring = copy } = options
  const folder = join(out, PACKAGE_FOLDER)
  const app = join(folder, APP_FILES)
  await rm(folder, { recursive: true, force: true })
  // One of an earlier package would speak of another archive.
  const description = join(out, releaseFile())
  await rm(description, { force: true })

  const own = options.files.filter((file) => !FOR_DEVELOPERS.test(file))
  for (const file of [...own, 'resources/sample', 'resources/icons'])
    await copy(join(root, file), join(app, file))
  for (const name of await productionPackages(root)) {
    await mkdir(dirname(join(app, name)), { recursive: true })
    await bring(join(root, name), join(app, name))
  }
  await mkdir(dirname(join(folder, NODE)), { recursive: true })
  await bring(process.execPath, join(folder, NODE))
  if (decoder) await copy(decoder.program, join(app, 'resources/ffmpeg/ffmpeg'))
  const notices = [decoder?.notices, await bringSpeechLibrary(root, app)].filter(Boolean)
  // This appends to the copy made above, and the folder starts afresh, so a second run doesn't
  // repeat the sections.
  await appendFile(join(app, 'dist/acknowledgements.txt'), notices.map(asSection).join(''))
  // Without a key this is null, and spreading null below leaves `updates` out of package.json.
  const updates = privateKey && { feed: options.feed, publicKey: publicKeyText(privateKey) }
  const about = { name: 'quillmoor', version, type: 'module', ...(updates && { updates }) }
  await writeFile(join(app, 'package.json'), `${JSON.stringify(about, null, 2)}\n`)
  await writeLauncher(folder, version)
  const name = `quillmoor-${version}-${THIS_MACHINE}`
  const icon = join(root, 'resources/icons/quillmoor.svg')
  // The file list is written once all else is in place. `finishForMac` writes its own, since
  // signing changes files before they are listed.
  if (process.platform === 'darwin')
    await finishForMac(folder, version, icon, join(out, `${name}.dmg`))
  else await writeFileList(folder)

  const archive = join(out, `${name}.tar.gz`)
  // `-C` makes the paths in the archive begin at the package folder, not at `out`.
  const { code, err } = await runProgram('tar', ['-czf', archive, '-C', out, PACKAGE_FOLDER])
  if (code !== 0) throw new Error(err)
  await rm(folder, { recursive: true })
  const { size } = await stat(archive)
  if (!privateKey) return { archive, size, description: null }

  const hash = createHash('sha512')
  // The archive is streamed through the hash, so it needn't fit in memory; the digest is complete
  // only after this wait.
  await pipeline(createReadStream(archive), hash)
  const release = {
    version,
    machine: THIS_MACHINE,
    file: `${name}.tar.gz`,
    size,
    sha512: hash.digest('hex'),
  }
  await writeFile(description, writeRelease(release, privateKey))
  return { archive, size, description }
}

/** As the acknowledgements of the npm packages stand there. */
const asSection = (notices: unknown): string => `\n\n${'-'.repeat(72)}\n\n${notices}\n`

/** Their folders, from the project's; those of other machines aren't installed. */
async function productionPackages(root: string): Promise<string[]> {
  const { packages } = JSON.parse(await readFile(join(root, 'package-lock.json'), 'utf8'))
  // The project itself has an empty key and is left out. `node_modules/a/node_modules/b` is
  // skipped too, as its last `node_modules` isn't at 0: it lies inside the folder of `a`.
  const folders = Object.entries(packages as Record<string, { dev?: boolean }>).flatMap(
    ([folder, { dev }]) =>
      folder && !dev && folder.lastIndexOf('node_modules') === 0 ? [folder] : [],
  )
  // A failed `stat` counts as not installed. The answers keep the order of `folders`, so the
  // filter below can match them by index.
  const there = await Promise.all(
    folders.map((folder) =>
      stat(join(root, folder)).then(
        () => true,
        () => false,
      ),
    ),
  )
  return folders.filter((_, at) => there[at])
}
