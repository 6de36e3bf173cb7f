import { createPublicKey, type KeyObject, sign, verify } from 'node:crypto'
import { isVersion } from '../../core/base/release-number'
import { readMapping, writeYaml } from '../../core/base/yaml'

/** What the update server says of the newest version for one kind of machine. */
export interface Release {
  version: string
  machine: string
  /** The package's name beside the description. */
  file: string
  size: number
  sha512: string
}

const system = process.platform === 'darwin' ? 'mac' : process.platform
export const THIS_MACHINE = `${system}-${process.arch}`

/** The description's name on the update server. */
export const releaseFile = (machine = THIS_MACHINE): string => `latest-${machine}.yml`

/** All of it is signed: an old package can't pass for a new one, nor one for another machine. */
const signedPart = ({ version, machine, file, size, sha512 }: Release): Buffer =>
  Buffer.from(JSON.stringify(['Quillmoor release', version, machine, file, size, sha512]))

export const writeRelease = (release: Release, privateKey: KeyObject): string =>
  writeYaml({
    ...release,
    signature: sign(null, signedPart(release), privateKey).toString('base64'),
  })

/** The public half, as packages carry it. */
export const publicKeyText = (key: KeyObject): string =>
  createPublicKey(key).export({ format: 'der', type: 'spki' }).toString('base64')

/** Fails unless it was signed with the key whose public half is given, for this machine. */
export function readRelease(text: string, publicKey: string): Release {
  const { signature, ...release } = fieldsOf(text)
  const key = createPublicKey({
    key: Buffer.from(publicKey, 'base64'),
    format: 'der',
    type: 'spki',
  })
  if (!verify(null, signedPart(release), key, Buffer.from(signature, 'base64')))
    throw new Error('The signature of the update’s description is wrong')
  // Names lead nowhere but to the file beside the description.
  if (release.machine !== THIS_MACHINE || !isVersion(release.version) || !isName(release.file))
    throw new Error('The signature belongs to something else than an update of this app')
  return release
}

const isName = (file: string): boolean => /^\w[\w.-]*$/.test(file)

function fieldsOf(text: string): Release & { signature: string } {
  const { version, machine, file, size, sha512, signature } = readMapping(text)
  const texts = [version, machine, file, sha512, signature]
  // A network's sign-in page answers in place of the server, too.
  if (!texts.every((value) => typeof value === 'string') || typeof size !== 'number')
    throw new Error('Cannot find channel: what the server sent describes no update')
  return { version, machine, file, size, sha512, signature } as Release & { signature: string }
}
