/// <reference path="./markdown.d.ts" />
import analyseDataset from './analyse-dataset/SKILL.md?raw'
import gitInstructions from './git-instructions.md?raw'
import hello from './hello/SKILL.md?raw'
import importPastResearch from './import-past-research/SKILL.md?raw'
import instructions from './instructions.md?raw'
import researchInstructions from './research-instructions.md?raw'
import suggestCodebookFromResearchQuestions from './suggest-codebook-from-research-questions/SKILL.md?raw'
import suggestCodebookFromTranscripts from './suggest-codebook-from-transcripts/SKILL.md?raw'
import summariseSession from './summarise-session/SKILL.md?raw'
import synthesiseStudy from './synthesise-study/SKILL.md?raw'
import takeSessionNotes from './take-session-notes/SKILL.md?raw'
import updateInsights from './update-insights/SKILL.md?raw'
import writeDiscussionGuide from './write-discussion-guide/SKILL.md?raw'
import writePlan from './write-plan/SKILL.md?raw'
import writeReport from './write-report/SKILL.md?raw'
import writeSurvey from './write-survey/SKILL.md?raw'

/** The built-in skills in their folders' order, each with the text of its `SKILL.md`. */
export const SKILLS: Record<string, string> = {
  'write-plan': writePlan,
  'write-discussion-guide': writeDiscussionGuide,
  'write-survey': writeSurvey,
  'take-session-notes': takeSessionNotes,
  'suggest-codebook-from-research-questions': suggestCodebookFromResearchQuestions,
  'suggest-codebook-from-transcripts': suggestCodebookFromTranscripts,
  'summarise-session': summariseSession,
  'synthesise-study': synthesiseStudy,
  'update-insights': updateInsights,
  'import-past-research': importPastResearch,
  'write-report': writeReport,
  'analyse-dataset': analyseDataset,
  hello,
}

/** What every agent is told of a Workspace. */
export const INSTRUCTIONS = instructions
/** What it is told besides in a git repository. */
export const GIT_INSTRUCTIONS = gitInstructions
/**
 * With `?raw` the bundler hands over the Markdown as a plain string, so an edit in
 * `research-instructions.md` changes this value without any change here. It is a text of its own
 * and no entry of `SKILLS`, so the tests that go through the skills for name, title and
 * description don't look at it. Nor does the check of released texts, which takes files called
 * `SKILL.md` in a folder of their own: a new wording needs no digest of the old one among the
 * earlier versions.
 */
export const RESEARCH_INSTRUCTIONS = researchInstructions
