/*
 * Reads a saved message part by part: its subject and addresses, then either the parts within it
 * or its own content. Content is unpacked first, then added as text or handed to `addFile`. Until
 * then everything is a latin1 string with one character for each byte, so that the bytes can be
 * had back and decoded by the charset that their own part names.
 */
import type { AddFile, FoundTexts } from './found-texts'
import { addXmlTexts } from './xml-texts'

const HEAD_END = /\r?\n\r?\n/

/** Whether a file begins as a saved message or web page does, of which most may be packed. */
export function isMail(start: Uint8Array): boolean {
  const [head = ''] = Buffer.from(start).toString('latin1').split(HEAD_END, 1)
  return /^[!-9;-~]+:/.test(head) && /^mime-version:/im.test(head)
}

/** A message: who is on it, what it says, what is attached. */
export async function addMailTexts(
  found: FoundTexts,
  bytes: Uint8Array,
  addFile: AddFile,
): Promise<void> {
  await addPart(found, Buffer.from(bytes).toString('latin1'), addFile, 0)
}

/** A part may hold parts. */
const DEEPEST = 10

async function addPart(
  found: FoundTexts,
  part: string,
  addFile: AddFile,
  depth: number,
): Promise<void> {
  // Without an empty line the whole part counts as head, and its body is empty. Folded header
  // lines are joined, as `header` reads a single line.
  const end = HEAD_END.exec(part)
  const head = part.slice(0, end?.index).replace(/\r?\n[ \t]+/g, ' ')
  const body = end ? part.slice(end.index + end[0].length) : ''
  const header = (name: string) =>
    decodedWords(new RegExp(`^${name}:[ \\t]*(.*)`, 'im').exec(head)?.[1] ?? '')
  found.add('in the subject', header('subject'))
  for (const name of ['from', 'to', 'cc', 'bcc', 'reply-to', 'sender'])
    for (const [address] of header(name).matchAll(/(?:"[^"]*"|[^",])+/g))
      found.addAuthor('in the addresses', address.replaceAll('"', ''))

  const type = header('content-type')
  const value = (name: string, of = type) =>
    new RegExp(`\\b${name}\\*?="?([^";]+)`, 'i').exec(of)?.[1]?.trim()
  const boundary = value('boundary')
  if (boundary && depth < DEEPEST) {
    // What stands before the first boundary belongs to no part. From `DEEPEST` on, parts are no
    // longer split, and a multipart goes to `addFile` whole.
    for (const inner of body.split(`--${boundary}`).slice(1))
      await addPart(found, inner.replace(/^\r?\n/, ''), addFile, depth + 1)
    return
  }
  const content = unpacked(body, header('content-transfer-encoding'))
  const file = value('filename', header('content-disposition')) ?? value('name')
  if (file) found.add('in the file names', file)
  // A part without a type counts as plain text; one with a file name goes to `addFile` even if it
  // is text.
  if (file || /^(?!text\/|$)/i.test(type)) await addFile(file ?? 'an attached file', content)
  else if (/^text\/html/i.test(type))
    addXmlTexts(found, textIn(content, value('charset')), 'in the text')
  else found.add('in the text', textIn(content, value('charset')))
}

function unpacked(body: string, way: string): Buffer {
  if (/base64/i.test(way)) return Buffer.from(body, 'base64')
  // Line ends behind a `=` go first, as they only wrap the line. Then `=C3=A9` becomes two
  // characters, and latin1 turns them into the bytes C3 A9, an `é` in UTF-8.
  return Buffer.from(/quoted/i.test(way) ? unquoted(body.replace(/=\r?\n/g, '')) : body, 'latin1')
}

const unquoted = (text: string): string =>
  text.replace(/=([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))

/** `=?utf-8?B?…?=`, as a header holds umlauts. */
const decodedWords = (text: string): string =>
  text
    .replace(/\?=\s+=\?/g, '?==?')
    .replace(/=\?([^?*]+)[^?]*\?([bq])\?([^?]*)\?=/gi, (_, charset, way, word) =>
      textIn(
        /b/i.test(way)
          ? Buffer.from(word, 'base64')
          : Buffer.from(unquoted(word.replaceAll('_', ' ')), 'latin1'),
        charset,
      ),
    )

/**
 * `TextDecoder` throws on a charset that it doesn't know; latin1 takes any byte.
 */
function textIn(bytes: Buffer, charset = 'utf-8'): string {
  try {
    return new TextDecoder(charset).decode(bytes)
  } catch {
    return bytes.toString('latin1')
  }
}
