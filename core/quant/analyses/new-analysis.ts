/*
 * Creates an Analysis's folder with a starter script and returns the Analysis as read back. The
 * Dataset is chosen and the script composed first. Only picking a free folder name and creating
 * the file run under serially, so that two calls don't settle on the same name.
 */
import { basename, freeName, slugify } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { AnalysisError } from '../../records/model/errors'
import { listDatasets } from '../datasets/list-datasets'
import { ANALYSIS_AREA, type AnalysisRecord, SCRIPT_FILE } from '../model/analysis-records'
import { starterScript } from '../r/starter-script'
import { readAnalysis } from './analysis-folder'

/** Starts a script that reads one of the Study's Datasets. */
export async function newAnalysis(
  workspace: Workspace,
  ref: string,
  name: string,
  dataset?: string,
): Promise<AnalysisRecord> {
  const { study, datasets } = await listDatasets(workspace, ref)
  // A Dataset without a single named variable is passed over, so the error below also comes when
  // the Study has only such Datasets.
  const usable = datasets.filter(({ variables }) => variables.some((variable) => variable.name))
  const [first] = usable
  if (!first)
    throw new AnalysisError(
      `${study.name} has no Dataset yet. Import one first: an Analysis reads the Study’s Datasets.`,
    )
  const short = ({ folder }: { folder: string }) => basename(folder)
  // The Dataset may be given by folder, id or the last part of its folder. A text that matches
  // none of these, like no text at all, gives the first usable one.
  const chosen =
    usable.find((each) => dataset && [each.folder, each.id, short(each)].includes(dataset)) ?? first
  const example = chosen.variables.find(
    (variable) => variable.name && ['single', 'ordinal'].includes(variable.type),
  )
  const title = name.trim() || 'Analysis'
  const script = starterScript({
    title,
    dataset: short(chosen),
    others: usable.filter((each) => each !== chosen).map(short),
    column: example?.name ?? null,
  })
  const folder = await serially(workspace, async () => {
    const area = `${study.path}/${ANALYSIS_AREA}`
    const taken = (await workspace.list(area)).map((entry) => entry.name)
    // A name that slugify leaves empty still gets a folder, based on "analysis".
    const free = `${area}/${freeName(slugify(title) || 'analysis', taken)}`
    await workspace.createFile(`${free}/${SCRIPT_FILE}`, script)
    return free
  })
  return readAnalysis(workspace, folder)
}
