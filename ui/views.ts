import { InsightBoardView } from './insights/InsightBoardView'
import { InsightView } from './insights/InsightView'
import type { Views } from './kit/view'
import { AnalysesList } from './quant/analysis/AnalysesList'
import { AnalysisView } from './quant/analysis/AnalysisView'
import { DatasetView } from './quant/dataset/DatasetView'
import { BrandView } from './reports/brand/BrandView'
import { ReportView } from './reports/ReportView'
import { SourceView } from './research/document/SourceView'
import { SessionView } from './research/session/SessionView'
import { SessionSummaryView } from './research/summary/SessionSummaryView'
import { HistoryView } from './shell/history/HistoryView'
import { settingsView } from './shell/settings/SettingsView'
import { slots } from './slots'
import { CodebookManager } from './study/codebook/CodebookManager'
import { DatasetsList } from './study/lists/DatasetsList'
import { ReportsList } from './study/lists/ReportsList'
import { SessionsList } from './study/lists/SessionsList'
import { SourcesList } from './study/lists/SourcesList'
import { MachineRoomView } from './study/machine-room/MachineRoomView'
import { StudyNotes } from './study/notes/StudyNotes'
import { StudyOverview } from './study/overview/StudyOverview'
import { GuideView } from './study/plan/GuideView'
import { PlanView } from './study/plan/PlanView'
import { SurveyView } from './study/plan/SurveyView'
import { SynthesisView } from './synthesis/SynthesisView'

/** The page that shows each kind of view. A tab of any other kind stays empty. */
export const views: Views = {
  'research.study': StudyOverview,
  'research.plan': PlanView,
  'research.guide': GuideView,
  'research.survey': SurveyView,
  'research.codebook': CodebookManager,
  'research.sessions': SessionsList,
  'research.session': SessionView,
  'research.sessionSummary': SessionSummaryView,
  'research.notes': StudyNotes,
  'research.sources': SourcesList,
  'research.source': SourceView,
  'research.datasets': DatasetsList,
  'research.dataset': DatasetView,
  'research.analyses': AnalysesList,
  'research.analysis': AnalysisView,
  'research.synthesis': SynthesisView,
  'research.reports': ReportsList,
  'research.report': ReportView,
  'research.brand': BrandView,
  'research.insight': InsightView,
  'research.insightBoard': InsightBoardView,
  'app.history': HistoryView,
  'app.settings': settingsView(slots),
  'app.machineRoom': MachineRoomView,
}
