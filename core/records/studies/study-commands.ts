import { basename, freeName } from '../../base/text'
import { now } from '../../base/time'
import { printYaml, readMapping } from '../../base/yaml'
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
import { findStudy, studyFrom } from './list-studies'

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

/**
 * Other keys and comments that people keep in the file stay where they are. `change` goes by the very
 * text that it is written over: another program may have corrected it a moment ago.
 */
async function changeStudy(
  workspace: Workspace,
  { copyOf, ...found }: Study,
  change: (written: Study) => Partial<Study> = () => ({}),
): Promise<Study> {
  const file = `${found.path}/${STUDY_FILE}`
  const text = await textOrEmpty(workspace, file)
  const document = openMapping(text, file)
  const written = text.trim() ? studyFrom(found.path, readMapping(text)) : found
  // Studies made or copied by hand get their id when the app first writes their file.
  const id = (!copyOf && written.id) || workspace.newId('research.study')
  const study = { ...written, id, ...change(written) }
  const { name, archived, created } = study
  setFields(document, { id, name, archived, created })
  await workspace.writeFile(file, printYaml(document), { over: text })
  return study
}

export const createStudy = (workspace: Workspace, name: string): Promise<Study> =>
  serially(workspace, async () => {
    const checked = checkStudyName(name)
    const path = await freeFolder(workspace, studySlug(checked))
    try {
      await workspace.createFolder(path)
      for (const folder of STUDY_FOLDERS) await workspace.createFolder(`${path}/${folder}`)
      await workspace.createFile(`${path}/plan/plan.md`, PLAN_STARTER(checked))
      const study = { id: '', name: checked, path, archived: false, created: now() }
      return await untilWritten(workspace, () => changeStudy(workspace, study))
    } catch (problem) {
      // A full disk has room for folders, which would stand there as a Study.
      await workspace.remove(path).catch(() => undefined)
      throw problem
    }
  })

/** The name, and with it the folder, unless work under way still writes there. */
export const renameStudy = (
  workspace: Workspace,
  ref: string,
  name: string,
  from?: string,
): Promise<Study> =>
  serially(workspace, async () => {
    const checked = checkStudyName(name)
    // Nothing moves when its file can't be changed, as one that is locked in the Finder.
    const study = await changeStudy(workspace, await findStudy(workspace, ref), (written) => ({
      name: joinedText(from, checked, written.name),
    }))
    const slug = studySlug(study.name)
    const folder = basename(study.path)
    const fits = slug === folder || (slug === UNNAMED_STUDY && isUnnamedStudy(folder))
    if (fits || researchIsRunning(workspace)) return study
    const path = await freeFolder(workspace, slug)
    await workspace.rename(study.path, path)
    return { ...study, path }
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
  serially(workspace, async () =>
    changeStudy(workspace, await findStudy(workspace, ref), () => ({
      archived: archived === true,
    })),
  )
