/*
 * Collects the licence texts of the packages in `package-lock.json` and of the icons, and writes
 * them to one file, where packages with the very same text share a section.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const TEXT = /^(licen[cs]e|notice|copying)/i
const LINE = `\n\n${'-'.repeat(72)}\n\n`

/** Writes the notices of everything that the app brings along, for its menu “Acknowledgements”. */
export function writeAcknowledgements(root, file) {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'))
  // The entry with an empty folder name is the project itself. Optional packages for other systems
  // are in the lock file but not on the disk, so they are left out.
  const shipped = Object.entries(packages).filter(
    ([folder, { dev }]) => folder && !dev && existsSync(join(root, folder)),
  )
  /** Many packages come with the same text. */
  const namesByText = new Map()
  const add = (name, folder, otherwise) => {
    const files = readdirSync(folder).filter((each) => TEXT.test(each))
    const texts = files.map((each) => readFileSync(join(folder, each), 'utf8').trim())
    const text = texts.join('\n\n') || otherwise
    namesByText.set(text, [...(namesByText.get(text) ?? []), name])
  }
  for (const [folder, { version, license }] of shipped) {
    const name = folder.slice(folder.lastIndexOf('node_modules/') + 'node_modules/'.length)
    add(`${name} ${version}`, join(root, folder), `Licence: ${license ?? 'see its package'}`)
  }
  add('Icons', join(root, 'ui/kit/icons/art'))
  const sections = [...namesByText].map(([text, names]) => `${names.join('\n')}\n\n${text}`)
  writeFileSync(
    file,
    `Quillmoor is made with these works of others.${LINE}${sections.join(LINE)}\n`,
  )
}
