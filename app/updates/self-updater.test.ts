/*
 * Runs SelfUpdater against a real HTTP server on this machine, with real archives, signatures and
 * shell launchers. Each test builds its own scene: `publish` puts a signed description and its
 * package into the map that the server reads, `start` makes an updater for a given version, and
 * `launched` runs the launcher and returns what it printed, which is the version that started. An
 * update shows up there after `outcome` has seen it downloaded and `atEnd` has installed it. Later
 * calls in a test build on the data folder that earlier ones left behind.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash, generateKeyPairSync, type KeyObject } from 'node:crypto'
import { mkdir, readdir, writeFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import type { UpdaterEvent } from '../platform/platform'
import { writeFileList } from './file-list'
import {
  BEFORE,
  CURRENT,
  FAILED_STARTS,
  LAUNCHER,
  launcherText,
  MACHINE_LACKS,
  PACKAGE_FOLDER,
} from './package-layout'
import { publicKeyText, type Release, releaseFile, THIS_MACHINE, writeRelease } from './release'
import { SelfUpdater } from './self-updater'
import { updateErrorText } from './update-failures'

const { privateKey } = generateKeyPairSync('ed25519')
const FILE = 'quillmoor.tar.gz'
/**
 * The server knows this buffer by identity, so putting it into the map asks for the stream below.
 * `shortText` gives up on that stream after 65,536 bytes.
 */
const ENDLESS = Buffer.from('version: 9.9.9 ')
async function* endless() {
  while (true) yield ENDLESS
}

/** An update server, and an app of version 1.2.0 that reads it. */
async function scene() {
  const home = await temporaryFolder('updates')
  const files = new Map<string, Buffer>()
  const served: string[] = []
  /** The answer breaks off in the middle. */
  let breaks = false
  // Every request is logged before the file is looked up, so `served` also holds names that got a
  // 404.
  const server = createServer(({ url = '' }, response) => {
    const name = url.slice('/feed/'.length)
    const file = files.get(name)
    served.push(name)
    // The reader hangs up on an endless answer, which makes the pipeline reject. Without the catch
    // that would be an unhandled rejection.
    if (file === ENDLESS) void pipeline(endless, response).catch(() => undefined)
    else if (file === undefined) response.writeHead(404).end()
    else if (breaks && name === FILE) {
      // The full length is announced but 20 bytes are sent before the socket is destroyed, so the
      // client can tell that the body was cut. Descriptions still arrive whole, as this holds for
      // the package's name alone.
      response.writeHead(200, { 'content-length': file.length })
      response.write(file.subarray(0, 20), () => response.destroy())
    } else response.end(file)
  })
  // Port 0 lets the system pick a free one, so scenes don't compete for a port.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())

  /** A package in small: its launcher says which version it is. */
  const publish = async (
    version: string,
    changed: Partial<Release> = {},
    key: KeyObject = privateKey,
    atStart = 'true',
  ) => {
    const launcher = join(home, version, PACKAGE_FOLDER, LAUNCHER)
    await mkdir(join(launcher, '..'), { recursive: true })
    // The launcher prints its version before it runs `atStart`, so even a release that fails at
    // once leaves a trace in the output. Without the executable mode it couldn't be started.
    await writeFile(launcher, `#!/bin/sh\necho ${version}\n${atStart}\n`, { mode: 0o755 })
    await writeFileList(join(home, version, PACKAGE_FOLDER))
    // With `-C` the paths in the archive begin at the package folder rather than at the temporary
    // one.
    const archive = execFileSync('tar', ['-cz', '-C', join(home, version), PACKAGE_FOLDER])
    const sha512 = createHash('sha512').update(archive).digest('hex')
    const release = { version, machine: THIS_MACHINE, file: FILE, size: archive.length, sha512 }
    files.set(FILE, archive)
    // `changed` is merged in before signing, so its signature is valid and the checks behind the
    // signature have to catch it. Each call replaces the package and description of the call
    // before.
    files.set(releaseFile(), Buffer.from(writeRelease({ ...release, ...changed }, key)))
  }
  const { port } = server.address() as AddressInfo
  const dataFolder = join(home, 'data')
  const start = (version = '1.2.0', folder = join(home, 'downloaded')) => {
    const updater = new SelfUpdater({
      version,
      folder,
      dataFolder,
      feed: `http://127.0.0.1:${port}/feed`,
      publicKey: publicKeyText(privateKey),
      quit: () => undefined,
    })
    const events: UpdaterEvent[] = []
    updater.onEvent((event) => events.push(event))
    /** The last event, or the text of the failure. */
    const outcome = async () => {
      try {
        // Rejects when the description can't be had or is refused. Once a version is announced,
        // `check` returns while the download goes on, and failures come as events instead.
        await updater.check()
        // `check` begins by telling `checking`, so the final event of an earlier round can't be
        // taken for the end of this one.
        await expect.poll(() => events.at(-1)?.type).toMatch(/^(not-available|downloaded|error)$/)
      } catch (error) {
        return updateErrorText(error)
      }
      const last = events.at(-1)
      return last?.type === 'error' ? updateErrorText(last.error) : last?.type
    }
    return { updater, events, outcome }
  }
  /** What starts when the researcher opens the app they downloaded. */
  const launched = async () => {
    const launcher = join(home, 'downloaded', LAUNCHER)
    await mkdir(join(launcher, '..'), { recursive: true })
    // The downloaded app is no real app here: the launcher's `exec` line becomes an echo, and the
    // rest of the script still decides which version starts.
    await writeFile(launcher, launcherText('1.2.0').replace(/^exec .*/m, 'echo 1.2.0'), {
      mode: 0o755,
    })
    return spawnSync(launcher, { env: { ...process.env, QUILLMOOR_DATA: dataFolder } })
      .stdout.toString()
      .trim()
  }
  const kept = () => readdir(join(dataFolder, 'updates', '1.2.0')).catch(() => [])
  return {
    home,
    files,
    served,
    publish,
    start,
    launched,
    kept,
    // `breaks` is a local that the request handler reads each time, so it takes a function to
    // change it from outside.
    breakOff: (on: boolean) => {
      breaks = on
    },
  }
}

test('a newer version is brought in the background and starts after the app has ended', async () => {
  const { home, publish, start, launched, served, kept } = await scene()
  // 1.10.0 is newer than 1.2.0 by its numbers, though as text it would sort before it.
  await publish('1.10.0')
  const first = start()
  expect(await first.outcome()).toBe('downloaded')
  // A set keeps the order of first appearance, so the number of progress events doesn't matter.
  const told = new Set(first.events.map(({ type }) => type))
  expect([...told]).toEqual(['checking', 'available', 'progress', 'downloaded'])
  // `atEnd` hasn't run, so the unpacked update isn't installed yet.
  expect(await launched()).toBe('1.2.0')

  // Ended by force, it installed nothing: the next start has it at once.
  const second = start()
  expect(await second.outcome()).toBe('downloaded')
  // The second round asks for the description alone: the package was already unpacked.
  expect(served).toEqual([releaseFile(), FILE, releaseFile()])
  second.updater.atEnd()
  expect(await launched()).toBe('1.10.0')

  await publish('1.11.0')
  // The outer folder is named after the version that was downloaded by hand, the inner one after
  // the update.
  const updated = join(home, 'data/updates/1.2.0/1.10.0', PACKAGE_FOLDER)
  const third = start('1.10.0', updated)
  await third.outcome()
  third.updater.atEnd()
  expect(await launched()).toBe('1.11.0')
  // Until its window has been there, the version before may have to start again.
  const fourth = start('1.11.0', updated.replace('1.10.0', '1.11.0'))
  await fourth.outcome()
  expect(await kept()).toEqual(['1.10.0', '1.11.0', BEFORE, CURRENT])
  // `check` is what calls `removeOthers`, so another round has to follow before the folder is read
  // again.
  fourth.updater.cameUp()
  await fourth.outcome()
  expect(await kept()).toEqual(['1.11.0', CURRENT])
})

test('a release that doesn’t come up gives way to the version before, once and for all', async () => {
  const { home, publish, start, launched, kept } = await scene()
  const folderOf = (version: string) => join(home, 'data/updates/1.2.0', version, PACKAGE_FOLDER)
  const update = async (from: ReturnType<typeof start>) => {
    expect(await from.outcome()).toBe('downloaded')
    from.updater.atEnd()
  }
  await publish('1.3.0')
  await update(start())
  expect(await launched()).toBe('1.3.0')
  const good = start('1.3.0', folderOf('1.3.0'))
  good.updater.cameUp()

  await publish('1.4.0', {}, privateKey, `exit ${MACHINE_LACKS}`)
  await update(good)
  // Without a browser no version comes up.
  for (let time = 0; time < 4; time++) expect(await launched()).toBe('1.4.0')
  expect(await kept()).not.toContain(FAILED_STARTS)

  await publish('1.5.0', {}, privateKey, 'exit 1')
  await update(start('1.3.0', folderOf('1.3.0')))
  // One launch printed both lines: 1.5.0 ran, exited with 1, and the version before took over.
  expect(await launched()).toBe('1.5.0\n1.3.0')
  expect(await launched()).toBe('1.3.0')
  const back = start('1.3.0', folderOf('1.3.0'))
  back.updater.cameUp()
  expect(await launched()).toBe('1.3.0')
  // 1.5.0 is still on the server and newer than 1.3.0, but `hasFailed` keeps it from being
  // offered.
  expect(await back.outcome()).toBe('not-available')

  // It hangs, and somebody ends it each time.
  await publish('1.6.0')
  await update(back)
  // The script ends normally, but nobody calls `cameUp` for 1.6.0. Three such starts are let
  // through, and the fourth goes back to 1.3.0.
  for (let time = 0; time < 3; time++) expect(await launched()).toBe('1.6.0')
  expect(await launched()).toBe('1.3.0')
})

test('an unpacked update that lost something is brought again', async () => {
  const { home, publish, start, served, launched } = await scene()
  await publish('1.3.0')
  await start().outcome()
  // The update was unpacked but not installed. Emptying its launcher must make `has` refuse it, or
  // the package would be served just once.
  await writeFile(join(home, 'data/updates/1.2.0/1.3.0', PACKAGE_FOLDER, LAUNCHER), '')
  const { updater, outcome } = start()
  expect(await outcome()).toBe('downloaded')
  expect(served.filter((name) => name === FILE)).toHaveLength(2)
  updater.atEnd()
  expect(await launched()).toBe('1.3.0')
})

/**
 * A wrong signature and a wrong checksum both end in this text, so the rows below don't tell which
 * check refused.
 */
const UNVERIFIED = 'The update downloaded but couldn’t be verified, so it wasn’t installed.'
type Scene = Awaited<ReturnType<typeof scene>>

test.each<[what: string, serve: (scene: Scene) => Promise<unknown>, outcome: string]>([
  ['an older version', ({ publish }) => publish('1.1.9'), 'not-available'],
  ['the same version', ({ publish }) => publish('1.2.0'), 'not-available'],
  [
    'an old package under a new number',
    async ({ publish, files }) => {
      await publish('1.1.9')
      const told = String(files.get(releaseFile()))
      // The number is changed after signing. 1.3.0 would be wanted by an app of version 1.2.0, so
      // the signature is what stops it.
      files.set(releaseFile(), Buffer.from(told.replace('1.1.9', '1.3.0')))
    },
    UNVERIFIED,
  ],
  [
    'a package changed on its way',
    async ({ publish, files }) => {
      await publish('1.3.0')
      const changed = Buffer.from(files.get(FILE) ?? '')
      // One flipped bit leaves the size as it was, so the checksum has to notice. The buffer is a
      // copy of the one being served.
      changed[40] = (changed[40] ?? 0) ^ 1
      files.set(FILE, changed)
    },
    UNVERIFIED,
  ],
  [
    'somebody else’s signature',
    ({ publish }) => publish('1.3.0', {}, generateKeyPairSync('ed25519').privateKey),
    UNVERIFIED,
  ],
  [
    'a package for other machines',
    ({ publish }) => publish('1.3.0', { machine: 'other-x64' }),
    UNVERIFIED,
  ],
  [
    'a file from elsewhere',
    ({ publish }) => publish('1.3.0', { file: 'http://127.0.0.1:1/x' }),
    UNVERIFIED,
  ],
  [
    'what the disk has no room for',
    ({ publish }) => publish('1.3.0', { size: 1e15 }),
    'There isn’t enough disk space to download the update.',
  ],
  [
    'no description',
    async () => undefined,
    'The update server has no update information right now.',
  ],
  [
    'a description that never ends',
    async ({ files }) => files.set(releaseFile(), ENDLESS),
    'The update server has no update information right now.',
  ],
  [
    'a sign-in page',
    async ({ files }) => files.set(releaseFile(), Buffer.from('<html><p>Sign in</p></html>')),
    'The update server has no update information right now.',
  ],
])('%s is not installed', async (_, serve, outcome) => {
  const all = await scene()
  await serve(all)
  const { updater, outcome: found } = all.start()
  expect(await found()).toBe(outcome)
  // `waiting` is set once a package is unpacked, so here `atEnd` has nothing to install.
  updater.atEnd()
  expect(await all.launched()).toBe('1.2.0')
})

test('a folder that can’t be written is named', async () => {
  const { home, publish, start } = await scene()
  await publish('1.3.0')
  await mkdir(join(home, 'data'))
  // An empty file stands where the updates folder belongs, so no folder can be made below it.
  await writeFile(join(home, 'data/updates'), '')
  expect(await start().outcome()).toContain(`can’t be kept in ${home}/data/updates`)
})

test('a download that broke off leaves the app as it is, and the next check ends it', async () => {
  const { publish, start, launched, breakOff } = await scene()
  await publish('1.3.0')
  breakOff(true)
  const { updater, outcome } = start()
  expect(await outcome()).toBe('Couldn’t reach the update server. Check that this Mac is online.')
  updater.atEnd()
  expect(await launched()).toBe('1.2.0')
  breakOff(false)
  // The same updater tries again: a broken download doesn't mark the version as failed.
  expect(await outcome()).toBe('downloaded')
  updater.atEnd()
  expect(await launched()).toBe('1.3.0')
})
