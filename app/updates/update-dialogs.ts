/*
 * Holds the conversations around an update that go through `platform.ask`: a release that didn't
 * start, a restart that may first need a move to Applications, and a check chosen from the menu.
 * They read the state from the update service and leave the work to it or to the updater.
 */
import { dirname } from 'node:path'
import { messageOf } from '../../core/base/errors'
import type { App } from '../app'
import { updateStatusText } from '../bridge/channels/update-status'

/** The launcher went back to this version, which says so. */
export async function tellFailedUpdate({ platform }: App, failed: string): Promise<void> {
  await platform.ask(
    {
      kind: 'warning',
      message: `Quillmoor ${failed} didn’t start`,
      detail: `So Quillmoor ${platform.life.version} has opened in its place. Your research is as it was. Quillmoor ${failed} won’t be installed again; the next version will.`,
    },
    { window: false },
  )
}

/** Installs what is ready. A disk image can't be changed: from there the app moves first. */
export async function restartToUpdate({ platform, updates, window }: App): Promise<void> {
  const { updater } = platform
  if (!updates.ready || !updater) return
  // Three steps up from the executable: `/Volumes/Quillmoor/Quillmoor.app/Contents/MacOS/node`
  // gives `/Volumes/Quillmoor/Quillmoor.app`. The second path below is where macOS runs a
  // quarantined app from a read-only place.
  const bundle = dirname(dirname(dirname(platform.life.executable)))
  const onDiskImage = bundle.startsWith('/Volumes/') || bundle.includes('/AppTranslocation/')
  if (updater.inApplications() || !onDiskImage) return updates.restart()
  const answer = await platform.ask(
    {
      kind: 'info',
      message: 'Move Quillmoor to Applications to update',
      detail:
        "Quillmoor is running from its disk image, which macOS can't change. Move it to Applications and it starts again from there; then choose Restart now to install the update.",
      buttons: ['Move to Applications', 'Cancel'],
      defaultButton: 0,
      cancelButton: 1,
    },
    { window: window !== null },
  )
  // The answer is an index into `buttons`, so everything but 0 leaves the app as it is.
  if (answer !== 0) return
  try {
    // On success the updater quits the app, and the update has to be looked for again after the
    // move.
    await updater.moveToApplications()
  } catch (problem) {
    await platform.ask(
      {
        kind: 'warning',
        message: "Couldn't move Quillmoor to Applications",
        detail: `Drag Quillmoor from the disk image into Applications, open it from there and choose Restart now.\n\n${messageOf(problem)}`,
      },
      { window: false },
    )
  }
}

/** Settings shows the outcome; without a Workspace there are none, so a box does. */
export async function checkForUpdatesFromMenu(app: App): Promise<void> {
  if (app.workspace) {
    // Settings is opened first, so it can show the check while it runs.
    app.push('menu:command', 'updates.open')
    await app.updates.check()
    return
  }
  // This waits for the check, not for the download, so the box may say that a version is still on
  // its way.
  const view = await app.updates.check()
  await app.platform.ask(
    {
      kind: 'info',
      message: 'Updates',
      detail: `Quillmoor ${view.current}. ${updateStatusText(view)}`,
    },
    { window: app.window !== null },
  )
}
