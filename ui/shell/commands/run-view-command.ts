/*
 * Carries out commands that views and rows send as an id and one string. `runViewCommand` handles
 * the two whose argument is optional, stops if another comes without one, and looks up the rest in
 * a table built for the call, since some entries depend on which skills exist. Most work goes to
 * the shell's imports, tabs and undo. Commands that create something wait for the bridge to
 * finish, then open the result in a tab. Problems that reach the end become a notice.
 */
import { quotePath } from '../../../core/base/text'
import { quillmoor } from '../../bridge/quillmoor'
import { unlessAtWork } from '../../kit/unless-at-work'
import type { PlacedView } from '../../kit/view'
import type { Shell } from './shell'

/**
 * `arg` is one string whatever the command: a path, an id, or JSON in the case of `view.open`.
 */
type Command = (shell: Shell, arg: string) => unknown

/** Has the agent look at a Dataset or a Study's Datasets. */
function analyseWithAgent({ desk }: Shell, skills: readonly string[], subject: string, what = '') {
  // The path is quoted so that it stays one piece within the prompt. An empty `what` is filtered
  // out, so a Dataset alone gives just its path, without a space behind it.
  const context = [quotePath(subject), what].filter(Boolean).join(' ')
  // Without the skill in this Workspace only the context is typed, with a space after it, so that
  // the researcher can go on writing the request.
  return skills.includes('analyse-dataset')
    ? desk.runSkill('analyse-dataset', context)
    : desk.typeForAgent(() => `${context} `)
}

/**
 * Fixes a view's id and title, and leaves the Study's ref to be filled in: `plan(ref)` gives the
 * placed view of that Study's Plan.
 */
const study = (id: string, title: string) => (ref: string) => ({ id, ref, title })
const plan = study('research.plan', 'Plan')
const guide = study('research.guide', 'Discussion Guide')
const survey = study('research.survey', 'Survey Questions')

/** What views and rows may ask of the window, by id; all of these need their argument. */
const commands = (skills: readonly string[]): Record<string, Command> => ({
  'dataset.import': ({ imports }, study) => imports.importTable(study),
  'history.undo': ({ undo }, entry) => undo.undoEntry(entry),
  'view.open': ({ tabs }, view) => tabs.openView(JSON.parse(view) as PlacedView),
  'report.new': async ({ tabs }, study) => {
    // The tab is opened on the folder that the call returns, so it can't be opened before the
    // report exists.
    const { folder, title } = await quillmoor.run('research', 'createReport', study)
    tabs.openView({ id: 'research.report', ref: folder, title })
  },
  'analysis.new': (shell, study) =>
    shell.prompt({
      title: 'New analysis',
      label: 'What it looks at, e.g. Satisfaction by plan',
      confirm: 'Create',
      onSubmit: async (text) => {
        // Runs only after the prompt is confirmed; the typed text goes along with the Study, and
        // the returned name becomes the tab's title.
        const { folder, name } = await quillmoor.run('research', 'newAnalysis', study, text)
        shell.tabs.openView({ id: 'research.analysis', ref: folder, title: name })
      },
      alternative: {
        label: 'Let the agent write it…',
        run: (text) => void analyseWithAgent(shell, skills, study, text),
      },
    }),
  'dataset.analyse': (shell, dataset) => analyseWithAgent(shell, skills, dataset),
  'session.make': ({ imports }, file) => imports.makeSession(file),
  'session.newId': (_, session) => quillmoor.run('research', 'giveNewId', session),
  'plan.new': async ({ tabs }, study) => {
    // Awaited so that the view finds its document when it opens; if this fails, no tab is opened.
    // Guide and survey follow the same order.
    await quillmoor.run('research', 'startPlan', study)
    tabs.openView(plan(study))
  },
  'guide.new': async ({ tabs }, study) => {
    await quillmoor.run('research', 'startGuide', study)
    tabs.openView(guide(study))
  },
  'survey.new': async ({ tabs }, study) => {
    await quillmoor.run('research', 'startSurvey', study)
    tabs.openView(survey(study))
  },
  'file.new': async ({ tabs }, path) => {
    await quillmoor.workspace.createFile(path)
    tabs.openFile(path)
  },
  'file.import': ({ imports }, path) => imports.sortArrival(path),
  'files.reveal': ({ reveal }, path) => reveal(path),
})

/** Runs a view's command. Unknown ones, and those without what they act on, do nothing. */
export async function runViewCommand(
  shell: Shell,
  skills: readonly string[],
  id: string,
  arg?: string,
): Promise<void> {
  // These two come before the check for an argument because they also work without one, from a
  // place that names no Study.
  if (id === 'session.import') return shell.imports.importRecording(arg)
  if (id === 'source.add') return shell.imports.addSource(arg)
  if (arg === undefined) return
  try {
    // The key joins command and argument, so the same command for two Studies has two keys. An id
    // that isn't in the table gives undefined and ends quietly.
    await unlessAtWork(`${id} ${arg}`, () => commands(skills)[id]?.(shell, arg))
  } catch (problem) {
    shell.notices.failed(problem)
  }
}
