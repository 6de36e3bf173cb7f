/*
 * Runs a skill by typing its prompt into the agent, after a warning if teammates may be at work in
 * the same Study. The request is resolved to a listed skill first. Then, for study-wide skills in
 * a shared Workspace, the others' presence and changes are gathered and may yield a warning. That
 * warning is held as state together with the resolver of a promise, so the run pauses until the
 * dialog or `cancel` answers.
 */
import { type ReactNode, useState } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import type { SkillInfo } from '../../../core/kernel/model/skills'
import { quillmoor } from '../../bridge/quillmoor'
import { contextStudy, skillPrompt } from '../../kit/skills'
import { unlessAtWork } from '../../kit/unless-at-work'
import type { Notices } from '../state/use-notices'
import type { AgentStarter } from './agent-starter'
import { STUDY_WIDE_SKILLS, type StudyWarning, studyWarning } from './study-warning'
import { TeamWarningDialog } from './TeamWarningDialog'

/** Teammates at work in the Study that a skill is about; reading failures count as nobody. */
async function whoElse(shared: WorkspaceInfo['shared'], study: string) {
  // With git the others' changes come from the sync view's incoming list, otherwise from the team
  // changes. The source that doesn't apply stays empty.
  const git = shared?.via === 'git'
  try {
    const [others, changes, incoming] = await Promise.all([
      quillmoor.workspace.presence(),
      git ? [] : quillmoor.workspace.teamChanges(),
      git ? quillmoor.git.syncView().then((view) => view.incoming) : [],
    ])
    return studyWarning(study, { others, changes, incoming, now: Date.now() })
  } catch {
    // No warning means the skill runs without a question, so a failed reading doesn't hold it up.
    return null
  }
}

interface Asking {
  skill: SkillInfo
  warning: StudyWarning
  answer(run: boolean): void
}

/** Typing skills into the agent, and the question that may come before. */
export function useSkillRun(
  workspace: WorkspaceInfo | null,
  notices: Notices,
  starter: AgentStarter,
): {
  runSkill(skill: string, context?: string): Promise<void>
  dialog: ReactNode
  cancel(): void
} {
  const [asking, setAsking] = useState<Asking | null>(null)
  const answer = (run: boolean) => {
    // Closes the dialog, then settles the waiting run. With no question open there is nothing to
    // settle, so `cancel` may be called at any time.
    setAsking(null)
    asking?.answer(run)
  }

  const run = async (wanted: string, context?: string) => {
    // A folder such as `a/b` is looked up as `a/b/SKILL.md`; a path that ends so already is kept.
    // A bare name is matched against the skill's name instead.
    const file = wanted.endsWith('/SKILL.md') ? wanted : `${wanted}/SKILL.md`
    const skills = await quillmoor.workspace.skills().catch(() => [])
    const skill = skills.find(({ path, name }) => path === file || name === wanted)
    if (!skill) return notices.failed(`${wanted} is not a skill.`)

    // Without a context, a shared Workspace or a study-wide skill this is falsy, and so are
    // `study` and `warning`: the team isn't asked and the skill runs at once.
    const studyWide = context && workspace?.shared && STUDY_WIDE_SKILLS.includes(skill.name)
    const study = studyWide && contextStudy(context)
    const warning = study && (await whoElse(workspace.shared, study))
    // Stays pending until `answer` is called with true or false; a false ends the run before
    // anything is typed.
    const isWanted =
      !warning || (await new Promise<boolean>((answer) => setAsking({ skill, warning, answer })))
    if (!isWanted) return
    await starter.type((agent) => skillPrompt(skill, agent) + (context ? `${context} ` : ''))
  }

  return {
    runSkill: (skill, context) =>
      unlessAtWork(`skill ${skill} ${context}`, () => run(skill, context)),
    dialog: asking && (
      <TeamWarningDialog
        skill={asking.skill.title}
        warning={asking.warning}
        onRun={() => answer(true)}
        onCancel={() => answer(false)}
      />
    ),
    cancel: () => answer(false),
  }
}
