/*
 * Runs the import helpers on real files and links in temporary folders. The path checks are plain
 * calls that return or throw, while moving in and taking away go through a Workspace, so that
 * going back and undoing can be tried as well.
 */
import { symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { fileState } from '../system/file-state'
import {
  checkImportPath,
  insideWorkspace,
  moveIn,
  refuseLinkOut,
  takeOriginal,
} from './import-source'

test('only a file of the Workspace can be moved into a Study', async () => {
  const { workspace, root } = await temporaryWorkspace()
  expect(insideWorkspace(workspace, join(root, 'a/../call.mp4'))).toBe('call.mp4')
  // The root itself, a sibling whose name begins with the root's, and a file one level up.
  // Comparing plain text prefixes would let the second one in.
  for (const path of [root, `${root}-2/call.mp4`, join(root, '../call.mp4')]) {
    expect(() => insideWorkspace(workspace, path)).toThrow(
      `Only a file in the Workspace can be moved into a Study: ${path}`,
    )
  }
  expect(checkImportPath('/a/./b')).toBe('/a/b')
  expect(() => checkImportPath('a/b')).toThrow('Expected an absolute path: a/b')
})

test('a picked file that leads out of its folder is told as the link that it is', async () => {
  const [home, sent] = [await temporaryFolder(), await temporaryFolder()]
  await writeFile(join(home, 'id_rsa'), 'secret')
  await writeFile(join(sent, 'talk.txt'), 'Hello')
  // This link leaves its folder; the next one names a file beside itself and has to pass.
  await symlink(join(home, 'id_rsa'), join(sent, 'field notes.txt'))
  await symlink('talk.txt', join(sent, 'latest.txt'))
  await symlink(sent, join(home, 'Dropbox')) // as drives are on macOS
  // By way of `Dropbox` the folder's own path contains a link. File and folder are both resolved
  // before they are compared, so `latest.txt` passes on either way.
  for (const folder of [sent, join(home, 'Dropbox')]) {
    await refuseLinkOut(join(folder, 'latest.txt'))
    await expect(refuseLinkOut(join(folder, 'field notes.txt'))).rejects.toThrow(
      `field notes.txt is a link to ${join(home, 'id_rsa')}. Choose that file itself.`,
    )
  }
})

test('what was taken in can go back, whatever its type', async () => {
  const { workspace, root, read, write } = await temporaryWorkspace({
    files: { 'call.mp4': 'call', 'talk.docx': 'talk' },
  })
  const back = await moveIn(workspace, 'call.mp4', 'studies/a/recording.mp4')
  await back()
  // Nothing is left to move back by now, and the call must still resolve.
  await back()
  expect(await read('call.mp4')).toBe('call')
  await takeOriginal(workspace, join(root, 'talk.docx'))
  // The file is already gone, which counts as success.
  await takeOriginal(workspace, join(root, 'talk.docx'))
  const [entry] = await workspace.history.list()
  await workspace.undo(entry!.id)
  expect(await read('talk.docx')).toBe('talk')

  // Taken before the write below, so it no longer matches and `takeOriginal` returns without
  // removing anything.
  const before = fileState(join(root, 'talk.docx'))
  await write('talk.docx', 'newer talk')
  await takeOriginal(workspace, join(root, 'talk.docx'), before)
  expect(await read('talk.docx')).toBe('newer talk')
})
