/*
 * Makes the Explorer rows for a Study's Documents, Datasets, Analyses and Reports. Each function
 * takes the Study's folder, has its records listed, and turns every one into a row through
 * recordItem, adding the detail that its kind calls for. Documents are read from their own files
 * here and sorted by label, while the other three keep the order of the list they get.
 */
import { basename } from '../../base/text'
import type { Mapping } from '../../base/yaml'
import { DOCUMENT_KIND, documentKindOf } from '../../documents/model/document-kinds'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { listAnalyses } from '../../quant/analyses/list-analyses'
import { datasetNames } from '../../quant/datasets/list-datasets'
import { listReports } from '../../records/files/list-reports'
import { readMappingFile } from '../../records/files/parsed-text'
import { textOf } from '../../records/files/record-fields'
import { subfolders } from '../../records/files/subfolders'
import { byLabel, recordItem } from './items'

/** A Study's Documents by title. */
export async function sourceItems(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ExplorerItem[]> {
  const folders = await subfolders(workspace, `${study}/sources`)
  return byLabel(
    await Promise.all(
      folders.map(async (path) =>
        sourceItem(path, await readMappingFile(workspace, `${path}/source.yaml`)),
      ),
    ),
  )
}

function sourceItem(folder: string, source: Mapping): ExplorerItem {
  const kind = documentKindOf(source.kind)
  // A Document without a usable title is shown by the name of its folder.
  const title = textOf(source.title) ? String(source.title) : basename(folder)
  // A missing or empty id, or one that is no string, leaves the folder as the ref, so that the row
  // can still be opened.
  const ref = typeof source.id === 'string' && source.id ? source.id : folder
  const item = recordItem(folder, title, DOCUMENT_KIND[kind].icon, { id: 'research.source', ref })
  // Two kinds alone have a detail: whose notes they are, or the day of a diary entry. An entry
  // without a readable date falls back to the day of its import. When nothing is found the key is
  // left out.
  const detail =
    kind === 'stakeholder-notes'
      ? textOf(source.stakeholder)
      : kind === 'diary-entry'
        ? (dayOf(source.date) ?? dayOf(source.imported))
        : null
  return { ...item, rename: 'renameSource', ...(detail && { detail }) }
}

/**
 * Takes the day from the start of a text: 2026-02-03T10:00:00Z gives 2026-02-03. The digits are
 * not checked as a real date, and a value that is no string gives null.
 */
const dayOf = (value: unknown): string | null =>
  typeof value === 'string' ? (/^\d{4}-\d{2}-\d{2}/.exec(value)?.[0] ?? null) : null

export async function datasetItems(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ExplorerItem[]> {
  const datasets = await datasetNames(workspace, study)
  return datasets.map(({ folder, name }) =>
    recordItem(folder, name, 'dataset', { id: 'research.dataset', ref: folder }),
  )
}

export async function analysisItems(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ExplorerItem[]> {
  const analyses = await listAnalyses(workspace, study)
  // Analyses are opened by their folder, and a single stale entry marks the row.
  return analyses.map(({ folder, name, stale }) => ({
    ...recordItem(folder, name, 'chart', { id: 'research.analysis', ref: folder }),
    ...(stale.length > 0 && { detail: 'out of date' }),
  }))
}

export async function reportItems(
  workspace: ReadOnlyWorkspace,
  study: string,
): Promise<ExplorerItem[]> {
  const reports = await listReports(workspace, study)
  // Any form other than deck is labelled as a Document.
  return reports.map(({ folder, title, form }) => ({
    ...recordItem(folder, title, 'report', { id: 'research.report', ref: folder }),
    detail: form === 'deck' ? 'Deck' : 'Document',
  }))
}
