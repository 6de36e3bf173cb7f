import { inGroups } from '../../base/in-groups'
import { isWithin } from '../../base/moved-path'
import { dirname, extensionOf } from '../../base/text'
import { filesBelow } from '../file-tree'
import { lookInside, readInside } from '../inside'
import type { UndoConflict } from '../model/history'
import type { UndoPlan } from './undo-plan'
import type { UndoHost } from './undo-steps'
import { hasKeptVersions } from './versions'

/** File systems tell times less exactly than the clock. */
const CLOCK_MS = 2000

const TEXTS = ['.yaml', '.yml', '.md']
const isText = (path: string): boolean => TEXTS.includes(extensionOf(path))

/**
 * `id: code-k3v9x2m4qa` or `id: S05`, wherever a record gives itself one. What it cites has its format's
 * version before that: `v: 1, id: note-k3v9x2m4qa`.
 */
const OWN_ID = /(?:^|[\s{,])(?<!\bv:[ \t]*\d+,?\s*)id:[ \t]*["']?([a-z]+-[0-9a-z-]+|[A-Z]\d+)\b/g
/** Of a record that has its folder to itself, as a Session has. */
const FOLDER_ID = /^id:/m

const idsIn = (text: string): string[] => [...text.matchAll(OWN_ID)].map(([, id]) => id!)

/**
 * What names something that an undo would take away, or stands in a folder that would go: a code with
 * which the agent tagged since, or a Session in which it took Notes.
 */
export async function usersOf(
  { workspace, history }: UndoHost,
  entry: string,
  { taken, stages }: Pick<UndoPlan, 'taken' | 'stages'>,
): Promise<UndoConflict[]> {
  const { root, registry } = workspace
  const changed = [...taken].filter(([path]) => isText(path))
  const now = await inGroups(changed, ([path]) => readInside(root, path, 'utf8').catch(() => ''))
  const then = await inGroups(changed, async ([, version]) =>
    version === null ? '' : String(await history.blob(version).catch(() => '')),
  )
  const namesIn = (texts: readonly string[]) =>
    texts.flatMap((text, place) => {
      if (text === '') return []
      const [path] = changed[place]!
      const others = registry.modules.flatMap((each) => each.namedOtherwise?.(path, text) ?? [])
      return [...idsIn(text).filter((id) => registry.typeOfId(id)), ...others]
    })
  const left = new Set(namesIn(then))
  const names = new Set(namesIn(now).filter((name) => !left.has(name)))
  if (names.size === 0) return []
  const folders = changed.flatMap(([path, version], place) =>
    version === null && extensionOf(path) !== '.md' && FOLDER_ID.test(now[place]!)
      ? [dirname(path)]
      : [],
  )

  const others = (await filesBelow(root)).filter((path) => !taken.has(path))
  const began = await firstTime(history, entry)
  const times = await inGroups(others, (path) => changedAt(root, path))
  // One that held something before stays, as an Analysis's does with its script. What was moved in with
  // a folder of its own has old times, as a Session's files do.
  const isNew = await inGroups(folders, async (folder) => {
    const inside = others.filter((path) => isWithin(folder, path))
    const names = new Set(inside.map((path) => path.slice(folder.length + 1).split('/', 1)[0]))
    const found = await inGroups([...names], (name) => changedAt(root, `${folder}/${name}`))
    return found.every((time) => time >= began)
  })
  const going = folders.filter((_, place) => isNew[place])
  const validators = registry.modules.flatMap((module) => module.validators ?? [])
  const isRecord = (path: string) =>
    extensionOf(path) !== '.csv' && validators.some((validator) => validator.matches(path))
  const named = new RegExp(`(?<![\\w-])(?:${[...names].join('|')})(?![\\w-])`)
  // Nobody could name it before it was there, and what agents are taught names any S01 as an example.
  const isLater = (path: string, place: number) =>
    times[place]! >= began - CLOCK_MS && isRecord(path)
  const leaves = (path: string) => stages.some(({ move }) => move && isWithin(move.from, path))
  const isInside = (path: string) => going.some((folder) => isWithin(folder, path)) && !leaves(path)
  const users = others.filter((path, place) => isInside(path) || isLater(path, place))
  const isUser = await inGroups(
    users,
    async (path) =>
      isInside(path) || named.test(await readInside(root, path, 'utf8').catch(() => '')),
  )
  return users
    .filter((_, place) => isUser[place])
    .map((path) => ({ path, by: [], reason: hasKeptVersions(path, 0) ? 'in-use' : 'unknown' }))
}

async function changedAt(root: string, path: string): Promise<number> {
  const found = await lookInside(root, path)
  return Math.max(found?.mtimeMs ?? 0, found?.ctimeMs ?? 0)
}

/** When the first of a row of undoings began, or the entry itself. */
async function firstTime(history: UndoHost['history'], entry: string): Promise<number> {
  const undone = (await history.entry(entry))?.undoes
  return undone === undefined ? history.beganOnDisk(entry) : firstTime(history, undone)
}
