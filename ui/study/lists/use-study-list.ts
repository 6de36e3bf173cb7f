/*
 * Runs one of four list queries of the research module for a Study, with a result typed by the
 * query's name.
 */
import type { ResearchModuleCommands } from '../../../core/records/model/commands'
import { useWorkspaceData, type WorkspaceData } from '../../kit/use-workspace-data'

/**
 * Each must accept the Study's reference as its sole argument: the cast below keeps the compiler
 * from checking that.
 */
type ListCommand = 'listDatasets' | 'sourceList' | 'reportList' | 'sessionList'

/** One of a Study's lists, kept current. */
export const useStudyList = <Name extends ListCommand>(
  query: Name,
  studyRef: string,
  visible: boolean,
): WorkspaceData<ReturnType<ResearchModuleCommands[Name]>> =>
  useWorkspaceData(
    (quillmoor) =>
      quillmoor.run<Name>(
        'research',
        query,
        ...([studyRef] as Parameters<ResearchModuleCommands[Name]>),
      ),
    [studyRef],
    { visible },
  )
