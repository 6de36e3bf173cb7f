/*
 * Checks what a package for macOS needs: that its programs are found for signing, that signing
 * keeps its file list valid, and that its property list and icon hold what the system reads. The
 * first two tests build small bundles in temporary folders; the last reads the real icon.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { about, programsIn } from '../../scripts/package/mac'
import { macIcon } from '../../scripts/package/mac-icon'
import { temporaryFolder } from '../../test/temporary-workspace'
import { isWholePackage, writeFileList } from './file-list'
import { APP_FILES } from './package-layout'

test('every program for macOS is found to be signed, whatever its name', async () => {
  const bundle = await temporaryFolder('bundle')
  // The contents are in hex. The first two begin with the marks of a 64-bit Mach-O file and of a
  // universal one; the others are plain text and an empty file, which must not be taken for a
  // program even though its name ends in .node.
  const files = {
    'Contents/MacOS/node': 'cffaedfe07000001',
    'Contents/Resources/app/trash/macos-trash': 'cafebabe00000002',
    'Contents/Resources/app/dist/main.js': Buffer.from('import a').toString('hex'),
    'Contents/Resources/app/empty.node': '',
  }
  for (const [file, bytes] of Object.entries(files)) {
    await mkdir(join(bundle, file, '..'), { recursive: true })
    await writeFile(join(bundle, file), Buffer.from(bytes, 'hex'))
  }
  // The expected order is that of the keys above, so the two programs have to stay first.
  expect(await programsIn(bundle)).toEqual(Object.keys(files).slice(0, 2))
})

test('a signature of the whole app leaves its list of files true', async () => {
  const bundle = await temporaryFolder('bundle')
  const write = async (file: string, text: string) => {
    await mkdir(join(bundle, file, '..'), { recursive: true })
    await writeFile(join(bundle, file), text)
  }
  const [launcher, node] = ['Contents/MacOS/Quillmoor', 'Contents/MacOS/node']
  for (const file of [launcher, node, join(APP_FILES, 'main.js')]) await write(file, 'a')
  await writeFileList(bundle)
  // Signing changes the launcher and adds the signature's folder. Both are left out of the list,
  // so neither may spoil it.
  for (const file of [launcher, 'Contents/_CodeSignature/CodeResources'])
    await write(file, 'signed')
  expect(await isWholePackage(bundle)).toBe(true)
  // Node's own file is on the list, and one changed byte gives it another hash.
  await write(node, 'b')
  expect(await isWholePackage(bundle)).toBe(false)
})

test('the app tells macOS its icon, its oldest system, and that it needs no place in the Dock', async () => {
  for (const key of ['CFBundleIconFile', 'LSMinimumSystemVersion', 'LSUIElement'])
    expect(about('1.0.0')).toContain(`<key>${key}</key>`)
  const icon = await macIcon(
    fileURLToPath(new URL('../../resources/icons/quillmoor.svg', import.meta.url)),
  )
  // An icns file starts with its name and then its whole length, in big-endian order, these 8
  // bytes included.
  expect([icon.toString('latin1', 0, 4), icon.readUInt32BE(4)]).toEqual(['icns', icon.length])
  // In a PNG, 8 bytes of signature, 4 of length and 4 of chunk name come before the width. A
  // picture's length counts its own 8-byte head, so adding it leads straight to the next one.
  const widths: number[] = []
  // Each picture: its name and length, then a PNG, which tells its width at byte 16.
  for (let at = 8; at < icon.length; at += icon.readUInt32BE(at + 4))
    widths.push(icon.readUInt32BE(at + 8 + 16))
  expect(widths).toEqual([16, 32, 64, 128, 256, 512, 1024])
})
