import { prepareImport, previewOf } from './prepare-import'
import { privateColumnsOf } from './private-columns'
import { summariseFile } from './summarise-data'

/**
 * What takes long with a large survey. Each begins with the path of its file.
 * Call these through `surveyWork`, which keeps them off the main thread.
 */
export const surveyTasks = { previewOf, privateColumnsOf, prepareImport, summariseFile }
