import { basename } from '../../base/text'
import type { DropItem } from '../../documents/model/drop'
import { planTextOf } from '../../documents/plan/import-plan'
import { listSources } from '../../documents/sources/list-sources'
import { lookInside } from '../../kernel/inside'
import type { Workspace } from '../../kernel/model/workspace'
import { listDatasets } from '../../quant/datasets/list-datasets'
import { textOrEmpty } from '../../records/files/read-text'
import type { KnownFile } from '../../records/model/overview-records'
import { findStudy } from '../../records/studies/list-studies'
import { listSessions } from '../../sessions/list-sessions'
import type { SessionRecord } from '../../sessions/model/session'
import { sha256OfFile } from '../../system/hash'

type File = Pick<DropItem, 'path' | 'name' | 'size' | 'kind'>
/** Gives the name of what a file became, if it is there. */
type Look = (file: File) => Promise<string | undefined>

/**
 * Which of these files a Study has already, by their paths. Interviews gather in a folder, and who drops
 * that once more has added one to it: taken in again, everybody else would count twice.
 */
export async function knownFiles(
  workspace: Workspace,
  ref: string,
  files: readonly File[],
): Promise<Record<string, KnownFile>> {
  const { path: study } = await findStudy(workspace, ref)
  const sessions = await listSessions(workspace, study)
  const looks = [
    recordingOf(sessions),
    await originalOf(workspace, study, sessions),
    await planOf(workspace, study),
  ]
  const { datasets } = await listDatasets(workspace, study)
  const known: Record<string, KnownFile> = {}
  for (const file of files) {
    for (const look of looks) {
      // What can't be read says so when it is imported.
      const as = known[file.path] ? undefined : await look(file).catch(() => undefined)
      if (as !== undefined) known[file.path] = { as, isSame: true }
    }
    // Not all of its answers are in the Workspace to compare, and next month's may have the same name.
    const dataset = datasets.find(({ original }) => original === file.name)
    if (dataset) known[file.path] ??= { as: dataset.name, isSame: false }
  }
  return known
}

/** Hours of video are known by their name and size. */
const recordingOf =
  (sessions: readonly SessionRecord[]): Look =>
  async ({ path, name, size }) =>
    sessions.find(
      ({ recording: it }) =>
        it && (it.absolutePath === path || (it.original === name && it.size === size)),
    )?.name

/** Sessions and Documents keep the file that they were made from. */
async function originalOf(
  workspace: Workspace,
  study: string,
  sessions: readonly SessionRecord[],
): Promise<Look> {
  const sources = await listSources(workspace, study)
  const kept = [
    ...sessions.map(({ name, transcriptOrigin }) => ({ name, path: transcriptOrigin?.path })),
    ...sources.map(({ title, original }) => ({ name: title, path: original?.path })),
  ]
  const sizes = await Promise.all(
    kept.map(async ({ path }) => path && (await lookInside(workspace.root, path))?.size),
  )
  return async (file) => {
    for (const { name, path } of kept.filter((_, place) => sizes[place] === file.size)) {
      const files = [await workspace.absolutePath(path!), file.path]
      const [one, other] = await Promise.all(files.map(sha256OfFile))
      if (one === other) return name
    }
    return undefined
  }
}

const wordsOf = (text: string): string =>
  ` ${text
    .replace(/<!--.*?-->/gs, '')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `

/** Of a plan or a guide only the words are taken over. */
async function planOf(workspace: Workspace, study: string): Promise<Look> {
  const plans = (await workspace.list(`${study}/plan`)).filter(({ name }) => name.endsWith('.md'))
  const texts = await Promise.all(
    plans.map(async ({ path }) => ({ path, words: wordsOf(await textOrEmpty(workspace, path)) })),
  )
  return async ({ path, kind }) => {
    if (kind !== 'plan' && kind !== 'guide') return undefined
    const words = wordsOf(await planTextOf(path, kind === 'plan'))
    const plan = texts.find((text) => words.trim() && text.words.includes(words))
    return plan && basename(plan.path)
  }
}
