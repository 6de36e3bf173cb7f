/*
 * Creates and changes brand presets, the YAML files in the brands folder, and copies logo images
 * in beside them. Changes to an existing preset go through `editPreset`, which opens the text as a
 * YAML document, lets a callback alter it and writes it back once. Each setting has an entry in
 * `CHANGES` that checks its value and sets its key. The exported functions end by reading the
 * preset again, so callers get what the file now holds.
 */
import { stat } from 'node:fs/promises'
import { isMap, type YAMLMap } from 'yaml'
import { asChoice, asProse, type Ways } from '../../base/join/join-fields'
import { extensionOf, freeName, plainName, withoutExtension } from '../../base/text'
import {
  isMapping,
  openYaml,
  printYaml,
  readYaml,
  setKey,
  topMap,
  type YamlDocument,
} from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import {
  BRANDS_FOLDER,
  brandFile,
  brandIdOf,
  brandLogo,
  readPreset,
  resolveBrand,
} from '../../records/brands/brand-files'
import { BrandError } from '../../records/model/errors'
import { joinedFields } from '../../records/model/joined-fields'
import { writeFileAtomic } from '../../system/atomic-file'
import { drawsTooMuch } from '../../system/heavy-drawing'
import { readFile } from '../../system/read-file'
import { COLOUR, LOGO_MAX_BYTES, LOGO_TYPES } from '../model/brand-preset'
import type { BrandChange, BrandDetails } from '../model/commands'
import { BRAND_HEADER } from '../model/default-brand'
import { knownName } from '../model/fonts'
import { parseBrand } from '../model/parse-brand'

async function presetOf(workspace: Workspace, id: string): Promise<string> {
  const file = await brandFile(workspace, id)
  if (!file) throw new BrandError(`There is no brand preset ${id} in ${BRANDS_FOLDER}/.`)
  return file
}

export async function readBrand(workspace: Workspace, id: string): Promise<BrandDetails> {
  const path = await presetOf(workspace, id)
  const { brand, problems } = await readPreset(workspace, path)
  // A logo that can't be used doesn't fail the read: its problem joins those of the preset.
  const logo = brand.logo ? await brandLogo(workspace, brand.logo) : null
  return {
    brand,
    path,
    logoData: logo?.data ?? null,
    problems: [...problems.map(({ message }) => message), ...(logo?.problem ? [logo.problem] : [])],
  }
}

/** All of the change or, when a part of it is wrong, nothing. */
export async function updateBrand(
  workspace: Workspace,
  id: string,
  changes: BrandChange,
  from: BrandChange = {},
): Promise<BrandDetails> {
  // The callback changes the document in memory only. An error thrown at any setting skips the
  // write, so earlier settings in the loop aren't saved either.
  await editPreset(workspace, id, (preset, text) => {
    // `name`, `cover` and `footer` are the fields that `BRAND_WAYS` joins as prose. Their present
    // values come from the text being edited, not from an earlier read.
    const { name, cover, footer } = parseBrand(id, text).brand
    const change = joinedFields(BRAND_WAYS, from, changes, { name, cover, footer })
    for (const [key, value] of Object.entries(change)) {
      // `undefined` means leave alone; an empty string is a change, and clears `cover` or
      // `footer`.
      if (value === undefined) continue
      // `hasOwn` keeps a key such as `toString` from finding a function that every object
      // inherits.
      const apply = Object.hasOwn(CHANGES, key) ? CHANGES[key as keyof BrandChange] : null
      if (!apply) throw new BrandError(`${key} is not a brand setting.`)
      // A value that isn't text counts as empty, so it is refused for `name` and the fonts.
      apply(preset, typeof value === 'string' ? value.trim() : '')
    }
  })
  return readBrand(workspace, id)
}

const editPreset = (
  workspace: Workspace,
  id: string,
  edit: (preset: YamlDocument, text: string) => void,
): Promise<void> =>
  serially(workspace, async () => {
    // Found and read inside `serially`, so that an edit waiting its turn starts from the result of
    // the one before.
    const file = await presetOf(workspace, id)
    const text = await workspace.readFile(file)
    const preset = openYaml(text)
    if (!preset || !topMap(preset))
      throw new BrandError(
        `${file} is not valid YAML. Run \`quillmoor validate ${file}\` to see where.`,
      )
    edit(preset, text)
    // `over` passes on the text this edit started from, so it must be the string read above and
    // not a newer read.
    await workspace.writeFile(file, printYaml(preset), { over: text })
  })

const BRAND_WAYS: Ways<BrandChange> = {
  name: asProse,
  primary: asChoice,
  accent: asChoice,
  heading: asChoice,
  body: asChoice,
  cover: asProse,
  footer: asProse,
  logo: asChoice,
}

type Apply = (preset: YamlDocument, value: string) => void

function setIn(preset: YamlDocument, group: 'colours' | 'fonts', key: string, value: string): void {
  // `editPreset` has already refused a document without a top map.
  const top = topMap(preset)!
  // A group that is missing, or is there without a map under it, becomes an empty map first, as a
  // key can't be set in it otherwise.
  if (!isMap(top.get(group, true))) setKey(preset, top, group, preset.createNode({}))
  setKey(preset, top.get(group, true) as unknown as YAMLMap, key, value)
}

const colour =
  (key: 'primary' | 'accent'): Apply =>
  (preset, value) => {
    if (!COLOUR.test(value))
      throw new BrandError(
        `${JSON.stringify(value)} is not a colour: use a hex colour like #2b4c7e.`,
      )
    // `#2B4C7E` is stored as `#2b4c7e`.
    setIn(preset, 'colours', key, value.toLowerCase())
  }

const font =
  (key: 'heading' | 'body'): Apply =>
  (preset, value) => {
    if (!value) throw new BrandError(`Choose a ${key} font.`)
    // A font that isn't known is kept as typed rather than refused.
    setIn(preset, 'fonts', key, knownName(value) ?? value)
  }

/** An empty line is no line. */
const line =
  (key: 'cover' | 'footer' | 'logo'): Apply =>
  (preset, value) =>
    setKey(preset, topMap(preset)!, key, value || undefined)

const CHANGES: Record<keyof BrandChange, Apply> = {
  name(preset, value) {
    if (!value) throw new BrandError('A brand needs a name.')
    setKey(preset, topMap(preset)!, 'name', value)
  },
  primary: colour('primary'),
  accent: colour('accent'),
  heading: font('heading'),
  body: font('body'),
  cover: line('cover'),
  footer: line('footer'),
  // Whatever the value, this takes the logo out. Setting one needs an image copied in, which is
  // the work of `setBrandLogo`.
  logo: (preset) => line('logo')(preset, ''),
}

export async function setBrandLogo(
  workspace: Workspace,
  id: string,
  image: string,
): Promise<BrandDetails> {
  // Asked before the copy, so that a wrong id doesn't leave an image in the brands folder.
  await presetOf(workspace, id)
  if (!(extensionOf(image) in LOGO_TYPES))
    throw new BrandError('A logo is a PNG, JPEG, SVG or WebP image.')
  // A path that can't be read gets the same message as a folder.
  const found = await stat(image).catch(() => null)
  if (!found?.isFile()) throw new BrandError(`There is no image at ${image}.`)
  // Judged by `stat`, before the whole image is read into memory.
  if (found.size > LOGO_MAX_BYTES)
    throw new BrandError('The logo is larger than 2 MB; use a smaller image.')
  // The image is in place before the preset names it.
  const logo = await copyLogo(workspace, image)
  await editPreset(workspace, id, (preset) => line('logo')(preset, logo))
  return readBrand(workspace, id)
}

/** The copy's name. An image that is there already is used as it is, and one of the same name kept. */
async function copyLogo(workspace: Workspace, image: string): Promise<string> {
  const bytes = await readFile(image)
  if (extensionOf(image) === '.svg' && drawsTooMuch(bytes.toString()))
    throw new BrandError('The logo repeats its parts too often to be drawn; save it as PNG.')
  // A name with nothing plain in it becomes `logo`.
  const stem = plainName(withoutExtension(image)) || 'logo'
  // If `mark.png` is taken by another image, this tries `mark-2.png`, then `mark-3.png`; if the
  // bytes are equal, it returns `mark.png` without writing.
  for (let n = 1; ; n++) {
    const name = `${n === 1 ? stem : `${stem}-${n}`}${extensionOf(image)}`
    const path = `${BRANDS_FOLDER}/${name}`
    const file = await workspace.absolutePath(path)
    try {
      // `exclusive` makes a taken name fail with `EEXIST` instead of replacing the file, which a
      // check beforehand couldn't promise.
      await writeFileAtomic(file, bytes, {
        exclusive: true,
        // Left behind by an undo, it would go to the whole team.
        atLast: (replace) =>
          workspace.history.copying(path, image, (last) => last(() => void replace())),
      })
      return name
    } catch (problem) {
      // Only a taken name is worth another number; any other error would come back at each turn of
      // this endless loop.
      if ((problem as NodeJS.ErrnoException).code !== 'EEXIST') throw problem
      // A file that can't be read counts as a different image, and the next number is tried.
      const there = await readFile(file).catch(() => null)
      if (there?.equals(bytes)) return name
    }
  }
}

export async function createBrand(
  workspace: Workspace,
  name: string,
  base?: string,
): Promise<BrandDetails> {
  const title = typeof name === 'string' ? name.trim() : ''
  if (!title) throw new BrandError('A brand needs a name.')
  // A base that doesn't exist is no error: the new brand starts from what `resolveBrand` gives for
  // `null`.
  const copied = base && (await brandFile(workspace, base)) ? base : null
  const { colours, fonts, logo, cover, footer } = (await resolveBrand(workspace, copied)).brand
  const taken = (await workspace.list(BRANDS_FOLDER)).map(({ path }) => brandIdOf(path))
  const id = freeName(plainName(title) || 'brand', taken)
  // The colours need their quotes, since ` #` starts a comment in YAML and the value would be
  // lost. The optional lines bring their own line breaks, so a missing one leaves no gap.
  const text = `${BRAND_HEADER}
name: ${JSON.stringify(title)}
colours:
  primary: "${colours.primary}" # headings and the cover title
  accent: "${colours.accent}" # the cover, chapter slides, quote marks, Finding counts and links
fonts:
  heading: ${plainYaml(fonts.heading)}
  body: ${plainYaml(fonts.body)}
${logo ? `logo: ${plainYaml(logo)}\n` : ''}${cover ? `cover: ${JSON.stringify(cover)}\n` : ''}${footer ? `footer: ${JSON.stringify(footer)}\n` : ''}`
  await workspace.createFile(`${BRANDS_FOLDER}/${id}.yaml`, text)
  return readBrand(workspace, id)
}

/** Without quotes where YAML reads the same text back: `Acme: Sans` needs them. */
const plainYaml = (text: string): string => {
  // A font called `123` would read back as a number, not as this text, so it gets quotes.
  const read = readYaml(`text: ${text}`)
  return isMapping(read) && read.text === text ? text : JSON.stringify(text)
}
