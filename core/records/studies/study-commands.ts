import { basename, freeName } from '../../base/text'
import { now } from '../../base/time'
import { printYaml } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially, untilWritten } from '../../kernel/serially'
import { openMapping } from '../files/open-mapping'
import { textOrEmpty } from '../files/read-text'
import { trimmed } from '../files/record-fields'
import { setFields } from '../files/yaml-edits'
import { StudyError } from '../model/errors'
import { joinedText } from '../model/joined-fields'
import { STUDIES, STUDY_FILE } from '../model/paths'
import { PLAN_STARTER } from '../model/plan-starter'
import type { Study } from '../model/records'
import { STUDY_FOLDERS } from '../model/study-folders'
import { isUnnamedStudy, studySlug, UNNAMED_STUDY } from '../model/study-slug'
import { findStudy } from './list-studies'

function checkStudyName(name: unknown): string {
  const checked = trimmed(name)
  if (!checked) throw new StudyError('A Study needs a name')
  if (!studySlug(checked)) throw new StudyError('The name needs at least one letter or number')
  return checked
}

async function freeFolder(workspace: Workspace, slug: string): Promise<string> {
  const taken = await workspace.list(STUDIES)
  return `${STUDIES}/${freeName(
    slug,
    taken.map(({ name }) => name),
  )}`
}

async function openStudyFile(workspace: Workspace, folder: string) {
  const file = `${folder}/${STUDY_FILE}`
  const text = await textOrEmpty(workspace, file)
  return { file, text, document: openMapping(text, file) }
}

/** Other keys and comments that people keep in the file stay where they are. */
const writeStudy = (
  workspace: Workspace,
  { id, name, path, archived, created }: Study,
): Promise<void> =>
  untilWritten(workspace, async () => {
    const { file, text, document } = await openStudyFile(workspace, path)
    setFields(document, { id, name, archived, created })
    await workspace.writeFile(file, printYaml(document), { over: text })
  })

export const createStudy = (workspace: Workspace, name: string): Promise<Study> =>
  serially(workspace, async () => {
    const checked = checkStudyName(name)
    const path = await freeFolder(workspace, studySlug(checked))
    const study: Study = {
      id: workspace.newId('research.study'),
      name: checked,
      path,
      archived: false,
      created: now(),
    }
    try {
      await workspace.createFolder(path)
      for (const folder of STUDY_FOLDERS) await workspace.createFolder(`${path}/${folder}`)
      await workspace.createFile(`${path}/plan/plan.md`, PLAN_STARTER(checked))
      await writeStudy(workspace, study)
    } catch (problem) {
      // A full disk has room for folders, which would stand there as a Study.
      await workspace.remove(path).catch(() => undefined)
      throw problem
    }
    return study
  })

/** The name, and with it the folder, unless work under way still writes there. */
export const renameStudy = (
  workspace: Workspace,
  ref: string,
  name: string,
  from?: string,
): Promise<Study> =>
  serially(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const checked = joinedText(from, checkStudyName(name), study.name)
    const slug = studySlug(checked)
    const folder = basename(study.path)
    const fits = slug === folder || (slug === UNNAMED_STUDY && isUnnamedStudy(folder))
    const moves = !fits && !researchIsRunning(workspace)
    const path = moves ? await freeFolder(workspace, slug) : study.path
    const renamed = { ...withOwnId(workspace, study), name: checked }
    // Nothing moves when its file can't be changed, as one that is locked in the Finder.
    await writeStudy(workspace, renamed)
    if (moves) await workspace.rename(study.path, path)
    return { ...renamed, path }
  })

/** A transcription or an analysis run would go on writing into the old folder. */
const researchIsRunning = (workspace: Workspace): boolean =>
  workspace.jobs
    .list()
    .some(
      ({ kind, state }) =>
        kind.startsWith('research.') && (state === 'queued' || state === 'running'),
    )

export const archiveStudy = (workspace: Workspace, ref: string, archived = true): Promise<Study> =>
  serially(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const changed = { ...withOwnId(workspace, study), archived: archived === true }
    await writeStudy(workspace, changed)
    return changed
  })

/** Studies made or copied by hand get their id when the app first writes their file. */
const withOwnId = (workspace: Workspace, { copyOf: _, ...study }: Study): Study => ({
  ...study,
  id: study.id || workspace.newId('research.study'),
})
