/*
 * Shows a Study's plan in the shared plan page, with buttons that lead to the discussion guide,
 * the survey questions and the plan's other files. The read data decides which buttons there are,
 * and the other files are told apart by path, since two of them may share the base name on the
 * button. Without a plan file the page offers to start one, which runs a command and then reads
 * again.
 */
import { basename } from '../../../core/base/text'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import { PlanPage, useEditorRef } from './PlanPage'

/** What a Study wants to learn, how and from whom. */
export function PlanView(props: ViewProps) {
  const { target, visible, onOpenFile, onOpenView } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'planView', target),
    [target],
    // The Study may get another folder while somebody writes here.
    { visible, keep: true },
  )
  const editor = useEditorRef()
  // Does nothing until the data is read, because the title needs the Study's name. The title has
  // the form that `PlanPage` gives its own tab: a Study called Onboarding opens "Onboarding ·
  // Discussion Guide". Both pages get the same `target` as this one.
  const open = (id: string, page: string) =>
    data && onOpenView({ id, ref: target, title: `${data.study.name} · ${page}` })
  return (
    <PlanPage
      view={props}
      title="Plan"
      what="this plan"
      error={error}
      editor={editor}
      page={
        data && {
          study: data.study,
          file: data.file,
          about: 'Research questions are the list items under a “Research questions” heading.',
          aboutEmpty:
            'What you want to learn, how and from whom, as plain Markdown that you and the agent both edit.',
          links: (
            <div className="qm-panel-toggles">
              {data.guide && (
                <Button
                  kind="quiet"
                  small
                  icon="guide"
                  title="Open the Discussion Guide"
                  onClick={() => open('research.guide', 'Discussion Guide')}
                >
                  Discussion Guide
                </Button>
              )}
              {data.survey && (
                <Button
                  kind="quiet"
                  small
                  icon="survey"
                  title="Open the Survey Questions"
                  onClick={() => open('research.survey', 'Survey Questions')}
                >
                  Survey Questions
                </Button>
              )}
              {data.others.map((path) => (
                <Button
                  key={path}
                  kind="quiet"
                  small
                  icon="file"
                  title={`Open ${path}`}
                  onClick={() => onOpenFile(path)}
                >
                  {basename(path)}
                </Button>
              ))}
            </div>
          ),
        }
      }
      start={{
        title: 'No plan yet',
        text: 'Start from the starter plan, or ask the agent to help write it.',
        label: 'Start the plan',
        // The reload waits for the command: read earlier, the data could still say there is no
        // file and the start text would stay. A rejection is caught by the button in `PlanPage`.
        run: async () => {
          await quillmoor.run('research', 'startPlan', target)
          await reload()
        },
      }}
    />
  )
}
