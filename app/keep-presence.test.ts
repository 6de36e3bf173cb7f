import { mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { presenceFile } from '../core/sharing/presence'
import { appWithoutWindow } from '../test/app-without-window'
import { touchIfHere } from './keep-presence'

test('teammates in a drive see who is here, until the window is left or the app ends', async () => {
  const { home, platform, app, window } = await appWithoutWindow()
  const drive = join(home, 'Library/CloudStorage/Dropbox')
  await mkdir(drive, { recursive: true })
  await window.request('app:setMe', [{ name: 'Ana', email: 'ana@example.com' }])
  await window.request('workspace:create', [drive, 'Team', null])
  const file = presenceFile(join(drive, 'Team'), app.presenceId!)
  const record = async () => JSON.parse(await readFile(file, 'utf8'))

  const idle = vi.spyOn(platform, 'idleSeconds').mockResolvedValue(300)
  await touchIfHere(app)
  await expect(record()).rejects.toThrow('ENOENT')
  idle.mockResolvedValue(299)
  const minimised = vi.spyOn(window, 'state').mockResolvedValue({ visible: true, minimised: true })
  await touchIfHere(app)
  await expect(record()).rejects.toThrow('ENOENT')
  minimised.mockRestore()
  await touchIfHere(app)
  expect(await record()).toMatchObject({ name: 'Ana', email: 'ana@example.com', view: '' })

  await window.request('app:setMe', [{ name: 'Ana Li', email: '' }])
  await vi.waitFor(async () => expect(await record()).toMatchObject({ name: 'Ana Li' }))
  await platform.end()
  expect(await readdir(join(drive, 'Team/.quillmoor/presence'))).toEqual([])
})
