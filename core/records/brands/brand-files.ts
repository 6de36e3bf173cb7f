/*
 * Finds the YAML brand presets in the workspace, reads them, and turns an id into a brand that a
 * report can be drawn in. `resolveBrand` goes from the id to a file, from there to the parsed
 * preset, and then to its logo as a data URL. What is wrong with a preset or logo is gathered as
 * sentences beside a usable result instead of being thrown. Listing takes the same way through
 * `readPreset`, but leaves logos and problems aside.
 */
import { basename, comparePlain, compareTitles, extensionOf } from '../../base/text'
import { isWholeImage } from '../../base/whole-image'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import {
  type ListedBrand,
  LOGO_MAX_BYTES,
  LOGO_TYPES,
  type ResolvedBrand,
} from '../../reports/model/brand-preset'
import { BUILT_IN_BRAND, DEFAULT_BRAND } from '../../reports/model/default-brand'
import { parseBrand } from '../../reports/model/parse-brand'
import { drawsTooMuch } from '../../system/heavy-drawing'
import { readFile } from '../../system/read-file'
import { fileInside } from '../files/file-inside'

export const BRANDS_FOLDER = 'reports/brands'
/**
 * Files directly in the folder only, and none whose name starts with a dot. The group is the id:
 * `reports/brands/acme.yml` gives `acme`.
 */
export const BRAND_PATH = /^reports\/brands\/([^/.][^/]*)\.ya?ml$/

export const brandIdOf = (path: string): string => basename(path).replace(/\.ya?ml$/, '')

/** The preset's file, or null; an id never leads out of the folder. */
export async function brandFile(workspace: ReadOnlyWorkspace, id: string): Promise<string | null> {
  // Where both files exist, the `.yaml` one wins.
  for (const ending of ['yaml', 'yml']) {
    const path = `${BRANDS_FOLDER}/${id}.${ending}`
    // The pattern is tested before the disk is asked: an id such as `../x` puts a slash where the
    // name should be and fails here.
    if (BRAND_PATH.exec(path)?.[1] === id && (await workspace.exists(path))) return path
  }
  return null
}

type Preset = ReturnType<typeof parseBrand>

/** By a preset's id: it stands in for a name that is missing. */
const parsers = new Map<string, Parser<Preset>>()

/** One that can't be read is listed under its id. */
export async function readPreset(workspace: ReadOnlyWorkspace, path: string): Promise<Preset> {
  // `parse` is given the text alone, so the id is bound into a parser of its own. Each later call
  // for that id, from whichever workspace, hands over the same parser object.
  const id = brandIdOf(path)
  const parser = parsers.get(id) ?? { name: 'brand', parse: (text) => parseBrand(id, text) }
  parsers.set(id, parser)
  const read = await parsedFile(workspace, path, parser)
  // Callers get a copy, so that changing it can't alter the object `parsedFile` gave out.
  return read ? structuredClone(read) : parseBrand(id, '')
}

/** Null when the path is no brand preset. */
export async function brandAt(
  workspace: ReadOnlyWorkspace,
  path: string,
): Promise<ListedBrand | null> {
  if (!BRAND_PATH.test(path) || !(await workspace.exists(path))) return null
  const { id, name } = (await readPreset(workspace, path)).brand
  return { id, name, path }
}

/** The default brand first, then by name. */
export async function listBrands(workspace: ReadOnlyWorkspace): Promise<ListedBrand[]> {
  const entries = await workspace.list(BRANDS_FOLDER)
  // Other files in the folder, such as logos, come back as null and are dropped below.
  const brands = await Promise.all(
    entries.filter(({ kind }) => kind === 'file').map(({ path }) => brandAt(workspace, path)),
  )
  // 0 for the default brand and 1 for others, so default against `acme` gives 0 - 1 = -1 and comes
  // first. Brands of the same name are ordered by id.
  const isOther = ({ id }: ListedBrand) => Number(id !== DEFAULT_BRAND)
  return brands
    .filter((brand) => brand !== null)
    .sort(
      (a, b) =>
        isOther(a) - isOther(b) || compareTitles(a.name, b.name) || comparePlain(a.id, b.id),
    )
}

/** `logo` is its file, from the presets' folder. */
export async function brandLogo(
  workspace: ReadOnlyWorkspace,
  logo: string,
): Promise<{ path: string; data: string | null; problem: string | null }> {
  const path = `${BRANDS_FOLDER}/${logo}`
  const without = (problem: string) => ({ path, data: null, problem })
  // Tells where the file really is once links are followed. The size it gives is checked before
  // reading, so a huge file is never loaded.
  const found = await fileInside(workspace.root, BRANDS_FOLDER, path)
  if (found === 'missing') return without(`The logo ${path} is missing.`)
  if (found === 'outside')
    return without(`The logo ${path} leads outside the folder. Copy the image into it.`)
  if (found.bytes > LOGO_MAX_BYTES) return without(`The logo ${path} is larger than 2 MB.`)
  // Reads the place that was checked, not `path`. A file that has vanished since then ends as a
  // problem too.
  const image = await readFile(found.real).catch(() => null)
  if (image === null) return without(`The logo ${path} can't be read.`)
  if (!isWholeImage(image))
    return without(
      `The logo ${path} is damaged, as after a sync that didn't finish. Copy the image there again.`,
    )
  if (extensionOf(logo) === '.svg' && drawsTooMuch(image.toString()))
    return without(`The logo ${path} repeats its parts too often to be drawn. Save it as PNG.`)
  // The media type comes from the name's ending, which has to be one that `LOGO_TYPES` lists.
  const data = `data:${LOGO_TYPES[extensionOf(logo)]};base64,${image.toString('base64')}`
  return { path, data, problem: null }
}

/** The brand that a preset's id, or none, stands for. There always is one. */
export async function resolveBrand(
  workspace: ReadOnlyWorkspace,
  id?: string | null,
): Promise<ResolvedBrand> {
  const problems: string[] = []
  const named = id ? await brandFile(workspace, id) : null
  // A report that names no brand gets the default without a word; only an id that finds no file is
  // reported.
  if (id && !named)
    problems.push(
      `There is no brand preset ${id} in ${BRANDS_FOLDER}/, so the default brand is used.`,
    )
  // A workspace's own `default` preset goes before the built-in brand.
  const file = named ?? (await brandFile(workspace, DEFAULT_BRAND))
  if (!file) return { brand: BUILT_IN_BRAND, logo: null, problems }
  const { brand, problems: found } = await readPreset(workspace, file)
  // Names the brand in use: after a fallback, these messages speak of the default one and not of
  // the id asked for.
  const tell = (message: string) => problems.push(`Brand ${brand.id}: ${message}`)
  for (const { message } of found) tell(message)
  // A logo that fails costs only the logo; colours and fonts of the preset still hold.
  const logo = brand.logo ? await brandLogo(workspace, brand.logo) : null
  if (logo?.problem) tell(logo.problem)
  return { brand, logo: logo?.data ?? null, problems }
}
