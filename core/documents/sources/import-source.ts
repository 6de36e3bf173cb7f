/*
 * Brings a file from disk into a Study as a Document folder holding the original, its text as
 * Markdown and a `source.yaml`. `probeSource` looks at the file without making anything;
 * `importSource` uses it, checks the request and starts a job. The job reads the text first, then
 * makes the folder and fills it, with `source.yaml` last. A failure or cancellation once the
 * folder exists goes through `abandonImport`; success hands back the folder's path, from which the
 * finished record is read.
 */
import { basename, isAbsolute, normalize } from 'node:path'
import { extensionOf, withoutExtension } from '../../base/text'
import { now } from '../../base/time'
import { writeYaml } from '../../base/yaml'
import { insideWorkspace, refuseLinkOut } from '../../kernel/import-source'
import type { JobContext } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { readHead } from '../../reading/convert/file-head'
import { SourceFormatError } from '../../reading/convert/markdown-text'
import { notReadable, sourceAdapterFor } from '../../reading/convert/read-document'
import { readSourceFile } from '../../reading/convert/read-source-file'
import { documentKind } from '../../reading/sorting/document-kind'
import { dateInName } from '../../reading/sorting/name-rules'
import { SourceError } from '../../records/model/errors'
import type { Study } from '../../records/model/records'
import { abandonImport, type Move, newImportFolder } from '../../records/studies/import-folder'
import { findStudy } from '../../records/studies/list-studies'
import { jobFailure } from '../../sessions/model/disk-full'
import { copyFileAtomic } from '../../system/atomic-file'
import {
  SOURCE_AREA,
  SOURCE_FILE,
  SOURCE_TEXT,
  type SourceProbe,
  type SourceRecord,
  type SourceRequest,
} from '../model/source'
import { readSource } from './list-sources'
import { withOwnNumbers } from './own-numbers'
import { checkDate, checkKind, stakeholderOf } from './source-fields'

/**
 * Also heads the file that `edit` starts when a `source.yaml` is empty, so both ways of writing
 * one explain the same keys.
 */
export const SOURCE_HEADER = [
  '# One Document. `id` is stable: never change it. `source.md` beside this file is',
  '# the text Notes anchor to; `file` is the original document, kept as it was.',
  '# `kind`: field-notes, diary-entry, desk-research, support-tickets, stakeholder-notes or other.',
].join('\n')

/** What a file would become as a Document, before anything is made. */
export async function probeSource(_: unknown, given: string): Promise<SourceProbe> {
  if (typeof given !== 'string' || !isAbsolute(given))
    throw new SourceError('Choose a document to add.')
  // Normalized before the link check and the read, so both see one path: `/a/../b.md` is handled
  // as `/b.md`.
  const path = normalize(given)
  await refuseLinkOut(path)
  // Only ENOENT becomes a message about a missing document; other problems, such as a refused
  // permission, pass on unchanged.
  const { head, size } = await readHead(path).catch((problem: NodeJS.ErrnoException) => {
    throw problem.code === 'ENOENT' ? new SourceError(`Document not found: ${path}`) : problem
  })
  const name = basename(path)
  const adapter = sourceAdapterFor(name, head)
  if (!adapter) throw new SourceError(notReadable(name))
  // A suggestion from the name alone. `importSource` does not take it over: a request without a
  // kind gets `other`.
  const { kind } = documentKind({ name })
  return { path, name, size, format: adapter.format, kind, date: dateInName(name) }
}

/**
 * What `importSource` has settled before the job starts; the job itself does not see the request.
 */
interface NewSource {
  study: Study
  title: string
  probe: SourceProbe
  /** Workspace path of the file when it moves in. */
  move: string | null
  /** What `source.yaml` says besides what every Document has. */
  given: Partial<Pick<SourceRecord, 'kind' | 'stakeholder' | 'date'>>
}

/** Adds a document to a Study: its original as it was, and its text as Markdown. */
export async function importSource(
  workspace: Workspace,
  request: SourceRequest,
): Promise<SourceRecord> {
  // The Study, file, kind and date are checked ahead of the job, so a bad request throws here
  // without starting one or making a folder.
  const study = await findStudy(workspace, request.study)
  const probe = await probeSource(workspace, request.source)
  const move = request.move ? insideWorkspace(workspace, probe.path) : null
  // A title of blanks counts as none: for `interview.docx` it becomes `interview`.
  const title = request.title?.trim() || withoutExtension(probe.name)
  const kind = checkKind(request.kind ?? 'other')
  const date = checkDate(request.date)
  const stakeholder = stakeholderOf(kind, request.stakeholder)
  const given = { kind, stakeholder, date }
  const job = workspace.jobs.start(
    { kind: 'research.source', title: `Adding ${title}` },
    (context) => addInJob(workspace, context, { study, title, probe, move, given }),
  )
  return readSource(workspace, await job.result)
}

async function addInJob(
  workspace: Workspace,
  context: JobContext,
  source: NewSource,
): Promise<string> {
  context.progress(null, 'Reading the text')
  // Before the folder is made, so a document that can't be read leaves nothing to clear away.
  const { format, markdown } = await textOf(source.probe.path, context)
  context.checkCancelled()
  const { study, title, probe, move } = source
  // Just the making of the folder is serialized; the reading above, which may take long, doesn't
  // hold up other work on the workspace.
  const folder = await serially(workspace, () =>
    newImportFolder(workspace, study, SOURCE_AREA, title),
  )
  // The stored file has a fixed base name; the given one is kept under `original` in the meta.
  // Without an extension the format supplies it: a file `notes` read as `md` is stored as
  // `original.md`.
  const original = `original${extensionOf(probe.name) || `.${format}`}`
  const path = `${folder}/${original}`
  const moving: Move | undefined = move === null ? undefined : { from: move, to: path }
  try {
    // A move takes the file away from its old place, which is why `abandonImport` below is handed
    // the same pair of paths.
    if (moving) await workspace.rename(moving.from, moving.to)
    // Recorded, so that undoing takes the whole folder back.
    else
      await workspace.history.change(path, async () =>
        copyFileAtomic(probe.path, await workspace.absolutePath(path)),
      )
    context.checkCancelled()
    await workspace.writeFile(`${folder}/${SOURCE_TEXT}`, markdown)
    // The id reaches the disk with `source.yaml`, the last file written, so until then
    // `readSource` can't find the Document by id.
    const id = workspace.newId('research.source')
    const { kind, stakeholder, date } = source.given
    // `file` is the name inside the folder and `original` the name the file came with. A null
    // stakeholder or date is left out rather than written as an empty key.
    const meta = {
      id,
      title,
      kind,
      file: original,
      original: probe.name,
      format,
      ...(stakeholder && { stakeholder }),
      ...(date && { date }),
      imported: now(),
      source: 'manual',
      author: await workspace.researcher(),
    }
    await workspace.writeFile(`${folder}/${SOURCE_FILE}`, writeYaml(meta, SOURCE_HEADER, 0))
    context.log(`${title} added as ${id} in ${folder}`)
    // The last point at which cancelling still undoes the import; it throws into the catch below
    // although all three files are written.
    context.checkCancelled()
    return folder
  } catch (problem) {
    // Names all three files, whichever of them had been written when the problem came.
    await abandonImport(workspace, folder, [original, SOURCE_TEXT, SOURCE_FILE], moving)
    throw jobFailure(context, problem)
  }
}

async function textOf(file: string, { signal }: JobContext) {
  try {
    const { format, markdown } = await readSourceFile(file, signal)
    // What was written as Markdown means its lists.
    return { format, markdown: format === 'md' ? markdown : withOwnNumbers(markdown) }
  } catch (problem) {
    // A format problem becomes a `SourceError` with the same message; anything else, a
    // cancellation included, keeps its own type.
    throw problem instanceof SourceFormatError ? new SourceError(problem.message) : problem
  }
}
