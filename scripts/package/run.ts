/*
 * Checks what a package needs, makes it and prints what came of it. The signing key, the version
 * in package.json and the media decoder are tried in that order, and trouble with one of them is
 * printed and gives false before makePackage is called. After that call the code reports, and
 * packs the decoder's sources if there are any; a failure there is thrown to the caller.
 */
import { createPrivateKey, type KeyObject } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isVersion } from '../../core/base/release-number'
import { formatBytes } from '../../core/base/text'
import { runProgram } from '../../core/system/run-program'
import { makePackage } from './make-package'
import { mediaDecoder } from './media-decoder'

export { makePackage }

/** An Ed25519 key as `openssl genpkey -algorithm ed25519` writes it. */
const KEY = 'QUILLMOOR_SIGNING_KEY'

/** Makes the package of this version and says what came of it. False when it can't. */
export async function run(root: string, files: string[]): Promise<boolean> {
  const { [KEY]: pem, QUILLMOOR_UPDATE_URL: feed = '' } = process.env
  const privateKey = pem ? readKey(pem) : null
  // An unset or empty variable means an unsigned package, but a key that is set and can't be read
  // stops the run.
  if (pem && !privateKey) {
    console.error(`${KEY} holds no Ed25519 private key in PEM form. Nothing was packaged.`)
    return false
  }
  const { version } = JSON.parse(await readFile(join(root, 'package.json'), 'utf8'))
  if (!isVersion(version)) {
    console.error(
      `The version in package.json is “${version}”: updates need three numbers, as in 1.2.0. Nothing was packaged.`,
    )
    return false
  }
  const out = join(root, 'dist', 'package')
  // The handler prints and gives undefined, which ends the run below; null is another answer, a
  // package without a decoder, and goes on.
  const decoder = await mediaDecoder(join(root, 'dist', 'media-decoder')).catch(
    ({ message }: Error) => void console.error(`${message}\nNothing was packaged.`),
  )
  if (decoder === undefined) return false
  const made = await makePackage({ root, files, out, version, feed, privateKey, decoder })
  console.log(`${made.archive} (${formatBytes(made.size)})`)
  if (decoder?.sources) console.log(await packSources(decoder.sources, out))
  if (!decoder)
    console.log(
      'This package brings no media decoder, so recordings need ffmpeg on the machine. QUILLMOOR_PACKAGE_FFMPEG=<file> names one that runs by itself and may be passed on.',
    )
  if (made.description) console.log(made.description)
  else
    console.log(
      `There is no ${KEY}, so nothing is signed: this package won’t update itself, and no app updates to it.`,
    )
  if (process.platform === 'darwin' && !process.env.QUILLMOOR_MAC_IDENTITY)
    console.log(
      'There is no QUILLMOOR_MAC_IDENTITY, so Apple doesn’t know this app: other Macs open it only after its owner allows it in System Settings › Privacy & Security.',
    )
  // Homebrew's Node is itself whole, but for libraries such as OpenSSL.
  const needsLibraries = Object.entries(process.config.variables).some(
    ([name, value]) => name.startsWith('node_shared') && String(value) === 'true',
  )
  // Node keeps these settings as booleans or as text, so both were compared as text above.
  if (needsLibraries)
    console.log(
      'This Node needs libraries of its system, so the package starts only where they are. One from Node’s own makers has none.',
    )
  // Without a key the note above has already said that the package won't update itself.
  if (privateKey && !feed)
    console.log(
      'There is no QUILLMOOR_UPDATE_URL, so this package looks for updates only where that variable says when it starts.',
    )
  return true
}

/** They are published beside the package. */
async function packSources(sources: string, out: string): Promise<string> {
  const archive = join(out, 'quillmoor-media-decoder-sources.tar')
  // With -C the archive holds names relative to the sources, not this machine's paths.
  const { code, err } = await runProgram('tar', ['-cf', archive, '-C', sources, '.'])
  if (code !== 0) throw new Error(err)
  return archive
}

/**
 * Text that doesn't parse throws, and an RSA key parses but has another type: both give null.
 */
function readKey(pem: string): KeyObject | null {
  try {
    const key = createPrivateKey(pem)
    return key.asymmetricKeyType === 'ed25519' ? key : null
  } catch {
    return null
  }
}
