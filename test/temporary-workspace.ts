import { randomUUID } from 'node:crypto'
import { mkdir, mkdtemp, readFile, realpath, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, onTestFinished } from 'vitest'
import { builtInModules, type OpenOptions, openWorkspace } from '../core/index'
import type { Workspace } from '../core/kernel/model/workspace'

export interface TemporaryWorkspace {
  workspace: Workspace
  root: string
  dataRoot: string
  read(path: string): Promise<string>
  /** Past the Workspace, as another program would. */
  write(path: string, content: string | Uint8Array): Promise<void>
}

interface Options extends OpenOptions {
  /** Workspace path → text, written before it opens. */
  files?: Record<string, string | Uint8Array>
  /** When they were written: now unless given. */
  written?: Date
  /** False leaves the folder without a manifest. */
  setUp?: boolean
}

/** A real Workspace in a folder of its own, gone after the test. Unwatched unless asked. */
export async function temporaryWorkspace({
  files = {},
  written,
  setUp = true,
  ...options
}: Options = {}): Promise<TemporaryWorkspace> {
  const root = await temporaryFolder('workspace')
  const dataRoot = options.dataRoot ?? (await temporaryFolder('data'))
  const write = async (path: string, content: string | Uint8Array) => {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), content)
  }
  if (setUp) {
    const manifest = { id: `ws-${randomUUID()}`, format: 1 }
    await write('.quillmoor/workspace.json', `${JSON.stringify(manifest, null, 2)}\n`)
  }
  for (const [path, content] of Object.entries(files)) {
    await write(path, content)
    if (written) await utimes(join(root, path), written, written)
  }
  const workspace = await openWorkspace(root, {
    modules: builtInModules,
    watch: false,
    ...options,
    dataRoot,
  })
  afterTest(() => workspace.close())
  return { workspace, root, dataRoot, read: (path) => readFile(join(root, path), 'utf8'), write }
}

/** An empty folder of its real path, gone after the test. */
export async function temporaryFolder(name = 'folder'): Promise<string> {
  const folder = await realpath(await mkdtemp(join(tmpdir(), `quillmoor-${name}-`)))
  afterTest(() => rm(folder, { recursive: true, force: true, maxRetries: 3 }))
  return folder
}

const left: (() => Promise<void>)[] = []

/** Runs after the test, the last added first; after the file for what a hook made. */
function afterTest(work: () => Promise<void>): void {
  try {
    onTestFinished(work)
  } catch {
    left.push(work)
  }
}

afterAll(async () => {
  for (const work of left.reverse()) await work()
})
