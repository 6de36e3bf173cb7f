import type { AsideKind, DatasetImportRequest, DatasetPreview } from './dataset-import'
import type { DatasetPage } from './dataset-page'
import type { DatasetRecord, StudyDatasets } from './dataset-records'

/** A Dataset is named by its folder. */
export interface DatasetCommands {
  /** `study` is its id or folder. */
  listDatasets(study: string): StudyDatasets
  readDataset(folder: string): DatasetRecord
  datasetPage(folder: string): DatasetPage
  /** `file` is an absolute path; `asAnswers` as in the request to import it. */
  readDatasetFile(file: string, asAnswers?: readonly AsideKind[]): DatasetPreview
  importDataset(request: DatasetImportRequest): DatasetRecord
  /** Reads the private answers from the export again; without a path from that kept privately. */
  restorePersonalData(folder: string, file: string | null): void
}
