import { textOfTable } from '../../../reading/all-texts/plain-text'
import { decodeHtml } from '../../../reading/convert/web/html-references'
import { lfsContent } from '../lfs-content'
import type { FindPrivate, PrivateFind } from './private-finder'

const LINE_FEED = 10

/** Git may take these for text, though what they say is packed, or stands between commands. */
const PACKED = /\.(?:pdf|rtf|eml|mht|mhtml)$/i

/** They may write Müller as `M&uuml;ller`. */
const WEB_PAGE = /\.x?html?$/i

/** Begins what a diff says of a file. */
const FILE = 'diff --git '

export interface DiffReader {
  /** Files that git shows no lines of, or none that can be read. */
  unread: Set<string>
  /** Files that git LFS keeps elsewhere, by the name of their content there. */
  elsewhere: Map<string, string>
  /** New files. */
  added: Set<string>
  read(piece: Buffer): void
  end(): PrivateFind[]
}

/** Reads a diff in pieces, and keeps what is private in its added lines. */
export function diffReader(find: FindPrivate): DiffReader {
  const found: PrivateFind[] = []
  const unread = new Set<string>()
  const elsewhere = new Map<string, string>()
  const added = new Set<string>()
  let rest: Buffer[] = []
  let named = ''
  let path: string | null = null
  let line = 0
  /** What the hunk still has: only their number tells its lines from a file's header. */
  let left = { old: 0, added: 0 }

  const take = (bytes: Buffer) => {
    if (left.old > 0 || left.added > 0) return inHunk(bytes)
    const text = bytes.toString()
    const hunk = /^@@ -\d+(?:,(\d+))? \+(\d+)(?:,(\d+))? @@/.exec(text)
    if (hunk) {
      left = { old: Number(hunk[1] ?? 1), added: Number(hunk[3] ?? 1) }
      line = Number(hunk[2])
    } else if (text.startsWith(FILE)) named = text.slice(FILE.length)
    // An empty one is named nowhere else: twice, with a blank between.
    else if (text.startsWith('new file mode '))
      added.add(pathIn(named.slice(named.length / 2 + 1))!)
    else if (text.startsWith('+++ ')) path = pathIn(text.slice(4))
    else {
      const binary = /^Binary files .* and ("?b\/.*) differ$/.exec(text)?.[1]
      const name = binary && pathIn(binary)
      if (name) unread.add(name)
    }
  }
  const inHunk = (bytes: Buffer) => {
    const mark = String.fromCharCode(bytes[0] ?? 32)
    if (mark === '\\') return // "No newline at end of file"
    if (mark !== '+') left.old--
    if (mark === '-') return
    left.added--
    if (path !== null && PACKED.test(path)) unread.add(path)
    else if (mark === '+' && path !== null) {
      // The repository may have git take any file for text, also one in two bytes a letter.
      if (bytes.includes(0)) unread.add(path)
      const text = textOfTable(bytes.subarray(1))
      const content = lfsContent(text)
      if (content) elsewhere.set(content, path)
      const shown = WEB_PAGE.test(path) ? decodeHtml(text) : text
      for (const each of find(shown, path, line)) found.push(each)
    }
    line++
  }

  return {
    unread,
    elsewhere,
    added,
    read(piece) {
      let start = 0
      for (let end = piece.indexOf(LINE_FEED); end >= 0; end = piece.indexOf(LINE_FEED, start)) {
        const last = piece.subarray(start, end)
        take(rest.length > 0 ? Buffer.concat([...rest, last]) : last)
        rest = []
        start = end + 1
      }
      if (start < piece.length) rest.push(piece.subarray(start))
    },
    end() {
      if (rest.length > 0) take(Buffer.concat(rest))
      return found
    },
  }
}

function pathIn(header: string): string | null {
  if (header === '/dev/null') return null
  // Git ends a name with blanks in a tab, and puts one with special signs in quotes.
  const name = header.startsWith('"') ? unquoted(header) : header.replace(/\t$/, '')
  return name.replace(/^b\//, '')
}

const ESCAPED: Record<string, string> = {
  a: '\x07',
  b: '\b',
  t: '\t',
  n: '\n',
  v: '\v',
  f: '\f',
  r: '\r',
}

const unquoted = (name: string): string =>
  name
    .replace(/^"|"\t?$/g, '')
    .replace(/\\(?:([0-7]{3})|(.))/g, (_, octal, sign) =>
      octal ? String.fromCharCode(Number.parseInt(octal, 8)) : (ESCAPED[sign] ?? sign),
    )
