import { basename, freeName, slugify } from '../../base/text'
import { now } from '../../base/time'
import { printYaml, setKey, topMap, type YamlDocument } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { openMapping } from '../files/open-mapping'
import { textOrEmpty } from '../files/read-text'
import { trimmed } from '../files/record-fields'
import { StudyError } from '../model/errors'
import { STUDIES, STUDY_FILE, STUDY_FOLDERS } from '../model/paths'
import type { Study } from '../model/records'
import { PLAN_STARTER } from '../model/text-forms'
import { findStudy } from './study-file'

export function checkStudyName(name: unknown): string {
  const checked = trimmed(name)
  if (!checked) throw new StudyError('A Study needs a name')
  if (!slugify(checked)) throw new StudyError('The name needs at least one letter or number')
  return checked
}

async function freeFolder(workspace: Workspace, slug: string): Promise<string> {
  const taken = await workspace.list(STUDIES)
  return `${STUDIES}/${freeName(
    slug,
    taken.map(({ name }) => name),
  )}`
}

const openStudyFile = async (workspace: Workspace, folder: string): Promise<YamlDocument> => {
  const file = `${folder}/${STUDY_FILE}`
  return openMapping(await textOrEmpty(workspace, file), file)
}

/** Other keys and comments that people keep in the file stay where they are. */
async function writeStudy(
  workspace: Workspace,
  { id, name, path, archived, created }: Study,
  document: YamlDocument,
): Promise<void> {
  for (const [key, value] of Object.entries({ id, name, archived, created })) {
    if (value !== undefined) setKey(document, topMap(document)!, key, value)
  }
  await workspace.writeFile(`${path}/${STUDY_FILE}`, printYaml(document))
}

export const createStudy = (workspace: Workspace, name: string): Promise<Study> =>
  serially(workspace, async () => {
    const checked = checkStudyName(name)
    const path = await freeFolder(workspace, slugify(checked))
    const study: Study = {
      id: workspace.newId('research.study'),
      name: checked,
      path,
      archived: false,
      created: now(),
    }
    await workspace.createFolder(path)
    for (const folder of STUDY_FOLDERS) await workspace.createFolder(`${path}/${folder}`)
    await workspace.createFile(`${path}/plan/plan.md`, PLAN_STARTER(checked))
    await writeStudy(workspace, study, openMapping('', path))
    return study
  })

/** The name, and with it the folder, unless work under way still writes there. */
export const renameStudy = (workspace: Workspace, ref: string, name: string): Promise<Study> =>
  serially(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const checked = checkStudyName(name)
    const document = await openStudyFile(workspace, study.path)
    const slug = slugify(checked)
    const moves = slug !== basename(study.path) && !researchIsRunning(workspace)
    const path = moves ? await freeFolder(workspace, slug) : study.path
    if (moves) await workspace.rename(study.path, path)
    const renamed = { ...study, id: idOf(workspace, study), name: checked, path }
    await writeStudy(workspace, renamed, document)
    return renamed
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
    const document = await openStudyFile(workspace, study.path)
    const changed = { ...study, id: idOf(workspace, study), archived: archived === true }
    await writeStudy(workspace, changed, document)
    return changed
  })

/** Studies made by hand get their id when the app first writes their file. */
const idOf = (workspace: Workspace, study: Study): string =>
  study.id || workspace.newId('research.study')
