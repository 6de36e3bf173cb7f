import { lstat, open, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileList } from '../../app/updates/file-list'
import { LAUNCHER } from '../../app/updates/package-layout'
import { runProgram } from '../../core/system/run-program'
import { macIcon } from './mac-icon'

const ICON = 'Quillmoor'

/** The launcher goes by a command that came with 12.3, and Node 24 by what came with 13.5. */
const OLDEST_MACOS = Number.parseInt(process.versions.node, 10) < 24 ? '12.3' : '13.5'

/** The window is a browser's, which has a place in the Dock: the app itself needs none. */
export const about = (version: string): string => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>CFBundleName</key><string>Quillmoor</string>
  <key>CFBundleIdentifier</key><string>app.quillmoor</string>
  <key>CFBundleExecutable</key><string>Quillmoor</string>
  <key>CFBundlePackageType</key><string>APPL</string>
  <key>CFBundleIconFile</key><string>${ICON}</string>
  <key>LSUIElement</key><true/>
  <key>LSMinimumSystemVersion</key><string>${OLDEST_MACOS}</string>
  <key>CFBundleVersion</key><string>${version}</string>
  <key>CFBundleShortVersionString</key><string>${version}</string>
</dict>
</plist>
`

/** Node compiles as it runs, and loads libraries that others signed. */
const RIGHTS = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>com.apple.security.cs.allow-jit</key><true/>
  <key>com.apple.security.cs.allow-unsigned-executable-memory</key><true/>
  <key>com.apple.security.cs.disable-library-validation</key><true/>
</dict>
</plist>
`

async function must(program: string, ...args: string[]): Promise<void> {
  const { code, err } = await runProgram(program, args)
  if (code !== 0) throw new Error(`${program} failed: ${err.trim()}`)
}

/** How a program or library for macOS begins: for one kind of machine, or for several. */
const PROGRAMS = ['cffaedfe', 'cefaedfe', 'cafebabe', 'cafebabf']

/** Apple refuses an app that holds a single one without a signature, whatever its name. */
export async function programsIn(bundle: string): Promise<string[]> {
  const found: string[] = []
  for (const file of (await readdir(bundle, { recursive: true })).sort()) {
    const path = join(bundle, file)
    if (!(await lstat(path)).isFile()) continue
    const handle = await open(path)
    const { buffer } = await handle.read(Buffer.alloc(4), 0, 4, 0).finally(() => handle.close())
    if (PROGRAMS.includes(buffer.toString('hex'))) found.push(file)
  }
  return found
}

/**
 * Programs and libraries are signed one by one, then listed, and the app that holds them last: its
 * signature lies in the launcher.
 */
async function signAll(bundle: string, identity: string): Promise<void> {
  const rights = `${bundle}.rights`
  await writeFile(rights, RIGHTS)
  const signing = ['--force', '--timestamp', '--options', 'runtime', '--entitlements', rights]
  const signOne = (file: string) =>
    must('codesign', ...signing, '--sign', identity, join(bundle, file))
  for (const file of await programsIn(bundle)) if (file !== LAUNCHER) await signOne(file)
  await writeFileList(bundle)
  await signOne('')
  await rm(rights)
}

/**
 * What macOS asks of an app that people download: its description, a signature, Apple's approval
 * and a disk image. `QUILLMOOR_MAC_IDENTITY` names the certificate, `QUILLMOOR_MAC_NOTARY` the
 * stored account. Other Macs refuse an app without them.
 */
export async function finishForMac(
  bundle: string,
  version: string,
  icon: string,
  image: string,
): Promise<void> {
  const { QUILLMOOR_MAC_IDENTITY: identity, QUILLMOOR_MAC_NOTARY: account } = process.env
  await writeFile(join(bundle, 'Contents', 'Info.plist'), about(version))
  await writeFile(join(bundle, 'Contents', 'Resources', `${ICON}.icns`), await macIcon(icon))
  if (identity) await signAll(bundle, identity)
  else await writeFileList(bundle)
  const makeImage = () =>
    must('hdiutil', 'create', '-ov', '-volname', 'Quillmoor', '-srcfolder', bundle, image)
  await makeImage()
  if (!identity || !account) return
  const approve = async (approved: string) => {
    await must('xcrun', 'notarytool', 'submit', image, '--keychain-profile', account, '--wait')
    await must('xcrun', 'stapler', 'staple', approved)
  }
  // The archive that updates come from holds the app itself, so that gets the approval too. The
  // image that holds it then is another one, which Apple hasn't seen.
  await approve(bundle)
  await makeImage()
  await approve(image)
}
