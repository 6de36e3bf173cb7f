/*
 * Shows a discussion guide in the shared plan page, with its sections listed beside the editor and
 * a choice of research question for each. One read of the workspace supplies the file, the
 * sections, the questions and the ids of those left uncovered; the warnings and the side panel are
 * derived from it on each render. Changing a choice or starting the guide runs a command and then
 * reads again, so nothing here patches the data itself. The editor is reached only through its
 * ref, to jump to a section's line.
 */
import type { CSSProperties } from 'react'
import type { GuideSection } from '../../../core/documents/model/plan'
import { quillmoor } from '../../bridge/quillmoor'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import { PanelToggles, usePanels } from './PanelToggles'
import { PlanPage, useEditorRef } from './PlanPage'
import { NoQuestions, QuestionChoice, Uncovered } from './ResearchQuestions'
import { useItemKeys } from './use-item-keys'

/** What the moderator says and asks in a Session, and which research question each section serves. */
export function GuideView(props: ViewProps) {
  const { target, visible, onError } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'guideView', target),
    [target],
    // The Study may get another folder while somebody writes here.
    { visible, keep: true },
  )
  // The key belongs to this page alone: hiding a panel here leaves the survey page as it is.
  const [panels, toggle] = usePanels('quillmoor.guide.panels')
  const editor = useEditorRef()
  // The data lists uncovered questions by id; filtering the full list gives their labels and
  // texts, in the order of that list.
  const uncovered = data?.questions.filter(({ id }) => data.uncovered.includes(id)) ?? []
  // A plan without research questions counts as one warning, for the notice that says so.
  // Otherwise each uncovered question counts: five questions with two uncovered give 2. Before the
  // first read the length is undefined, not 0, so the count is 0.
  const warnings = data?.questions.length === 0 ? 1 : uncovered.length

  // Keys and titles go by position: `keys[index]` belongs to `data.sections[index]`. The hook has
  // to run before there is data too, hence the empty list.
  const titles = data?.sections.map(({ title }) => title) ?? []
  const keys = useItemKeys(titles)

  // Only the end of the heading's line changes: the editor takes that into text still being typed.
  const serve = async (at: number, { line, title }: GuideSection, question: string | null) => {
    // The title alone can't tell two sections of the same name apart, so the request also carries
    // all titles and this one's place among them, as they stood in this render.
    const among = { titles, at }
    await quillmoor
      .run('research', 'setGuideQuestion', { study: target, line, title, among, question })
      .catch(onError)
    // The failure is handled before this, so the data is read again after a refused change as
    // well.
    await reload()
  }
  return (
    <PlanPage
      view={props}
      title="Discussion Guide"
      what="this discussion guide"
      error={error}
      editor={editor}
      page={
        data && {
          study: data.study,
          file: data.file,
          about: 'Each section names the research question it serves.',
          aboutEmpty:
            'What the moderator says and asks in a session, in order, as plain Markdown that you and the agent both edit.',
          links: data.file && (
            <PanelToggles panels={panels} warnings={warnings} side="Sections" onToggle={toggle} />
          ),
          warnings: panels.warnings && warnings > 0 && (
            <div className="qm-plan-warnings">
              {data.questions.length === 0 ? (
                <NoQuestions what="sections" study={data.study.name} view={props} />
              ) : (
                <Uncovered
                  label="Research questions the guide doesn't cover"
                  heading={
                    uncovered.length === 1
                      ? 'No section covers this research question:'
                      : `No section covers these ${uncovered.length} research questions:`
                  }
                  questions={uncovered}
                />
              )}
            </div>
          ),
          ...(panels.side && {
            side: {
              label: 'Sections',
              content:
                data.sections.length === 0 ? (
                  <p className="qm-quiet-text">No sections yet: start one with a ## heading.</p>
                ) : (
                  data.sections.map((section, index) => (
                    <div
                      key={keys[index]}
                      className="qm-plan-item"
                      style={{ '--level': Math.max(0, section.level - 2) } as CSSProperties}
                    >
                      <button
                        type="button"
                        title="Show in the editor"
                        onClick={() => editor.current?.showLine(section.line + 1)}
                      >
                        {section.title || 'Untitled section'}
                      </button>
                      <QuestionChoice
                        label={`Research question for ${section.title}`}
                        value={section.question}
                        questions={data.questions}
                        onChange={(question) => serve(index, section, question)}
                      />
                    </div>
                  ))
                ),
            },
          }),
        }
      }
      start={{
        title: 'No discussion guide yet',
        text: 'Start from a short template, or ask the agent to draft it from the plan.',
        label: 'Start blank',
        // If starting fails, the reload is skipped and the rejection goes to the page's button,
        // which hands it to `onError`. After a success the reload brings the file's path, and the
        // page puts the editor where the start text was.
        run: async () => {
          await quillmoor.run('research', 'startGuide', target)
          await reload()
        },
      }}
    />
  )
}
