import { mkdtemp, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { createChromiumPlatform } from '../app/platform/chromium'
import type { AppWindow, Menu, MenuItem, Platform } from '../app/platform/platform'
import { pageBehind } from './harness'

let home: string
let platform: Platform
let window: AppWindow
let page: Page
let acts: string[] = []

const act = (label: string, key?: string): MenuItem => ({
  label,
  key,
  click: () => void acts.push(label),
})

const menus: Menu[] = [
  { label: 'Quillmoor', items: [{ standard: 'about' }, { standard: 'services' }] },
  {
    label: 'File',
    items: [
      act('New Workspace…', 'Cmd+Shift+N'),
      act('Open Folder…', 'Cmd+O'),
      { label: 'Open Recent', submenu: [{ label: 'No recent Workspaces', disabled: true }] },
      { separator: true },
      act('Save', 'Cmd+S'),
      act('Close Tab', 'Cmd+W'),
    ],
  },
  {
    label: 'Edit',
    items: [act('Undo', 'Cmd+Z'), { standard: 'copy' }, { standard: 'paste' }],
  },
  {
    label: 'Go',
    items: [
      { label: 'Places', submenu: [act('Home', 'Cmd+1'), act('Studies', 'Cmd+2')] },
      act('Back', 'Cmd+['),
    ],
  },
]

beforeAll(async () => {
  home = await realpath(await mkdtemp(join(tmpdir(), 'quillmoor-desktop-')))
  platform = createChromiumPlatform({
    folder: fileURLToPath(new URL('..', import.meta.url)),
    version: '1.0.0',
    dataFolder: home,
    headless: true,
    env: { ...process.env, QUILLMOOR_DEBUGGING_PORT: '0' },
  })
  platform.setMenuBar(menus)
  window = await platform.createWindow({
    width: 1440,
    height: 900,
    minimum: { width: 900, height: 560 },
    title: 'Quillmoor',
    background: { light: '#fff', dark: '#000' },
    page: null,
    allows: () => false,
  })
  await window.load()
  page = await pageBehind(join(home, 'window', 'DevToolsActivePort'))
  await page.waitForSelector('[role="menubar"] button')
})
afterAll(async () => {
  const closed = new Promise<void>((resolve) => window.onClosed(resolve))
  window.close()
  await closed
  await rm(home, { recursive: true, force: true, maxRetries: 5 })
})
beforeEach(() => {
  acts = []
})

test.each([
  ['F10, right, down, return', ['F10', 'ArrowRight', 'ArrowDown', 'Enter'], 'Open Folder…'],
])('menu by keyboard: %s', async (_, keys, expected) => {
  for (const key of keys) await page.keyboard.press(key as 'Enter')
  await expect.poll(() => acts).toEqual([expected])
  expect(await page.$('.qm-menu')).toBeNull()
})
