/*
 * Checks what the player is answered, from a single file up to a whole address. A ten-byte file is
 * asked for under different Range headers through `fileResponse`, then addresses go through
 * `serveMedia` against a temporary Workspace on disk. Bodies can be streams that open their file
 * only when read, so both tests drain them with `textOf` before comparing.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { type ClipSource, fileResponse, type MediaAnswer, serveMedia } from './media-scheme'

/**
 * A null body reads as empty text. Bytes must not come here, since iterating them yields numbers;
 * `ask` prints those itself.
 */
async function textOf({ body }: MediaAnswer): Promise<string> {
  if (typeof body === 'string') return body
  const pieces: Uint8Array[] = []
  for await (const piece of body ?? []) pieces.push(piece as Uint8Array)
  return Buffer.concat(pieces).toString()
}

// Columns are the header, the status, the content-range without its unit, and the body. Of ten
// bytes, `bytes=8-5000` ends at min(5000, 9) = 9 and `bytes=-2` starts at 10 - 2 = 8. `bytes=-`
// counts as the last 0 bytes, so it starts at 10, past the end: 416.
test.each([
  [null, 200, undefined, 'abcdefghij'],
  ['bytes=0-', 206, '0-9/10', 'abcdefghij'],
  ['bytes=2-3', 206, '2-3/10', 'cd'],
  ['bytes=8-5000', 206, '8-9/10', 'ij'],
  ['bytes=-2', 206, '8-9/10', 'ij'],
  ['bytes=-2000', 206, '0-9/10', 'abcdefghij'],
  ['bytes=10-', 416, '*/10', ''],
  ['bytes=5-1', 416, '*/10', ''],
  ['bytes=-', 416, '*/10', ''],
  ['bytes=0-1,5-6', 416, '*/10', ''],
  ['items=0-1', 416, '*/10', ''],
])('range %s', async (range, status, content, text) => {
  const file = join(await temporaryFolder('media'), 'a.MOV')
  await writeFile(file, 'abcdefghij')
  const answer = await fileResponse(file, range)
  expect(answer.status).toBe(status)
  expect(answer.headers['content-range']).toBe(content && `bytes ${content}`)
  if (status < 400) expect(answer.headers['content-type']).toBe('video/mp4')
  expect(await textOf(answer)).toBe(text)
})

test('recordings and clips of the open Workspace are served by their address', async () => {
  const folder = 'studies/a/sessions/ana'
  const { workspace, root } = await temporaryWorkspace({
    files: {
      [`${folder}/session.yaml`]: 'id: S01\nrecording: { file: recording.mp3 }\n',
      [`${folder}/recording.mp3`]: 'sound',
    },
  })
  // A clip is just its Note's id here, and its picture is the colour's own text, so the answer
  // shows which colour arrived.
  const clips: ClipSource<string> = {
    clipOf: async (_, note) => (note === 'note-1' ? note : null),
    file: async () => join(root, folder, 'recording.mp3'),
    picture: async (_, colour) => Buffer.from(colour),
  }
  const ask = async (path: string, open: typeof workspace | null = workspace) => {
    const request = { url: `quillmoor-media://${path}`, range: null }
    const answer = await serveMedia(open, request, clips as ClipSource)
    return `${answer.status} ${answer.body instanceof Uint8Array ? answer.body : await textOf(answer)}`
  }
  expect(await ask('recording/S01')).toBe('200 sound')
  expect(await ask(`recording/${encodeURIComponent(folder)}`)).toBe('200 sound')
  expect(await ask('recording/S01', null)).toBe('404 Not found')
  expect(await ask('recording/S02')).toBe('404 Not found')
  expect(await ask('recording/%E0%A4%A')).toBe('404 Not found')
  expect(await ask('other/S01')).toBe('404 Not found')
  expect(await ask('clip/note-1')).toBe('200 sound')
  expect(await ask('clip/note-2')).toBe('404 Not found')
  expect(await ask('clip/note-1/waveform?colour=%23C0392B')).toBe('200 #C0392B')
  expect(await ask('clip/note-1/waveform')).toBe('200 #2b4c7e')
})
