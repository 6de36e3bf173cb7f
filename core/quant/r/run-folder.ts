import { mkdir, realpath, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { basename } from '../../base/text'
import type { Workspace } from '../../kernel/model/workspace'
import { subfolders } from '../../records/files/subfolders'
import { studyOfPath } from '../../records/model/paths'
import { studyFolders } from '../../records/studies/list-studies'
import type { BrandPreset } from '../../reports/model/brand-preset'
import { CHART_SIZES } from '../../reports/model/slide-geometry'
import { hasEnd } from '../../system/read-file'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { datasetName, variablesOf } from '../datasets/dataset-record'
import { SCRIPT_FILE } from '../model/analysis-records'
import { DATA_FILE, DATASET_AREA } from '../model/dataset-records'
import { chartTheme } from './chart-theme'
import { R_HELPER } from './helper'
import { rValue } from './literals'

/** A folder outside the Workspace that one R process works in. Who makes it removes it. */
export interface RunFolder {
  path: string
  outputs: string
  manifest: string
  missing: string
  /** The script to start R with. */
  runner: string
  /** What that script calls of the helper. */
  start: string
  /** Goes into R's environment. */
  env: NodeJS.ProcessEnv
}

interface RunContext {
  brand: BrandPreset
  charts: boolean
  needs: readonly string[]
}

/** A run of the whole script, or the console's session, by what starts it. */
const RUNNERS = {
  analysis: { file: 'run.R', start: '.qm_main()' },
  session: { file: 'session.R', start: '.qm_session()' },
}

/**
 * Attaches the helper, so that the script's own variables stay apart from it. Under the name of
 * a package: to R, `library(quillmoor)` asks for one that is there already. Where the system lacks
 * the locale that it was asked for, as `en_DE.UTF-8`, R can't read an umlaut until it has another.
 */
const runnerOf = (start: string): string => `local({
  for (locale in c("C.UTF-8", "en_US.UTF-8")) {
    if (!l10n_info()[["UTF-8"]]) suppressWarnings(Sys.setlocale("LC_CTYPE", locale))
  }
  folder <- Sys.getenv("QUILLMOOR_RUN")
  helper <- attach(NULL, name = "package:quillmoor")
  for (file in c("context.R", "quillmoor.R")) {
    source(file.path(folder, file), local = helper, encoding = "UTF-8")
  }
  helper$${start}
})
`

export async function makeRunFolder(kind: keyof typeof RUNNERS): Promise<RunFolder> {
  const path = await realpath(await temporaryFolderFor(kind))
  const outputs = join(path, 'outputs')
  await mkdir(outputs)
  return {
    path,
    outputs,
    manifest: join(path, 'manifest.jsonl'),
    missing: join(path, 'missing.txt'),
    runner: join(path, RUNNERS[kind].file),
    start: RUNNERS[kind].start,
    // R leaves its temporary files behind when it is stopped.
    env: { QUILLMOOR_RUN: path, TMPDIR: path },
  }
}

/** Writes what R reads first: the context, the helper and what starts them. Gives the Datasets. */
export async function fillRunFolder(
  workspace: Workspace,
  folder: string,
  run: RunFolder,
  { brand, charts, needs, ...more }: RunContext & Record<string, unknown>,
): Promise<DatasetForR[]> {
  const datasets = await datasetsFor(workspace, folder)
  const context = {
    script: await workspace.absolutePath(`${folder}/${SCRIPT_FILE}`),
    outputs: run.outputs,
    manifest: run.manifest,
    missing_file: run.missing,
    needs,
    charts,
    used: [],
    theme: chartTheme(brand),
    sizes: CHART_SIZES,
    datasets,
    datasets_file: datasetsFile(run),
    ...more,
  }
  await Promise.all([
    writeFile(join(run.path, 'context.R'), `.qm <- list2env(${rValue(context)})\n`),
    writeFile(join(run.path, 'quillmoor.R'), R_HELPER),
    writeFile(run.runner, runnerOf(run.start)),
  ])
  return datasets
}

const datasetsFile = ({ path }: RunFolder): string => join(path, 'datasets.R')

/** Tells an R that is already running which Datasets there are now, and what they hold. */
export const renewDatasets = async (
  workspace: Workspace,
  folder: string,
  run: RunFolder,
): Promise<void> => writeFile(datasetsFile(run), rValue(await datasetsFor(workspace, folder)))

type DatasetForR = Awaited<ReturnType<typeof datasetsFor>>[number]

/** Every Dataset of the Workspace, without what is kept privately. */
export async function datasetsFor(workspace: Workspace, analysis: string) {
  const found = []
  for (const study of await studyFolders(workspace)) {
    for (const folder of await subfolders(workspace, `${study}/${DATASET_AREA}`)) {
      const data = `${folder}/${DATA_FILE}`
      if (!(await workspace.exists(data))) continue
      const file = await workspace.absolutePath(data)
      if (!(await hasEnd(file))) continue
      const { id, name } = await datasetName(workspace, folder)
      const variables = await variablesOf(workspace, folder)
      found.push({
        id,
        name,
        folder,
        short: basename(folder),
        here: study === studyOfPath(analysis),
        file,
        variables: variables
          .filter(({ name, pii }) => name && !pii)
          // A label's number would be a name in R's source text, where only the app's own stand.
          .map(({ values = [], missing = [], labels: _, ...variable }) => ({
            ...variable,
            values,
            missing,
          })),
      })
    }
  }
  return found
}
