import { saveOutput } from '../export/analysis-output'
import { copySynthesis, saveSynthesis } from '../export/synthesis'
import { type Handlers, notYet } from './handler'

export const exportHandlers: Handlers<'report' | 'analysis' | 'synthesis'> = {
  'report:save': notYet('Exporting reports'),
  'analysis:saveOutput': ({ app, workspace }, analysis, output, format) =>
    saveOutput(app.platform, workspace, analysis, output, format),
  'synthesis:save': ({ app, workspace }, study, format) =>
    saveSynthesis(app.platform, workspace(), study, format),
  'synthesis:copy': ({ app, workspace }, study, as) =>
    copySynthesis(app.platform, workspace(), study, as),
}
