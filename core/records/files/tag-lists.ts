import { isMap, isScalar, isSeq, type YAMLSeq } from 'yaml'
import { isMapping, openYaml, printYaml, topMap } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass } from '../../kernel/parsed-files'
import { serially, untilWritten } from '../../kernel/serially'
import { bulletMarkers, rewriteMarkers, type TagMap } from '../model/bracket-tokens'
import { StudyError } from '../model/errors'
import type { ItemType } from '../model/general-tag-rules'
import { joinFront, splitSummary } from './front-matter'
import { frontFile, yamlFile } from './parsed-text'
import { textsOf } from './record-fields'
import { findingFiles, insightFiles, referenceFiles, summaryFiles } from './record-files'
import { renamedTags } from './renamed-tags'

/**
 * The one place that knows where tag lists live: in Notes, at the head of
 * summary bullets and in the front matter of Findings and Insights.
 */

const markersFile: Parser<string[][]> = {
  name: 'bullet-markers',
  parse: (text) => bulletMarkers(text).map(({ ids }) => ids),
}

/** Every list under a key `tags`, however deep. */
function* tagListsIn(value: unknown): Generator<readonly unknown[]> {
  if (Array.isArray(value)) for (const item of value) yield* tagListsIn(item)
  else if (isMapping(value)) {
    for (const [key, item] of Object.entries(value)) {
      if (key === 'tags' && Array.isArray(item)) yield item
      yield* tagListsIn(item)
    }
  }
}

/** The same lists in a document that is being edited. */
function* tagNodesIn(node: unknown): Generator<YAMLSeq> {
  if (isSeq(node)) for (const item of node.items) yield* tagNodesIn(item)
  else if (isMap(node)) {
    for (const { key, value } of node.items) {
      if (isScalar(key) && key.value === 'tags' && isSeq(value)) yield value
      yield* tagNodesIn(value)
    }
  }
}

interface TaggedFile {
  path: string
  /** False when its lists can't be known, and so can't be rewritten. */
  parses: boolean
  lists: (readonly unknown[])[]
}

/** A kind of file that holds tags: which there are, how to read and how to rewrite them. */
interface TagPlace {
  item: ItemType
  files(workspace: ReadOnlyWorkspace): Promise<string[]>
  /** Null when there is nothing to read. */
  read(workspace: ReadOnlyWorkspace, path: string): Promise<Omit<TaggedFile, 'path'> | null>
  /** The text with its lists through the map, and how many changed; null when it doesn't parse. */
  rewrite(text: string, map: TagMap): { text: string; changed: number } | null
}

const frontMatter = {
  async read(workspace, path) {
    const file = await parsedFile(workspace, path, frontFile)
    if (!file) return null
    const { tags } = file.map
    return { parses: file.parses, lists: Array.isArray(tags) ? [tags] : [] }
  },
  rewrite(text, map) {
    const { front } = splitSummary(text)
    const document = openYaml(front ?? '')
    if (!document) return null
    const tags = front === null ? null : topMap(document)?.get('tags', true)
    const changed = isSeq(tags) && rewriteList(tags, map) ? 1 : 0
    return { text: changed ? joinFront(text, document) : text, changed }
  },
} satisfies Partial<TagPlace>

const PLACES: readonly TagPlace[] = [
  {
    item: 'notes',
    files: referenceFiles,
    async read(workspace, path) {
      const file = await parsedFile(workspace, path, yamlFile)
      return file && { parses: file.parses, lists: [...tagListsIn(file.value)] }
    },
    rewrite(text, map) {
      const renamed = renamedTags(text, map)
      if (renamed) return renamed
      const document = openYaml(text)
      if (!document) return null
      let changed = 0
      for (const list of tagNodesIn(document.contents)) if (rewriteList(list, map)) changed++
      return { text: changed ? printYaml(document) : text, changed }
    },
  },
  {
    item: 'summaries',
    files: summaryFiles,
    async read(workspace, path) {
      const lists = await parsedFile(workspace, path, markersFile)
      return lists && { parses: true, lists }
    },
    rewrite(text, map) {
      const rewritten = rewriteMarkers(text, map)
      return { text: rewritten.text, changed: rewritten.changed ? 1 : 0 }
    },
  },
  { item: 'findings', files: findingFiles, ...frontMatter },
  { item: 'insights', files: insightFiles, ...frontMatter },
]

/** Changes the texts of a list in place, each kept once with its quotes and comments. */
function rewriteList(list: YAMLSeq, map: TagMap): boolean {
  const kept = new Set<string>()
  const before = list.items.length
  let changed = false
  list.items = list.items.filter((item) => {
    if (!isScalar(item) || typeof item.value !== 'string') return true
    const next = map(item.value)
    if (next === null || kept.has(next)) return false
    kept.add(next)
    if (next !== item.value) {
      item.value = next
      item.source = undefined
      changed = true
    }
    return true
  })
  return changed || list.items.length < before
}

/** Whether the map, or a repeated id, would change a list. */
function wouldChange(list: readonly unknown[], map: TagMap): boolean {
  const kept = new Set<string>()
  return textsOf(list).some((id) => map(id) !== id || kept.size === kept.add(id).size)
}

async function taggedFiles(workspace: ReadOnlyWorkspace, place: TagPlace): Promise<TaggedFile[]> {
  const paths = await place.files(workspace)
  return Promise.all(
    paths.map(async (path) => ({
      path,
      ...((await place.read(workspace, path)) ?? { parses: false, lists: [] }),
    })),
  )
}

/** Gives each tag list, file by file; what doesn't parse has none. */
export const forEachTagList = (
  workspace: ReadOnlyWorkspace,
  see: (tags: string[], item: ItemType) => void,
): Promise<void> =>
  readPass(workspace, async () => {
    for (const place of PLACES)
      for (const { lists } of await taggedFiles(workspace, place))
        for (const list of lists) see(textsOf(list), place.item)
  })

/** The tags of a file of Notes. */
export async function tagsIn(workspace: ReadOnlyWorkspace, notesFile: string): Promise<string[]> {
  const file = await parsedFile(workspace, notesFile, yamlFile)
  return [...tagListsIn(file?.value)].flatMap(textsOf)
}

/** For each id the number of tag lists that hold it. */
export async function tagUsage(workspace: ReadOnlyWorkspace): Promise<Map<string, number>> {
  const usage = new Map<string, number>()
  await forEachTagList(workspace, (tags) => {
    for (const id of new Set(tags)) usage.set(id, (usage.get(id) ?? 0) + 1)
  })
  return usage
}

/**
 * Puts every tag list of the Workspace, or of one file, through the map and gives how many
 * changed. A file that doesn't parse stops it before anything is written: a
 * code merged in half of the files couldn't be told from one that wasn't.
 */
export const rewriteTags = (workspace: Workspace, map: TagMap, only?: string): Promise<number> =>
  serially(workspace, async () => {
    const affected: { path: string; place: TagPlace }[] = []
    for (const place of PLACES)
      for (const { path, parses, lists } of await taggedFiles(workspace, place)) {
        if (only !== undefined && path !== only) continue
        if (!parses) await rewritten(workspace, path, place, map)
        if (lists.some((list) => wouldChange(list, map))) affected.push({ path, place })
      }
    let count = 0
    const rewriteNext = async () => {
      for (let file = affected.shift(); file; file = affected.shift()) {
        const { path, place } = file
        const lists = await untilWritten(workspace, async () => {
          const { old, text, changed } = await rewritten(workspace, path, place, map)
          if (changed > 0) await workspace.writeFile(path, text, { over: old })
          return changed
        })
        count += lists
      }
    }
    // While some files are being written, the next ones are parsed.
    await Promise.all(Array.from({ length: 4 }, rewriteNext))
    return count
  })

async function rewritten(workspace: Workspace, path: string, place: TagPlace, map: TagMap) {
  const old = await workspace.readFile(path)
  const result = place.rewrite(old, map)
  if (!result) {
    throw new StudyError(
      `${path} doesn't parse, so its tags can't be updated. Fix it first (quillmoor validate).`,
    )
  }
  return { old, ...result }
}
