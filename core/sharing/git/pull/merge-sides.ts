import { dirname, extensionOf } from '../../../base/text'
import { APP_FOLDER } from '../../../kernel/workspace-path'
import { MEDIA_EXTENSIONS } from '../../../sessions/model/recording-formats'
import { RECORD_YAML } from '../../record-title'
import type { Repository } from '../repository'
import { namesApart } from './files-apart'
import { mergeTexts, type ThreeVersions, UNSETTLED } from './merge-texts'
import type { Files } from './record-folders'
import type { RecordPlaces, Three } from './record-places'

/** What one side has of a file that waits for a pick: the base, ours or theirs, counted from 1. */
export interface Waiting {
  path: string
  side: number
  version: string
}

export interface Merged {
  files: Map<string, string>
  waiting: Waiting[]
}

const [OURS, THEIRS] = [2, 3]

const isRecording = (path: string) => MEDIA_EXTENSIONS.includes(extensionOf(path).slice(1))
/** What the app keeps for itself in a Workspace. */
const isOwn = (path: string) => `/${path}`.includes(`/${APP_FOLDER}/`)

/**
 * Merges what two sides made of one start, file by file, once each folder is where both sides' moves
 * put it. What waits for a pick stands there as ours, or as the side has it that didn't delete it.
 */
export async function mergeSides(
  repo: Repository,
  sides: Three<Files>,
  moved: RecordPlaces['moved'],
): Promise<Merged> {
  const [base, ours, theirs] = sides
  const paths = new Set(sides.flatMap((side) => [...side.keys()]))
  const files = new Map<string, string>()
  const waiting: Waiting[] = []
  const both = new Map<string, ThreeVersions>()
  const records = halfDeletedRecords(sides, moved)
  for (const path of paths) {
    const record = records.get(path)
    const [old, our, their] = [base.get(path), ours.get(path), theirs.get(path)]
    if (record) {
      files.set(path, record.version)
      if (!record.isSaved) waiting.push({ path, side: record.side, version: record.version })
    } else if (our !== their && their !== old && our !== old) both.set(path, [old, our, their])
    else {
      const changed = our === old ? their : our
      if (changed) files.set(path, changed)
    }
  }

  // Neither is a later version of the other, and a pick would lose one for everybody.
  const isTwice = (path: string) =>
    isRecording(path) && !base.has(path) && ours.has(path) && theirs.has(path)
  const twice = [...both.keys()].filter(isTwice)
  for (const [path, name] of namesApart(twice, paths)) files.set(name, ours.get(path)!)

  const texts = await mergeTexts(repo, both, sides)
  for (const [path, versions] of both) {
    const [, our, their] = versions
    const merged = isTwice(path) ? their : texts.get(path)
    // Nobody is asked about the app's own files: the team's hold.
    const settled = merged ?? (isOwn(path) ? (their ?? our) : undefined)
    files.set(path, (settled ?? our ?? their)!)
    if (settled) continue
    for (const [at, version] of versions.entries())
      if (version && version !== UNSETTLED) waiting.push({ path, side: at + 1, version })
  }
  return { files, waiting }
}

/**
 * The files of records that one side deleted while the other wrote in their folder, or moved something
 * there. Such a folder stays whole and waits for one pick, but for what the deleting side still has,
 * such as a Session that was moved there. So does, without a pick, what was moved out of a deleted
 * Study: it was no part of that any more.
 */
function halfDeletedRecords(
  [base, ours, theirs]: Three<Files>,
  moved: RecordPlaces['moved'],
): Map<string, { version: string; side: number; isSaved: boolean }> {
  const isSaved = (path: string) => moved.saved.some((folder) => path.startsWith(`${folder}/`))
  const found = (deleting: Files, writing: Files, side: number, came: readonly string[]) => {
    const gone = [...base.keys()].filter((path) => RECORD_YAML.test(path) && !deleting.has(path))
    if (gone.length === 0) return []
    const written = [...writing].flatMap(([path, version]) =>
      base.get(path) === version ? [] : [path],
    )
    const changes = [...written, ...came.map((folder) => `${folder}/`)]
    const folders = outermost(gone.map(dirname)).filter((folder) =>
      changes.some((path) => path.startsWith(`${folder}/`)),
    )
    return [...writing].flatMap(([path, version]) =>
      !deleting.has(path) && folders.some((folder) => path.startsWith(`${folder}/`))
        ? [[path, { version, side, isSaved: isSaved(path) }] as const]
        : [],
    )
  }
  return new Map([
    ...found(theirs, ours, OURS, moved.ours),
    ...found(ours, theirs, THEIRS, moved.theirs),
  ])
}

/** Of a deleted Study, its Sessions are a part. */
const outermost = (folders: readonly string[]): string[] =>
  folders.filter((folder) => !folders.some((other) => folder.startsWith(`${other}/`)))
