/*
 * Shows a study's discussion guide, starts one, and links its sections to research questions.
 * Nothing is kept between calls: each reads the file anew and parses its headings into sections. A
 * link lives in the guide's own text, as an id on the heading's line.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { StudyError } from '../../records/model/errors'
import type { DocumentCommands } from '../model/commands'
import { setLineId, splitLines } from '../model/markdown-lines'
import { GUIDE_FILE, type GuideContent, type GuideSection } from '../model/plan'
import { parseGuideSections } from './guide-format'
import { checkServed, readPlanText, startPlanFile, uncovered } from './plan-files'
import { shownItem } from './shown-item'

export async function guideView(workspace: Workspace, ref: string): Promise<GuideContent> {
  const plan = await readPlanText(workspace, ref, GUIDE_FILE)
  const sections = parseGuideSections(plan.text)
  const { study, file, questions } = plan
  return { study, file, sections, questions, uncovered: uncovered(plan, sections) }
}

/**
 * The title is no section, as a first heading of level 1 is skipped, which leaves four. Importing
 * a guide also hands this text, with an empty name, to isBegun to choose between appending and
 * replacing.
 */
export const GUIDE_STARTER = (study: string): string => `# ${study}: discussion guide

## Intro

<!-- Welcome, what the session is for, consent to record, how long it takes. -->

## Warm-up

## Topic

<!-- One section per topic, each serving a research question: set it beside the editor. -->

## Wrap-up
`

export const startGuide = (workspace: Workspace, ref: string): Promise<{ file: string }> =>
  startPlanFile(workspace, ref, GUIDE_FILE, GUIDE_STARTER)

/** Sets or clears the research question that a section serves; only its heading's line changes. */
export const setGuideQuestion = (
  workspace: Workspace,
  shown: Parameters<DocumentCommands['setGuideQuestion']>[0],
): Promise<{ file: string; sections: GuideSection[] }> =>
  serially(workspace, async () => {
    // Read inside the serial step, so that no other change queued there comes between reading and
    // writing.
    const plan = await readPlanText(workspace, shown.study, GUIDE_FILE)
    const { file, text, study } = plan
    if (!file) throw new StudyError(`${study.name} has no discussion guide yet.`)
    // Comes before the search for the section, so an id that the plan lacks is refused first.
    checkServed(plan, shown.question)
    const sections = parseGuideSections(text)
    const section = shownItem(sections, ({ title }) => title, shown)
    if (section === 'several')
      throw new StudyError(
        `The guide changed: show it again and pick the question for “${shown.title}” once more.`,
      )
    if (section === 'none')
      throw new StudyError(`The guide has no section “${shown.title}” any more.`)
    // Nothing is written when the section has this question already, or has none and null is
    // given.
    if (section.question === shown.question) return { file, sections }
    const lines = splitLines(text)
    // The section's line is an index from 0 into the same text, so both ways of splitting it must
    // agree.
    lines[section.line] = setLineId(lines[section.line]!, shown.question)
    const changed = lines.join('\n')
    await workspace.writeFile(file, changed, { over: text })
    // Parsed again, so that the sections returned carry the new id.
    return { file, sections: parseGuideSections(changed) }
  })
