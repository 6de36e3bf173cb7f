/*
 * Connects the channels for reports, analysis outputs and syntheses to the functions that save or
 * copy them.
 */
import { saveOutput } from '../export/analysis-output'
import { saveReport } from '../export/report'
import { copySynthesis, saveSynthesis } from '../export/synthesis'
import type { Handlers } from './handler'

/**
 * Reports and analysis outputs get `workspace` uncalled, so the callee decides when it may fail;
 * the synthesis ones call it first.
 */
export const exportHandlers: Handlers<'report' | 'analysis' | 'synthesis'> = {
  'report:save': ({ app, workspace }, report, format) => saveReport(app, workspace, report, format),
  'analysis:saveOutput': ({ app, workspace }, analysis, output, format) =>
    saveOutput(app.platform, workspace, analysis, output, format),
  'synthesis:save': ({ app, workspace }, study, format) =>
    saveSynthesis(app.platform, workspace(), study, format),
  'synthesis:copy': ({ app, workspace }, study, as) =>
    copySynthesis(app.platform, workspace(), study, as),
}
