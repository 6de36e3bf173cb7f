import { createChain } from '../base/chain'
import { figure } from '../base/text'
import type { LocalIndex } from './index-database'
import type { JobRunner } from './model/jobs'
import type { ModuleRegistry } from './model/workspace'

export interface WorkspaceIndex {
  /** Null until it is started, and for good in a Workspace that isn't watched. */
  readonly current: LocalIndex | null
  /** Opens the index and goes through the files; gives them. Nothing when it is open already. */
  start(stateDir: string, listFiles: () => Promise<string[]>): Promise<string[]>
  /** Takes in a change: what is gone (whole folders too), then files that are there. */
  changed(gone: readonly string[], files: readonly string[]): Promise<void>
  idle(): Promise<void>
  close(): Promise<void>
}

/** Keeps the index in step with the files, one change after another. */
export function createWorkspaceIndex(
  root: string,
  registry: ModuleRegistry,
  jobs: JobRunner,
): WorkspaceIndex {
  const queue = createChain()
  let current: LocalIndex | null = null

  /** The index is a help, never a reason for a write to fail. */
  const queued = (work: (index: LocalIndex) => void | Promise<void>) =>
    queue
      .run(async () => current && work(current))
      .then(
        () => undefined,
        () => undefined,
      )

  return {
    get current() {
      return current
    },
    async start(stateDir, listFiles) {
      if (current) return []
      // Only here, so that the tool starts without loading a database.
      const { openLocalIndex } = await import('./index-database')
      current = await openLocalIndex(root, stateDir, registry)
      let files: string[] = []
      const spec = { kind: 'index', title: 'Indexing Workspace', cancellable: false }
      await jobs.start(spec, ({ progress }) =>
        queued(async (index) => {
          files = await listFiles()
          await index.rebuild(files, (done, total) =>
            progress(done / total, `${figure(done)} of ${figure(total)} files`),
          )
        }),
      ).result
      return files
    },
    changed: (gone, files) =>
      queued(async (index) => {
        for (const path of gone) index.forgetUnder(path)
        for (const path of files) await index.update(path)
      }),
    idle: queue.idle,
    async close() {
      await queue.idle()
      current?.close()
      current = null
    },
  }
}
