/*
 * Builds two packages, 7.0.0 and 7.1.0, starts the first through its launcher and follows its
 * update until the second one runs. A server on this machine is the feed; it stops halfway through
 * an archive until `send` is called, so that the progress can be seen. The app that comes up after
 * the restart isn't the one the harness started, so `endOther` has to find it through the data
 * folder.
 */
import { execFileSync } from 'node:child_process'
import { generateKeyPairSync } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdtemp, readFile, readlink, rm, symlink } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test } from 'vitest'
import { CAME_UP, LAUNCHER, PACKAGE_FOLDER } from '../app/updates/package-layout'
// @ts-expect-error a script without types
import { builtFiles } from '../scripts/is-built.js'
// @ts-expect-error a script without types
import { buildPackager } from '../scripts/package/build-packager.js'
import type { makePackage } from '../scripts/package/make-package'
import { pageBehind, startApp } from './harness'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Serves a folder, and its packages only when told to. */
async function serve(folder: string) {
  // The promise runs its function at once, so by the time `serve` returns, `send` is the real one.
  let send = () => {}
  const sent = new Promise<void>((resolve) => {
    send = resolve
  })
  const server = createServer(async ({ url = '' }, response) => {
    const file = await readFile(join(folder, url)).catch(() => null)
    if (!file) return response.writeHead(404).end()
    if (!url.endsWith('.gz')) return response.end(file)
    // The full length goes out first, so that a percentage can be worked out from half the bytes.
    // For an odd length such as 5, `subarray` cuts 2.5 down to 2 in both calls, so no byte is lost
    // or sent twice.
    response.writeHead(200, { 'content-length': file.length })
    response.write(file.subarray(0, file.length / 2))
    await sent
    response.end(file.subarray(file.length / 2))
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  return { feed: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, send }
}

/** Ends the app that started by itself, through its browser. */
async function endOther(data: string): Promise<void> {
  const browser = await readlink(join(data, 'window', 'SingletonLock')).catch(() => '')
  // The lock is a link to a name that ends in the process id: "my-host-4242" gives 4242. Without
  // the link the result is 0, which must be skipped, as `process.kill(0)` would signal the whole
  // process group, this test included.
  const id = Number(browser.split('-').at(-1))
  if (id) process.kill(id)
  await expect.poll(() => existsSync(join(data, 'window.sock'))).toBe(false)
}

test('a package downloads the next version, and restarts into it with its Workspace open', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'quillmoor-packages-'))
  onTestFinished(() => rm(folder, { recursive: true, force: true }))
  // The packages need the address of the feed, so the server starts before its folder exists.
  // Until then it answers 404.
  const { feed, send } = await serve(join(folder, 'next'))
  const { privateKey } = generateKeyPairSync('ed25519')
  const packager: { makePackage: typeof makePackage } = await buildPackager()
  const make = (version: string, out: string) =>
    packager.makePackage({
      root,
      files: builtFiles(),
      out: join(folder, out),
      version,
      feed,
      privateKey,
      // Node and the npm packages are the same in both, and large.
      bring: symlink,
    })
  const [first] = await Promise.all([make('7.0.0', 'first'), make('7.1.0', 'next')])
  execFileSync('tar', ['-xzf', first.archive, '-C', folder])

  const launcher = join(folder, PACKAGE_FOLDER, LAUNCHER)
  const app = await startApp({ launcher, files: { 'notes.md': 'First thoughts' } })
  const data = join(app.home, 'data')
  // The second app goes first, as it uses the same data folder.
  onTestFinished(async () => {
    await endOther(data)
    await app.quit()
  })
  const { page } = app
  const line = (of: Page) => of.$eval('#settings-updates [role=status]', (each) => each.textContent)
  await page.locator('button ::-p-text(Settings)').click()
  await page.locator('#settings-updates').wait()
  await expect.poll(() => line(page)).toMatch(/^Downloading 7\.1\.0 \d+%…/)
  await app.picture('update-downloading')
  send()
  await expect.poll(() => line(page)).toMatch(/^Ready: restart to update to 7\.1\.0\./)
  await app.picture('update-ready')

  const port = join(data, 'window', 'DevToolsActivePort')
  // The first browser left its port here. With the file gone, `pageBehind` can only find the one
  // written after the restart.
  await rm(port)
  await page.locator('button ::-p-text(Restart now)').click()
  const next = await pageBehind(port)
  await expect
    .poll(() => next.evaluate(() => quillmoor.updates.view()))
    .toMatchObject({ current: '7.1.0', state: { status: 'up-to-date' } })
  await next.waitForFunction(async () => (await quillmoor.workspace.current()) !== null)
  // Without this sign the launcher would take it for a release that hangs, and end it.
  await expect.poll(() => existsSync(join(data, 'updates/7.0.0/7.1.0', CAME_UP))).toBe(true)
})
