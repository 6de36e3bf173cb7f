/*
 * Follows one presence file in a shared drive: it is missing while the researcher is idle or the
 * window minimised, appears once neither holds, takes on a changed name, and goes when the
 * Workspace is left. The test moves the minutes by hand and reads the file as a teammate's machine
 * would.
 */
import { mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { presenceId } from '../core/sharing/identity'
import { appWithoutWindow } from '../test/app-without-window'

test('teammates in a drive see who is here, until the window is left or the app ends', async () => {
  const { home, dataFolder, platform, app, window } = await appWithoutWindow()
  const drive = join(home, 'Library/CloudStorage/Dropbox')
  await mkdir(drive, { recursive: true })
  await window.request('app:setMe', [{ name: 'Ana', email: 'ana@example.com' }])
  // Only intervals are faked, because expect.poll needs real timeouts to try again.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const aMinuteLater = () => vi.advanceTimersByTimeAsync(60_000)
  try {
    await window.request('workspace:create', [drive, 'Team', null])
    const name = `${await presenceId(dataFolder)}.json`
    const file = join(drive, 'Team/.quillmoor/presence', name)
    const record = async () => JSON.parse(await readFile(file, 'utf8'))

    const idle = vi.spyOn(platform, 'idleSeconds').mockResolvedValue(300)
    // 300 idle seconds already count as away, since isHere asks for less than 300. With 299 next,
    // the minimised window alone keeps the file from being written.
    await aMinuteLater()
    idle.mockResolvedValue(299)
    const state = { visible: true, minimised: true }
    const minimised = vi.spyOn(window, 'state').mockResolvedValue(state)
    await aMinuteLater()
    await expect(record()).rejects.toThrow('ENOENT')
    minimised.mockRestore()
    await aMinuteLater()
    // Moving the timers doesn't wait for the disk, hence the poll.
    await expect.poll(record).toMatchObject({ name: 'Ana', email: 'ana@example.com', view: '' })

    await window.request('app:setMe', [{ name: 'Ana Li', email: '' }])
    await expect.poll(() => record()).toMatchObject({ name: 'Ana Li' })
    app.workspace?.leaveAtOnce()
    // Read straight after a call that isn't awaited, so the file has to be gone at once.
    expect(await readdir(join(drive, 'Team/.quillmoor/presence'))).toEqual([])
  } finally {
    vi.useRealTimers()
  }
  await platform.end()
})
