/*
 * Answers the page's requests about media: picking files to import, and playing or opening what
 * belongs to a session. For the latter the page sends only a reference; the path or link is read
 * from the session's record, and checked here before the platform gets it.
 */
import { realpath } from 'node:fs/promises'
import { ReadableError } from '../../core/base/errors'
import { bareExtension } from '../../core/reading/model/formats'
import { runResearch } from '../../core/records/run-research'
import { playedOf } from '../../core/sessions/media/player-copies'
import { MEDIA_EXTENSIONS } from '../../core/sessions/model/recording-formats'
import { pickerFor } from './file-pickers'
import type { Handlers } from './handler'

export const mediaHandlers: Handlers<'media'> = {
  async 'media:pick'({ app }, kind) {
    // An empty choice leaves `file` at null.
    const [file = null] = await app.platform.pickFiles(pickerFor(kind))
    return file
  },
  'media:pickMany': ({ app }, kind) => app.platform.pickFiles({ ...pickerFor(kind), many: true }),

  'media:awaited'({ app, workspace }, files) {
    workspace() // files for the one before were told as it closed
    app.unfinishedImports.setAwaited(files)
  },

  async 'media:playable'({ app, workspace }, ref, last) {
    const session = await runResearch(workspace(), 'readSession', ref)
    const { recording } = session
    // No recording to play here is an ordinary answer, not an error, and no copy is asked for.
    if (!recording || recording.missing || recording.place !== 'here') return null
    return app.copies.playable(await playedOf(workspace(), session), last)
  },
  async 'media:openRecording'({ app, workspace }, ref) {
    const { recording } = await runResearch(workspace(), 'readSession', ref)
    if (!recording) return
    if (recording.leadsOut) throw new ReadableError(recording.leadsOut)
    // Links are resolved before the extension is checked, so `link.mp4` leading to `talk.command`
    // counts as a `.command` file. If that fails, the recorded path is used.
    const file = await realpath(recording.absolutePath).catch(() => recording.absolutePath)
    // The path comes from a file that teammates write: anything else could be a program.
    if (!MEDIA_EXTENSIONS.includes(bareExtension(file))) return app.platform.showInFolder(file)
    // A failure to open comes back as text, not as an exception.
    const problem = await app.platform.openFile(file)
    if (problem) throw new ReadableError(problem)
  },
  async 'media:openRecordingLink'({ app, workspace }, ref) {
    const { transcriptOrigin } = await runResearch(workspace(), 'readSession', ref)
    const link = transcriptOrigin?.link
    // Any other scheme is dropped without an error.
    if (link && /^https:/i.test(link)) app.platform.openLink(link)
  },
}
