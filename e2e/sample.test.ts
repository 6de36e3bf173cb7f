/*
 * Opens the sample from the start screen and plays one recording inside the page, so that loading,
 * seeking and playing are tried through the app's own media scheme.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './harness'

test('the start screen opens the sample, and its recordings play from any place', async () => {
  const { page, quit } = await startApp()
  onTestFinished(quit)
  await page.locator('::-p-text(Try the sample Study)').click()
  await page.waitForSelector('::-p-text(Why teams stall in onboarding)')
  const played = await page.evaluate(async () => {
    const video = document.createElement('video')
    // Called right after the step that sets an event off: the browser fires it later, so the
    // listener is there in time, and an error ends the wait.
    const next = (event: string) =>
      new Promise((resolve, reject) => {
        video.addEventListener(event, resolve, { once: true })
        video.addEventListener('error', () => reject(video.error), { once: true })
      })
    video.muted = true
    video.src = 'quillmoor-media://recording/S02'
    await next('loadedmetadata')
    video.currentTime = 40
    await next('seeked')
    await video.play()
    await next('timeupdate')
    return { at: video.currentTime, width: video.videoWidth }
  })
  expect(played.width).toBe(1280)
  expect(played.at).toBeGreaterThanOrEqual(40)
})
