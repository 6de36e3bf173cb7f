import {
  type Alias,
  Document,
  isAlias,
  isCollection,
  isMap,
  isNode,
  isScalar,
  isSeq,
  LineCounter,
  type Node,
  parseDocument,
  type Tags,
  visit,
  type YAMLMap,
  YAMLParseError,
} from 'yaml'
import { asMapping, type Mapping, sameData } from '../mapping'
import { type Collection, keepPlaces, readPlainNodes } from './places'
import { readPlainYaml } from './plain-yaml'
import { printChanged } from './print-changed'
import { nestsTooDeep } from './too-deep'

/**
 * Begin here: nothing else is needed to read and write YAML. `readYaml` gives plain data;
 * `openYaml`, `setKey` and `printYaml` change a file and leave the rest as somebody laid it out.
 * Nearly every file is plain enough for `plain-yaml.ts`, many times faster than the library, which
 * reads the others. `places.ts` keeps where each entry stood in the text, `layout.ts` what stands
 * around it, and `print-changed.ts` puts the changes between what nobody touched.
 */
import { noted } from './unread'

export type YamlDocument = Document
export { asMapping, isMapping, type Mapping } from '../mapping'

/**
 * Numbers that nobody changed are printed as somebody wrote them. Without this
 * `phone: 0791234567` would lose its zero as soon as another key changes.
 */
const keepWrittenNumbers = (tags: Tags): Tags =>
  tags.map((tag) => {
    if (typeof tag === 'string' || !('resolve' in tag) || !/:(int|float)$/.test(tag.tag)) return tag
    const { resolve, stringify } = tag
    if (!stringify || tag.collection) return tag
    return {
      ...tag,
      stringify(item, ctx, onComment, onChompKeep) {
        const written = item.source
        if (written && resolve && 'test' in tag && tag.test?.test(written)) {
          const value = (resolve as (text: string, fail: () => void, options: object) => unknown)(
            written,
            () => undefined,
            ctx.doc.schema ?? {},
          )
          const plain = isScalar(value) ? value.value : value
          if (Object.is(plain, item.value)) return written
        }
        return stringify(item, ctx, onComment, onChompKeep)
      },
    }
  })

/** The library prints its warnings, which would stand among what the tool says. */
const QUIET = { prettyErrors: false, logLevel: 'error' } as const
type ParseOptions = Parameters<typeof parseDocument>[1]
const OPTIONS = { ...QUIET, customTags: keepWrittenNumbers } as const
const AS_TEXT = { ...QUIET, schema: 'failsafe' } as const

/** What a document was read from: printing it leaves alone what nobody changed. */
const texts = new WeakMap<YamlDocument, string>()

/** The document to edit in place, or null when the text doesn't parse. */
export function openYaml(text: string): YamlDocument | null {
  const document = new Document(undefined, OPTIONS)
  const contents = readPlainNodes(text, document.schema)
  if (contents) document.contents = contents
  const opened = contents ? document : parsed(text, { ...OPTIONS, keepSourceTokens: true })
  if (!opened) return null
  if (!contents) keepPlaces(opened.contents, text)
  texts.set(opened, text)
  return opened
}

function byLibrary(text: string, options: ParseOptions): YamlDocument {
  if (!nestsTooDeep(text)) return parseDocument(text, options)
  const document = new Document(undefined, options)
  const message = 'Lists and keys stand in each other too deep to be read.'
  document.errors.push(new YAMLParseError([0, 0], 'IMPOSSIBLE', message))
  return document
}

/** As the library reads it; null when it finds a mistake. */
function parsed(text: string, options: ParseOptions): YamlDocument | null {
  const document = byLibrary(text, options)
  const isBroken =
    document.errors.length > 0 || (text.includes('*') && lostAliases(document).length > 0)
  return isBroken ? null : document
}

/**
 * `title: *important` parses, but names an anchor that nobody set, so it can't
 * be read or written; nor can one that stands inside what it names.
 */
function lostAliases(document: YamlDocument): Alias[] {
  const lost: Alias[] = []
  // The library would go through the whole document for each.
  const named = new Map<string, Node>()
  visit(document, {
    Node(_key, node, around) {
      if (!isAlias(node)) {
        if (node.anchor) named.set(node.anchor, node)
        return
      }
      const meant = named.get(node.source)
      if (!meant || around.includes(meant)) lost.push(node)
    },
  })
  return lost
}

/** Plain data, or undefined when the text doesn't parse. */
export function readYaml(text: string): unknown {
  const plain = readPlainYaml(text)
  if (plain !== undefined) return plain
  return noted(text, dataOf(parsed(text, OPTIONS)))
}

function dataOf(document: YamlDocument | null): unknown {
  try {
    return document?.toJS()
  } catch {
    return undefined // an alias without its anchor, or far too many of them
  }
}

/** A file's mapping; empty when it holds anything else or doesn't parse. */
export const readMapping = (text: string): Mapping => asMapping(readYaml(text)) ?? {}

/** Every scalar as the text it was written as: `0012` and `2026-01-02` stay so. */
export function readYamlAsText(text: string): unknown {
  const document = byLibrary(text, AS_TEXT)
  return noted(text, document.errors.length > 0 ? undefined : dataOf(document))
}

/** The document's top mapping, to be filled line by line; one that is empty gets one. */
export function topMap(document: YamlDocument): YAMLMap | null {
  const { contents } = document
  if (contents === null || (isScalar(contents) && contents.value === null))
    document.contents = document.createNode({}) as never
  const map = document.contents
  if (!isMap(map)) return null
  if (map.items.length === 0) map.flow = false
  return map
}

/**
 * Sets a key and keeps its place, its comments and the way it was written: a
 * list on one line stays on one line. `undefined` removes the key.
 */
export function setKey(document: YamlDocument, map: YAMLMap, key: string, value: unknown): void {
  if (value === undefined) {
    map.delete(key)
    return
  }
  const old = map.get(key, true) as unknown
  if (isScalar(old) && !isNode(value) && (value === null || typeof value !== 'object')) {
    if (old.value === value) return
    old.value = value
    old.source = undefined
    // A style chosen for another text may not fit this one; quotes always do.
    if (!old.type?.startsWith('QUOTE')) old.type = undefined
    return
  }
  const node = isNode(value) ? value : document.createNode(value)
  if (!isCollection(old) || old.anchor || !turnInto(document, old, node)) map.set(key, node)
}

/** Makes a list or mapping hold what another does; what both hold stays as it was written. */
function turnInto(document: YamlDocument, old: Collection, next: unknown): boolean {
  // An empty one has no style of its own: `[]` is the only way to write it.
  if (old.items.length === 0) return false
  if (isSeq(old) && isSeq(next)) {
    const left = [...old.items] as Node[]
    old.items = (next.items as Node[]).map((item) => {
      const data = item.toJS(document)
      const known = left.findIndex((each) => sameData(each.toJS(document), data))
      return known < 0 ? item : left.splice(known, 1)[0]
    })
    return true
  }
  if (!isMap(old) || !isMap(next)) return false
  old.items = old.items.filter(({ key }) => next.has(key))
  for (const { key, value } of next.items)
    setKey(document, old, String(key), isScalar(value) ? value.value : value)
  return true
}

/** Lends the library's printer to single values. */
let blank: YamlDocument | undefined

/** What nobody changed stays as it was written. `width` 0 never folds long lines. */
export function printYaml(document: YamlDocument, width: 80 | 0 = 80): string {
  const text = texts.get(document)
  if (text !== undefined) {
    blank ??= new Document(undefined, OPTIONS)
    const changed = printChanged(text, document, width, blank)
    if (changed === text || (changed !== null && holds(changed, document))) return changed
  }
  return document.toString({ lineWidth: width, flowCollectionPadding: true })
}

/** Whether a text reads as the document does: a rare layout may need to be written anew. */
const holds = (text: string, document: YamlDocument): boolean =>
  sameData(readYaml(text) ?? {}, document.toJS() ?? {})

/** A new file's text, with comment lines above that explain it. */
export function writeYaml(value: unknown, header = '', width: 80 | 0 = 80): string {
  const body = printYaml(new Document(value), width)
  return header ? `${header.replace(/^(?!#)(?=.)/gm, '# ').trimEnd()}\n${body}` : body
}

export interface YamlProblem {
  message: string
  line: number
}

/** The mistakes people make most; the library tells them in terms of how it reads. */
const PLAIN_WORDS: [library: string, plain: string][] = [
  [
    'Nested mappings are not allowed in compact mappings',
    'A value can\'t hold another "key: value". Put a text with a colon in quotes.',
  ],
  [
    'Unexpected scalar at node end',
    'The text goes on after its closing quote or bracket. Put all of it in quotes, and write \\" for quotes inside.',
  ],
  [
    'Implicit keys need to be on a single line',
    'This line is no "key: value": a key ends with a colon and a space.',
  ],
  [
    'Implicit map keys need to be followed by map values',
    'This line is no "key: value": a key ends with a colon and a space.',
  ],
  ['Unexpected block-seq-ind on same line with key', 'A list begins on the line below its key.'],
  ['Plain value cannot start with', 'Put a text that begins with this character in quotes.'],
  ['Map keys must be unique', 'This key is there already. Keep one of the two.'],
  ['Flow sequence in block collection', 'A list that opens with [ is missing its ].'],
  ['Flow map in block collection', 'An entry that opens with { is missing its }.'],
  ['Block collections are not allowed within flow', 'A comma is missing between two entries.'],
  ['Missing closing', 'A text that opens with a quote is missing the closing one.'],
  ['All mapping items must start at the same column', "This line isn't indented like those above."],
  ['Sequence item without - indicator', "This line isn't indented like those above."],
  [
    'Source contains multiple documents',
    'The line --- begins a second document here. Take it out: the file holds one.',
  ],
]

const inPlainWords = (message: string): string =>
  PLAIN_WORDS.find(([library]) => message.startsWith(library))?.[1] ??
  message.split('\n', 1)[0] ??
  ''

interface YamlWithLines {
  value: unknown
  problems: YamlProblem[]
  lineOf(keyPath: readonly (string | number)[]): number | undefined
}

/** Plain data with the line of every key, for checks that point at a line. */
export function readYamlWithLines(text: string): YamlWithLines {
  const value = readPlainYaml(text)
  if (value === undefined) return parseWithLines(text)
  // Lines are asked for where something is wrong, and most files are right.
  let lineOf: YamlWithLines['lineOf'] | undefined
  return {
    value,
    problems: [],
    lineOf(keyPath) {
      lineOf ??= linesOf(openYaml(text), text)
      return lineOf(keyPath)
    },
  }
}

/** Finds the line of a key, or of the last thing on the way to it that is there. */
function linesOf(document: YamlDocument | null, text: string): YamlWithLines['lineOf'] {
  const lines = new LineCounter()
  for (let at = 0; at >= 0; at = text.indexOf('\n', at) + 1 || -1) lines.addNewLine(at)
  return (keyPath) => {
    for (let length = keyPath.length; document && length >= 0; length--) {
      const node = length === 0 ? document.contents : document.getIn(keyPath.slice(0, length), true)
      if (isNode(node) && node.range) return lines.linePos(node.range[0]).line
    }
    return undefined
  }
}

/** The same with every scalar as the text it was written as. */
export const readTextYamlWithLines = (text: string): YamlWithLines => parseWithLines(text, AS_TEXT)

function parseWithLines(text: string, options: ParseOptions = OPTIONS): YamlWithLines {
  const lines = new LineCounter()
  const document = byLibrary(text, { ...options, lineCounter: lines })
  const problems = document.errors.map((error) => ({
    message: inPlainWords(error.message),
    line: lines.linePos(error.pos[0]).line,
  }))
  for (const { source, range } of lostAliases(document)) {
    const message = `Nothing is named "${source}" for the alias *${source}. Put a text that begins with * in quotes.`
    problems.push({ message, line: lines.linePos(range?.[0] ?? 0).line })
  }
  return {
    value: noted(text, problems.length > 0 ? undefined : dataOf(document)),
    problems,
    lineOf: linesOf(document, text),
  }
}
