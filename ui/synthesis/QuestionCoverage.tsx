/*
 * Turns the Findings' lists of question ids around, so that each research question shows the
 * Findings that name it. The buttons carry Finding numbers and hand the id to onShowFinding;
 * questions without a Finding are marked and counted in the heading.
 */
import { UNTITLED_FINDING } from '../../core/records/model/finding-body'
import type { SynthesisRecord } from '../../core/records/model/synthesis-records'
import { Button } from '../kit/Button'

/** Which research questions have an answer yet. */
export function QuestionCoverage({
  synthesis: { questions, findings },
  onShowFinding,
}: {
  synthesis: Pick<SynthesisRecord, 'questions' | 'findings'>
  onShowFinding(id: string): void
}) {
  // The number is the place among all Findings, not among those of the question. If Findings 1 and
  // 3 name a question, its buttons read 1 and 3; a Finding that names two questions appears under
  // both.
  const answered = questions.map((question) => ({
    question,
    by: findings.flatMap((finding, index) =>
      finding.questions.includes(question.id) ? [{ finding, number: index + 1 }] : [],
    ),
  }))
  // At zero the heading leaves this part out.
  const open = answered.filter(({ by }) => by.length === 0).length
  return (
    <section className="qm-coverage" aria-label="Research questions">
      <h2>
        Research questions <span>{`· ${questions.length}`}</span>
        {open > 0 && <span className="qm-open"> {`· ${open} without a Finding yet`}</span>}
      </h2>
      <ul>
        {answered.map(({ question, by }) => (
          <li key={question.id}>
            <span>{question.label}</span>
            <p>{question.text}</p>
            {by.length === 0 && <span className="qm-open">No Finding yet</span>}
            {by.map(({ finding, number }) => (
              <Button
                key={finding.id}
                small
                title={finding.headline || UNTITLED_FINDING}
                onClick={() => onShowFinding(finding.id)}
              >
                {number}
              </Button>
            ))}
          </li>
        ))}
      </ul>
    </section>
  )
}
