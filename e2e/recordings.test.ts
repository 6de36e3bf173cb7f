/*
 * Makes short recordings in several formats and checks what a Session's player says of them, which
 * time a Note written there gets, and what is left once the files are gone. In the first test one
 * page goes through five Sessions, and later steps build on earlier ones: the copies counted near
 * the end come from recordings shown before. The second test goes the other way and makes the
 * recording only after its Session was opened.
 */
import { readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeRecording, pictures, sound } from '../test/telling-recording'
import { openAsAgent, pressKeys, sharedApp } from './harness'

const open = sharedApp()
const H264 = ['-c:v', 'libx264', '-pix_fmt', 'yuv420p']

test('the player shows how long each recording is, and says what it can’t play of it', async () => {
  const folder = (name: string) => `studies/calls/sessions/${name.replace('.', '-')}`
  const names = ['dictated.mp3', 'browser.webm', 'camera.mp4', 'silent.mp4', 'old.m4a'] as const
  // The position in names gives the ID, and show relies on it: dictated.mp3 is S01 in the folder
  // dictated-mp3, old.m4a is S05.
  const sessions = names.map((name, at) => [
    `${folder(name)}/session.yaml`,
    `id: S0${at + 1}\nname: ${name}\nrecording: { file: ${name}, kind: video }\n`,
  ])
  const { page, root, home, read } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
    ...Object.fromEntries(sessions),
  })
  const make = (name: (typeof names)[number], ...args: string[]) =>
    makeRecording(join(root, folder(name), name), ...args)
  // Ten silent and ten loud seconds, which a player takes for 33.
  await make(
    'dictated.mp3',
    ...[...sound(20, 'gte(t,10)*(random(0)-0.5)'), '-ar', '44100', '-q:a', '2'],
    ...['-write_xing', '0', '-id3v2_version', '0'],
  )
  // Written as a live stream, the file doesn't state its length up front, yet 0:04 must be shown
  // for it.
  const webm = ['-c:v', 'libvpx', '-c:a', 'libopus', '-live', '1']
  await make('browser.webm', ...pictures(4), ...sound(4), ...webm)
  // First a picture that plays with sound that doesn't, then a picture without any sound, then
  // sound alone that doesn't play at all: the player must tell these three apart.
  await make('camera.mp4', ...pictures(4), ...sound(4), ...H264, '-c:a', 'ac3')
  await make('silent.mp4', ...pictures(4), ...H264)
  await make('old.m4a', ...sound(4), '-c:a', 'alac')

  /** Opens a Session, and tells what its player says beside the picture. */
  const player = '.qm-view:not([hidden]) .qm-session-stage'
  // Gives an empty text both when nothing matches and when the match says nothing.
  const say = (what: string) =>
    page.$$eval(`${player} ${what}`, (all) => all.map((each) => each.textContent).join())
  const show = async (name: (typeof names)[number], time = 0) => {
    const ref = `S0${names.indexOf(name) + 1}`
    await openAsAgent(page, { view: { id: 'research.session', ref, title: name }, at: { time } })
    await page.waitForSelector(`.qm-view:not([hidden]) h1 ::-p-text(${name})`)
  }
  const play = async () => {
    await page.locator(`${player} [aria-label=Play]`).click()
    const video = await page.waitForSelector(`${player} video`)
    await expect
      .poll(() => video!.evaluate((video) => (video as HTMLVideoElement).ended))
      .toBe(true)
  }
  await show('dictated.mp3')
  await expect.poll(() => say('.qm-player-time')).toBe('0:00 / 0:20')
  await show('browser.webm')
  await expect.poll(() => say('.qm-player-time')).toBe('0:00 / 0:04')
  await show('camera.mp4')
  await play()
  expect(await say('[role=status] span')).toBe(
    "The sound of this recording can't be played in the app.",
  )
  await show('silent.mp4')
  await play()
  expect(await say('[role=status]')).toBe('')

  // Where nothing plays, a Note belongs to the moment that was asked for.
  await show('old.m4a', 3)
  await page.waitForSelector(`${player} [role=alert]`)
  await page.type('.qm-view:not([hidden]) [aria-label="New note"]', 'Here')
  await page.keyboard.press('Enter')
  // Until the first Note is saved there may be no such file; that counts as empty, so that polling
  // goes on.
  const notes = () => read(`${folder('old.m4a')}/notes.yaml`).catch(() => '')
  await expect.poll(notes).toContain('start: 3, end: 3')
  // Escape comes first, since in a text field ArrowLeft moves the caret.
  await pressKeys(page, 'Escape', 'ArrowLeft')
  await page.type('.qm-view:not([hidden]) [aria-label="New note"]', 'Before')
  await page.keyboard.press('Enter')
  await expect.poll(notes).toContain('start: 0, end: 0')

  // The copies that played go with their recordings.
  await show('camera.mp4', 2)
  const copies = () => readdir(join(home, 'data/played'))
  expect(await copies()).toHaveLength(4) // each with the path of its recording
  for (const name of names) await rm(join(root, folder(name), name))
  await expect.poll(copies).toEqual([])

  // Nor does a Note lose its moment with the drive that the recording was on.
  await page.waitForSelector(`${player} ::-p-text(The recording is missing)`)
  // The moment is the 2 that the Session was opened at, before its recording was deleted.
  await page.type('.qm-view:not([hidden]) [aria-label="New note"]', 'Gone')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => read(`${folder('camera.mp4')}/notes.yaml`).catch(() => ''))
    .toContain('start: 2,')
})

test('a linked recording plays once its drive is there again', async () => {
  const { page, home, write } = await open({
    '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}',
    'studies/calls/study.yaml': 'id: study-0123456789\nname: Calls\n',
  })
  const file = join(home, 'talk.mp3')
  // A JSON string is valid YAML too, so a path with backslashes or a colon comes through whole.
  const session = `id: S01\nname: Kim\nrecording: { path: ${JSON.stringify(file)}, kind: audio }\n`
  await write('studies/calls/sessions/kim/session.yaml', session)
  await openAsAgent(page, { view: { id: 'research.session', ref: 'S01', title: 'Kim' } })
  await page.waitForSelector('::-p-text(The recording is missing)')
  // Made only once the app has called it missing; the Session isn't opened again, so the page has
  // to find the file by itself.
  await makeRecording(file, ...sound(4))
  await page.waitForFunction(() => document.querySelector('video')?.readyState === 4)
})
