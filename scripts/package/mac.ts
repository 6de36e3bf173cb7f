import { readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileList } from '../../app/updates/file-list'
import { NODE } from '../../app/updates/package-layout'
import { runProgram } from '../../core/system/run-program'

const about = (version: string): string => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>CFBundleName</key><string>Quillmoor</string>
  <key>CFBundleIdentifier</key><string>app.quillmoor</string>
  <key>CFBundleExecutable</key><string>Quillmoor</string>
  <key>CFBundlePackageType</key><string>APPL</string>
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

/** Programs and libraries are signed one by one, then listed, and the app that holds them last. */
async function signAll(bundle: string, identity: string): Promise<void> {
  const inside = await readdir(bundle, { recursive: true })
  const libraries = inside.filter((file) => /(\.(node|dylib)|\/spawn-helper|\/ffmpeg)$/.test(file))
  const rights = `${bundle}.rights`
  await writeFile(rights, RIGHTS)
  const signing = ['--force', '--timestamp', '--options', 'runtime', '--entitlements', rights]
  const signOne = (file: string) =>
    must('codesign', ...signing, '--sign', identity, join(bundle, file))
  for (const file of [...libraries, NODE]) await signOne(file)
  await writeFileList(bundle)
  await signOne('')
  await rm(rights)
}

/**
 * What macOS asks of an app that people download: its description, a signature, Apple's approval
 * and a disk image. `QUILLMOOR_MAC_IDENTITY` names the certificate, `QUILLMOOR_MAC_NOTARY` the
 * stored account; without them the app starts on this Mac only.
 */
export async function finishForMac(bundle: string, version: string, image: string): Promise<void> {
  const { QUILLMOOR_MAC_IDENTITY: identity, QUILLMOOR_MAC_NOTARY: account } = process.env
  await writeFile(join(bundle, 'Contents', 'Info.plist'), about(version))
  if (identity) await signAll(bundle, identity)
  else await writeFileList(bundle)
  const makeImage = () =>
    must('hdiutil', 'create', '-ov', '-volname', 'Quillmoor', '-srcfolder', bundle, image)
  await makeImage()
  if (!identity || !account) return
  await must('xcrun', 'notarytool', 'submit', image, '--keychain-profile', account, '--wait')
  // The archive that updates come from holds the app itself, so that gets the approval too.
  await must('xcrun', 'stapler', 'staple', bundle)
  await makeImage()
  await must('xcrun', 'stapler', 'staple', image)
}
