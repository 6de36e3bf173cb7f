import { lstatSync, renameSync, rmSync, type Stats, statSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { inGroups } from '../base/in-groups'
import { type AtomicOptions, type IsStill, removeIf, replaceWith } from '../system/atomic-file'
import { nullIfMissing } from '../system/null-if-missing'
import { soonOnDisk } from '../system/on-disk'
import { lstat, writeFile } from '../system/quick-files'
import { readFile, readFileNow } from '../system/read-file'
import { utf8OrNull } from '../system/text-file'
import { filesBelow, filesUnder, fileTree } from './file-tree'
import { editLabel } from './history/labels'
import { bringVersion, MAX_FILE_BYTES } from './history/versions'
import { isTakenInside, lookInside, pathInside, seenInside } from './inside'
import {
  NotTextError,
  OvertakenError,
  WorkspaceConflictError,
  WorkspacePathError,
} from './model/errors'
import type { History } from './model/history'
import type { Workspace } from './model/workspace'
import { readingOnly } from './reading-only'
import { untilNobodyIsFaster } from './serially'
import { entryOf, isInside, isThere, landingOf, type Place } from './workspace-path'
import { whileNobodyWrites } from './writing-lock'

export type FileOperations = Pick<
  Workspace,
  | 'exists'
  | 'list'
  | 'absolutePath'
  | 'tree'
  | 'readFile'
  | 'writeFile'
  | 'editFile'
  | 'createFile'
  | 'createFolder'
  | 'rename'
  | 'remove'
>

export interface FileHost {
  root: string
  /** Fails while the Workspace isn't where it was. */
  checkThere(): Promise<void>
  history: History
  /** Where this machine's programs agree on whose turn it is; null before the set-up. */
  stateDir(): Promise<string | null>
  /** Takes in what changed: whole folders that are gone, then files that are there. */
  changed(gone: string[], files: string[]): Promise<void>
}

interface ChangeOptions {
  /** A file that holds what will stand there; null for nothing. */
  written: string | null
  /** Whether the file is still what the change was made for. */
  isDue?: () => Promise<boolean>
  /** Keeps the old version whatever its size or type. */
  keep?: boolean
}

interface ReplaceOptions
  extends Omit<ChangeOptions, 'written'>,
    Pick<AtomicOptions, 'exclusive' | 'mode'> {
  /** The file was there a moment ago. */
  wasThere?: boolean
}

/** Puts a kept version at a path, or takes away what stands there when it is null. */
export type Restore = (
  path: string,
  version: string | null,
  isDue: () => Promise<boolean>,
) => Promise<void>

/** What was written longer ago is on the disk, whoever wrote it. */
const IN_MEMORY_MS = 60_000

export function fileOperations({
  root,
  checkThere,
  history,
  stateDir,
  changed,
}: FileHost): FileOperations & { restore: Restore } {
  /** Replaces a file and records it, with the parent folders it needs. */
  async function replace(
    { absolute, path }: Place,
    fill: (temporary: string) => Promise<void>,
    { isDue, keep, wasThere, ...options }: ReplaceOptions = {},
  ) {
    const atLast: AtomicOptions['atLast'] = (replace, written) => {
      const work = (isStill: IsStill) => {
        if (!replace(isStill)) throw new OvertakenError(path)
      }
      return change({ absolute, path }, work, { written, isDue, keep })
    }
    await replaceWith(absolute, { ...options, atLast }, async (temporary) => {
      try {
        await fill(temporary)
      } catch (problem) {
        if ((problem as NodeJS.ErrnoException).code !== 'ENOENT') throw problem
        // Made anew, a folder that moved away would take in what nobody finds again.
        if (wasThere) throw new OvertakenError(path)
        await mkdir(dirname(absolute), { recursive: true })
        await fill(temporary)
      }
    })
    await changed([], [path])
  }

  async function change(
    { absolute, path }: Place,
    work: (isStill: IsStill) => void,
    { written, isDue, keep = false }: ChangeOptions,
  ) {
    const once = () => {
      const kept = signatureNow(absolute)
      const look = async () => {
        const seen = foundNow(absolute)
        // An agent's own editor knows nothing of locks, so nothing comes between look and work.
        const isSame = !isDue || (await isDue())
        if (!isSame || signatureOf(seen) !== (isDue ? signatureNow(absolute) : kept))
          throw new OvertakenError(path)
        work((old) => isUnwritten(seen, foundNow(old)))
        soonOnDisk(absolute)
      }
      return history.change(path, look, { force: keep, written })
    }
    // Whatever stands there is replaced, but only once History has that very version.
    const recorded = isDue
      ? once
      : () => history.within(editLabel(path), () => untilNobodyIsFaster(once))
    await whileNobodyWrites(await stateDir(), path, recorded)
  }

  const save = (
    place: Place,
    content: string | Uint8Array,
    { over, exclusive }: { over?: string; exclusive?: boolean } = {},
  ) =>
    replace(place, (temporary) => writeFile(temporary, content, { flag: 'wx' }), {
      exclusive,
      wasThere: Boolean(over),
      isDue: over === undefined ? undefined : async () => ((await textAt(place)) ?? '') === over,
    })

  /** Whoever writes the file until it's gone keeps it. */
  async function removeText(place: Place, text: string, keep: boolean): Promise<void> {
    const isDue = async () => (await textAt(place)) === text
    const remove = () => {
      const holds = (file: string) => readFileNow(file).equals(Buffer.from(text))
      if (!removeIf(place.absolute, holds)) throw new OvertakenError(place.path)
    }
    await change(place, remove, { written: null, isDue, keep })
    await changed([place.path], [])
  }

  async function landing(path: string): Promise<Place> {
    await checkThere()
    const place = await landingOf(root, path)
    if (!place.path) throw new WorkspacePathError('Cannot write over the Workspace root')
    return place
  }

  async function entry(path: string, isNew = false): Promise<Place> {
    await checkThere()
    return entryOf(root, path, isNew)
  }

  /** A place where nothing stands yet. */
  async function newEntry(path: string): Promise<Place> {
    const place = await entry(path)
    if (await isThere(place.absolute)) throw taken(path)
    return place
  }

  /** Whether an entry is still what the last save of the same stretch left. */
  async function goesOn(stretch: string, path: string): Promise<boolean> {
    const entry = await history.entry(stretch)
    if (!entry || entry.undoneBy) return false
    const versions = (await history.events(stretch)).flatMap((event) =>
      'after' in event && event.path === path ? [event.after] : [],
    )
    return versions.length > 0 && versions.at(-1) === (await history.hashOf(path))
  }

  /**
   * The file, or all in a folder, each with its signature. Fails where a folder
   * can't be read: what has no version mustn't go.
   */
  async function filesAt({ absolute, path }: Place): Promise<Map<string, string>> {
    const isFolder = (await lstat(absolute)).isDirectory()
    const files = isFolder ? filesUnder(await fileTree(root, path)) : [path]
    const found = await inGroups(files, (file) => lookInside(root, file))
    return new Map(files.map((file, place) => [file, keptSignatureOf(found[place])]))
  }

  /** What was written just now may have moved before it was on the disk. */
  async function youngSoonOnDisk(paths: string[]): Promise<void> {
    await inGroups(paths, async (path) => {
      const { file, found } = await seenInside(root, path)
      if (found && Date.now() - found.mtimeMs < IN_MEMORY_MS) soonOnDisk(file)
    })
  }

  /** Linux has names that are no text, as old ZIP files give them: no version could be kept. */
  async function checkName(path: string): Promise<void> {
    if (!path.includes('\ufffd') || (await isTakenInside(root, path))) return
    throw new WorkspacePathError(
      `The name of ${path} can't be read. Rename it in the file manager first.`,
    )
  }

  return {
    absolutePath: (path) => pathInside(root, path),
    ...readingOnly(root),
    tree: () => fileTree(root),

    writeFile: async (path, content, { over } = {}) => save(await landing(path), content, { over }),

    async editFile(path, content, stretch, over) {
      const place = await landing(path)
      const now = await textAt(place)
      if (now === content) return stretch
      if (over !== undefined && now !== null && now !== over)
        throw new WorkspaceConflictError(`${path} was changed meanwhile.`)
      const request = {
        ...(stretch && (await goesOn(stretch, place.path)) ? { id: stretch } : {}),
        actor: 'you' as const,
        label: editLabel(place.path),
      }
      return history.action(request, async () => {
        await save(place, content, { over: now ?? undefined })
        return history.currentId() ?? null
      })
    },

    async createFile(path, content = '') {
      const place = await newEntry(path)
      try {
        await save(place, content, { exclusive: true })
      } catch (problem) {
        throw (problem as NodeJS.ErrnoException).code === 'EEXIST' ? taken(path) : problem
      }
    },

    async createFolder(path) {
      await mkdir((await newEntry(path)).absolute, { recursive: true })
      await changed([], [])
    },

    async rename(from, to) {
      const source = await entry(from)
      const target = await entry(to, true)
      if (!source.path) throw new WorkspacePathError('Cannot rename the Workspace root')
      if (source.path !== target.path && isInside(source.absolute, target.absolute)) {
        throw new WorkspacePathError(`Cannot move ${from} into itself`)
      }
      const moving = await lstat(source.absolute)
      await mkdir(dirname(target.absolute), { recursive: true })
      // At once, or it would replace what another program makes there in between.
      const there = lstatSync(target.absolute, { throwIfNoEntry: false })
      if (there && !isOtherSpelling(source, target, moving, there)) throw taken(to)
      renameSync(source.absolute, target.absolute)
      try {
        await history.moved(source.path, target.path)
      } catch (problem) {
        // What can't be undone isn't done.
        await rename(target.absolute, source.absolute)
        throw problem
      }
      const moved = moving.isDirectory() ? await filesBelow(root, target.path) : [target.path]
      for (const end of [source, target]) soonOnDisk(end.absolute)
      await youngSoonOnDisk(moved)
      await changed([source.path], moved)
    },

    async remove(path, { keep = false, over } = {}) {
      const place = await entry(path)
      if (!place.path) throw new WorkspacePathError('Cannot delete the Workspace root')
      if (over !== undefined) return removeText(place, over, keep)
      const seen = await filesAt(place)
      for (const file of seen.keys()) await checkName(file)
      const remove = async () => {
        // Keeping recordings takes a while, in which an agent may write beside them.
        for (const [file, signature] of await filesAt(place))
          if (seen.get(file) !== signature) throw new OvertakenError(file)
        if (seen.has(place.path)) rmSync(place.absolute)
        else await rm(place.absolute, { recursive: true })
        soonOnDisk(place.absolute)
      }
      await history.change([...seen.keys()], remove, { force: keep, written: null })
      await changed([place.path], [])
    },

    // Kept whatever it is, or undoing the undo couldn't bring it back.
    async restore(path, version, isDue) {
      if (version === null) {
        const place = await entry(path)
        await change(place, () => rmSync(place.absolute), { written: null, isDue, keep: true })
        return changed([place.path], [])
      }
      const copy = (temporary: string) => bringVersion(version, temporary)
      await replace(await landing(path), copy, { isDue, keep: true, mode: 0o644 })
    },
  }
}

/** Changes whenever somebody writes the file or puts another in its place. */
const signatureOf = (found: Stats | null | undefined): string =>
  found ? `${found.ino} ${found.size} ${found.mtimeMs} ${found.ctimeMs}` : ''

/** History may give a recording a second name, which changes its `ctime`. */
const keptSignatureOf = (found: Stats | null | undefined): string =>
  found && found.size > MAX_FILE_BYTES
    ? `${found.ino} ${found.size} ${found.mtimeMs}`
    : signatureOf(found)

type Found = Stats | undefined

const foundNow = (absolute: string): Found => statSync(absolute, { throwIfNoEntry: false })

const signatureNow = (absolute: string) => signatureOf(foundNow(absolute))

/** Its `ctime` changes with its name. */
const isUnwritten = (before: Found, after: Found): boolean =>
  before?.ino === after?.ino && before?.size === after?.size && before?.mtimeMs === after?.mtimeMs

/** What is about to be changed; null without a file. */
async function textAt({ absolute, path }: Place): Promise<string | null> {
  const bytes = await readFile(absolute).catch(nullIfMissing)
  const text = bytes && utf8OrNull(bytes)
  if (bytes && text === null) throw new NotTextError(path)
  return text
}

const taken = (path: string) => new WorkspaceConflictError(`Already exists: ${path}`)

/** On a volume that ignores letter case, `notes.md` is already there when it becomes `Notes.md`. */
function isOtherSpelling(source: Place, target: Place, a: Stats, b: Stats): boolean {
  const plain = (path: string) => path.normalize().toLowerCase()
  return (
    source.path !== target.path &&
    plain(source.path) === plain(target.path) &&
    a.ino === b.ino &&
    a.dev === b.dev
  )
}
