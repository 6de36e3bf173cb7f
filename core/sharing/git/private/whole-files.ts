import { lstat } from 'node:fs/promises'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { entryInside } from '../../../kernel/inside'
import { isDocument } from '../../../reading/all-texts/is-document'
import { isText, LOOKED_AT, linesIn } from '../../../reading/all-texts/plain-text'
import { readAllTexts } from '../../../reading/all-texts/read-all-texts'
import type { PlacedTexts } from '../../../reading/model/placed-texts'
import { openFile, readFile } from '../../../system/read-file'
import { lfsContent, lfsStore } from '../lfs-content'
import { readBlobs } from '../read-blobs'
import type { Repository } from '../repository'
import type { FindPrivate, PrivateFind } from './private-finder'

export interface FileVersion {
  path: string
  /** Of its content in git. */
  id: string
}

/** Of these, only what the system adds can be read. */
const APPLES_OWN = /\.(?:pages|numbers|key)$/i

/** The window answers in between. */
const LINES_A_TURN = 1000

/**
 * Searches files that git shows no lines of: documents, texts in two bytes a letter, what git LFS
 * keeps, or because a file that came with the repository says so.
 */
export class WholeFiles {
  /** By their contents: a Sync looks through what it sends more than once. */
  private readonly documents = new Map<string, PlacedTexts[]>()
  /** Documents whose text nobody can read: scans, what a password protects, Apple's own formats. */
  readonly unreadable = new Set<string>()
  private store: ReturnType<typeof lfsStore> | null = null

  constructor(
    private readonly repo: Repository,
    private readonly find: FindPrivate,
  ) {}

  async findsIn(files: readonly FileVersion[]): Promise<PrivateFind[]> {
    const found: PrivateFind[] = []
    for (const { path, id } of await this.withTexts(files)) {
      const known = this.documents.get(id)
      const bytes = known ? null : (await readBlobs(this.repo, [id])).get(id)
      if (known) found.push(...(await this.findsInDocument(path, known)))
      if (bytes)
        found.push(...(await this.findsInFile(path, id, bytes, bytes.subarray(0, LOOKED_AT))))
    }
    return found
  }

  /** What git LFS would send for a file; of recordings, only the start is read. */
  async findsInLfs(path: string, content: string): Promise<PrivateFind[]> {
    this.store ??= lfsStore(this.repo)
    const file = (await this.store)?.(content)
    const start = file ? await startOfFile(file) : null
    return file && start ? this.findsInFile(path, content, file, start) : []
  }

  private async findsInFile(
    path: string,
    id: string,
    file: string | Buffer,
    start: Buffer,
  ): Promise<PrivateFind[]> {
    if (isDocument(start)) {
      const texts = this.documents.get(id) ?? (await readAllTexts(file))
      this.documents.set(id, texts)
      if (texts.length === 0 || APPLES_OWN.test(path)) this.unreadable.add(path)
      if (texts.length > 0) return this.findsInDocument(path, texts)
    }
    if (!isText(start)) return []
    const lines = linesIn(typeof file === 'string' ? await readFile(file) : file)
    const elsewhere = linesIn(start).map(lfsContent).find(Boolean)
    return [
      ...(await this.findsInLines(path, lines)),
      ...(elsewhere ? await this.findsInLfs(path, elsewhere) : []),
    ]
  }

  private async findsInDocument(
    path: string,
    texts: readonly PlacedTexts[],
  ): Promise<PrivateFind[]> {
    const found: PrivateFind[] = []
    for (const { place, lines } of texts)
      for (const find of await this.findsInLines(path, lines)) found.push({ ...find, place })
    return found
  }

  private async findsInLines(path: string, lines: readonly string[]): Promise<PrivateFind[]> {
    const found: PrivateFind[] = []
    for (const [at, text] of lines.entries()) {
      if (at % LINES_A_TURN === LINES_A_TURN - 1) await nextTurn()
      found.push(...this.find(text, path, at + 1))
    }
    return found
  }

  /** There may be thousands of images: the start of the file in the folder tells most of them. */
  private async withTexts(files: readonly FileVersion[]): Promise<FileVersion[]> {
    const input = files.map(({ id }) => `${id}\n`).join('')
    const { out } = await this.repo.git(['cat-file', '--batch-check=%(objectsize)'], { input })
    const sizes = out.split('\n').map(Number)
    const found: FileVersion[] = []
    for (const [at, file] of files.entries()) {
      const disk = await entryInside(this.repo.root, file.path)
      const isSame = (await lstat(disk).catch(() => null))?.size === sizes[at]
      const start = isSame ? await startOfFile(disk) : null
      if (!start || isText(start) || isDocument(start)) found.push(file)
    }
    return found
  }
}

async function startOfFile(file: string): Promise<Buffer | null> {
  const opened = await openFile(file).catch(() => null)
  if (!opened) return null
  try {
    const { buffer, bytesRead } = await opened.file.read(Buffer.alloc(LOOKED_AT), 0, LOOKED_AT, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await opened.file.close()
  }
}
