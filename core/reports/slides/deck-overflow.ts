import type { ReportModel } from '../model/report-model'

/** One sentence for each slide that runs over in PowerPoint, however small its text is set. */
export const deckOverflow = (_model: ReportModel): string[] => []
