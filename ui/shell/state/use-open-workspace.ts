import { useEffect, useState } from 'react'
import type { RecentWorkspace, WorkspaceInfo } from '../../../app/bridge/channels'
import type { Arrival } from '../../../core/kernel/model/files'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import type { Study } from '../../../core/records/model/records'
import { quillmoor } from '../../bridge/quillmoor'
import { keepFor } from '../../kit/kept'
import { useStable } from '../../kit/use-stable'
import { useWorkspaceData } from '../../kit/use-workspace-data'

export interface OpenWorkspace {
  /** Null until a folder is open. */
  workspace: WorkspaceInfo | null
  /** False until the main process has said what is open. */
  known: boolean
  recent: readonly RecentWorkspace[]
  /** Files that turned up in the Workspace and belong to no Study yet. */
  arrivals: readonly Arrival[]
  /** Null while they are being read. */
  skills: readonly SkillInfo[] | null
  studies: readonly Study[]
  reloadSkills(): void
}

const NOTHING: never[] = []

/**
 * The open Workspace's facts, kept current. `onOpened` runs with each
 * Workspace that opens, the same one again included.
 */
export function useOpenWorkspace(onOpened: () => void): OpenWorkspace {
  const [workspace, setWorkspace] = useState<WorkspaceInfo | null>(null)
  const [known, setKnown] = useState(false)
  const opened = useStable(onOpened)

  useEffect(() => {
    let pushed = false
    const show = (info: WorkspaceInfo | null) => {
      if (info) keepFor(info)
      setWorkspace(info)
      setKnown(true)
    }
    const stops = [
      quillmoor.workspace.onOpened((info) => {
        pushed = true
        opened()
        show(info)
      }),
      quillmoor.workspace.onUpdated(show),
    ]
    quillmoor.workspace
      .current()
      .then((info) => {
        // One that opened meanwhile is newer than this answer.
        if (!pushed) show(info)
      })
      .catch(() => setKnown(true))
    return () => {
      for (const stop of stops) stop()
    }
  }, [opened])

  useEffect(() => {
    const lookThrough = () => quillmoor.workspace.lookThrough()
    window.addEventListener('focus', lookThrough)
    return () => window.removeEventListener('focus', lookThrough)
  }, [])

  const root = workspace?.root
  const ready = workspace?.scaffolded ?? false
  const skills = useWorkspaceData<readonly SkillInfo[]>(
    async (quillmoor) => (ready ? quillmoor.workspace.skills().catch(() => NOTHING) : NOTHING),
    [root, ready],
    { when: (changes) => changes.some(({ path }) => path.startsWith('skills/')) },
  )
  const studies = useWorkspaceData<readonly Study[]>(
    async (quillmoor) =>
      ready ? quillmoor.run('research', 'listStudies').catch(() => NOTHING) : NOTHING,
    [root, ready],
  )

  return {
    workspace,
    known,
    recent: useRecent(root),
    arrivals: useArrivals(root, ready),
    skills: skills.data,
    studies: studies.data ?? NOTHING,
    reloadSkills: skills.reload,
  }
}

function useRecent(root: string | undefined): readonly RecentWorkspace[] {
  const [recent, setRecent] = useState<readonly RecentWorkspace[]>(NOTHING)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each Workspace that opens changes the list
  useEffect(() => {
    quillmoor.workspace
      .recent()
      .then(setRecent)
      .catch(() => {})
  }, [root])
  return recent
}

function useArrivals(root: string | undefined, ready: boolean): readonly Arrival[] {
  const [arrivals, setArrivals] = useState<readonly Arrival[]>(NOTHING)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each Workspace has its own
  useEffect(() => {
    setArrivals(NOTHING)
    if (!ready) return
    let gone = false
    const load = () =>
      quillmoor.workspace
        .arrivals()
        .catch(() => NOTHING)
        .then((list) => {
          if (!gone) setArrivals(list)
        })
    load()
    const stop = quillmoor.workspace.onArrivals(load)
    return () => {
      gone = true
      stop()
    }
  }, [root, ready])
  return arrivals
}
