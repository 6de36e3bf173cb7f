/*
 * Shows a survey's questions in the shared plan page, with a card for each beside the editor. One
 * read supplies the questions, the plan's research questions and the uncovered ids, from which the
 * warnings are worked out in both directions: research questions nothing serves, and survey
 * questions that serve none. A card's edit first saves the editor, then runs the command on the
 * file, then reads again, and its outcome goes back to the card. The editor ref serves that save
 * as well as the jumps to a line.
 */
import type { SurveyFields, SurveyQuestion } from '../../../core/documents/model/survey'
import { quillmoor } from '../../bridge/quillmoor'
import { succeeds } from '../../kit/succeeds'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import { PanelToggles, usePanels } from './PanelToggles'
import { PlanPage, useEditorRef } from './PlanPage'
import { QuestionCard } from './QuestionCard'
import { NoQuestions, Uncovered } from './ResearchQuestions'
import { useItemKeys } from './use-item-keys'

/** What a survey asks, each question with its type, options and the research question it serves. */
export function SurveyView(props: ViewProps) {
  const { target, visible, onError } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'surveyView', target),
    [target],
    // The Study may get another folder while somebody writes here.
    { visible, keep: true },
  )
  const [panels, toggle] = usePanels('quillmoor.survey.panels')
  const editor = useEditorRef()
  const planned = data?.researchQuestions ?? []
  const uncovered = planned.filter(({ id }) => data?.uncovered.includes(id))
  // A question is unlinked when it names no research question or one the plan doesn't have, unless
  // `profile` exempts it. With an empty plan that would hit all the others, so the list stays
  // empty and the notice about the plan stands alone.
  const unlinked =
    planned.length === 0
      ? []
      : (data?.questions.filter(
          ({ profile, question }) => !profile && !planned.some(({ id }) => id === question),
        ) ?? [])
  // Two uncovered research questions and three unlinked survey questions give 5; a plan without
  // research questions gives 1. It is also 1 before the data is read, but then there is no page to
  // show it on.
  const warnings = planned.length === 0 ? 1 : uncovered.length + unlinked.length

  // Taken from the same data as the cards, so that an index means the same question in the titles,
  // the keys and the edits.
  const titles = data?.questions.map(({ text }) => text) ?? []
  const keys = useItemKeys(titles)

  // Does nothing while no editor is mounted.
  const show = ({ line }: SurveyQuestion) => editor.current?.showLine(line + 1)
  // Handles the edits of all cards. `from` is empty for choices made in a menu, as those pass no
  // earlier value; typed options and scales do pass one.
  const change = async (
    at: number,
    { line, text }: SurveyQuestion,
    edit: SurveyFields,
    from: SurveyFields = {},
  ) => {
    // Saving and editing form one promise: if the save fails, the edit isn't run, and the failure
    // takes the same way to `onError` as a refused edit.
    const send = async () => {
      // An edit can add lines: it is made in the text as it stands in the editor.
      await editor.current?.save()
      // Two questions may have the same words, so the request adds all the texts and this one's
      // place among them. These come from the render in which the card was drawn, not from the
      // text just saved.
      const request = { study: target, line, text, among: { titles, at }, ...edit }
      await quillmoor.run('research', 'editSurveyQuestion', request, from)
    }
    const isSaved = await succeeds(send(), onError)
    // Awaited before the outcome is returned: `ScaleFields` holds on to the scale it sent until
    // then, and by that time the data has been read again.
    await reload()
    return isSaved
  }
  return (
    <PlanPage
      view={props}
      title="Survey Questions"
      what="these survey questions"
      error={error}
      editor={editor}
      page={
        data && {
          study: data.study,
          file: data.file,
          about: 'Each question is a heading with its type and answer options below it.',
          aboutEmpty:
            'The questions a survey asks, with their types and answer options, as plain Markdown that you and the agent both edit.',
          links: data.file && (
            <PanelToggles panels={panels} warnings={warnings} side="Questions" onToggle={toggle} />
          ),
          warnings: panels.warnings && warnings > 0 && (
            <div className="qm-plan-warnings">
              {planned.length === 0 && (
                <NoQuestions what="questions" study={data.study.name} view={props} />
              )}
              <Uncovered
                label="Research questions no survey question serves"
                heading={
                  uncovered.length === 1
                    ? 'No survey question serves this research question:'
                    : `No survey question serves these ${uncovered.length} research questions:`
                }
                questions={uncovered}
              />
              {unlinked.length > 0 && <Unlinked questions={unlinked} onShow={show} />}
            </div>
          ),
          ...(panels.side && {
            side: {
              label: 'Questions',
              content:
                data.questions.length === 0 ? (
                  <p className="qm-quiet-text">
                    No questions yet: write each as a ### heading with a Type: line below it.
                  </p>
                ) : (
                  data.questions.map((question, index) => (
                    <QuestionCard
                      key={keys[index]}
                      study={target}
                      number={index + 1}
                      question={question}
                      researchQuestions={planned}
                      onShow={() => show(question)}
                      onEdit={(edit, from) => change(index, question, edit, from)}
                      onError={onError}
                    />
                  ))
                ),
            },
          }),
        }
      }
      start={{
        title: 'No survey questions yet',
        text: 'Start from a short template, or ask the agent to draft them from the plan.',
        label: 'Start blank',
        // A failed start skips the reload and reaches `onError` through the page's button.
        run: async () => {
          await quillmoor.run('research', 'startSurvey', target)
          await reload()
        },
      }}
    />
  )
}

/**
 * Its items are keyed by line, as texts may repeat. Unlike the cards they hold no fields, so a key
 * that changes when lines move loses nothing that was typed.
 */
const Unlinked = ({
  questions,
  onShow,
}: {
  questions: readonly SurveyQuestion[]
  onShow(question: SurveyQuestion): void
}) => (
  <section
    className="qm-plan-warning"
    aria-label="Survey questions that serve no research question"
  >
    <p>
      {questions.length === 1
        ? 'This question serves no research question:'
        : `These ${questions.length} questions serve no research question:`}
    </p>
    <ul>
      {questions.map((question) => (
        <li key={question.line}>
          <button type="button" className="qm-link" onClick={() => onShow(question)}>
            {question.text || 'Untitled question'}
          </button>
        </li>
      ))}
    </ul>
  </section>
)
