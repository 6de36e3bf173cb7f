/*
 * Renders a Study picker, the stages of the chosen Study's journey with a row for each step, and
 * below them the skills that JOURNEY_SKILLS doesn't name. The pane holds no state: what it shows
 * comes in through props, and what is chosen or pressed goes out through callbacks. Agent steps
 * and the other skills can be dragged and need the agent to be set up; until it is, pressing one
 * calls `onSetup` instead of running it.
 */
import { JOURNEY_SKILLS } from '../../../core/records/model/journey-stages'
import { Button } from '../../kit/Button'
import { Select } from '../../kit/fields'
import { Icon } from '../../kit/icons/Icon'
import type { SkillsPaneProps } from '../../shell/slots'
import { SkillRow } from './SkillRow'
import './skills-pane.css'

/** The research journey of one Study, step by step, and the Workspace's other skills. */
export function SkillsPane(props: SkillsPaneProps) {
  const { studies, forStudy, stages, next, skills, agentSetUp, onStep, onSetup } = props
  // Matched by name, although the rows below are keyed, dragged and run by path.
  const others = skills.filter(({ name }) => !JOURNEY_SKILLS.includes(name))
  // An archived Study is offered only while it is the chosen one, because a select needs an option
  // that matches its value.
  return (
    <div className="qm-skills">
      <div className="qm-skills-for">
        For:
        <Select
          data-autofocus
          aria-label="For"
          value={forStudy}
          onChange={(event) => props.onFor(event.target.value)}
        >
          {studies
            .filter(({ archived, path }) => !archived || path === forStudy)
            .map(({ path, name }) => (
              <option key={path} value={path}>
                {name}
              </option>
            ))}
          <option value="">No Study</option>
        </Select>
      </div>
      {!stages && <p className="qm-quiet-text">Reading the Study…</p>}
      {stages?.map(({ id, label, side, done, steps, notNeeded }) => (
        <section
          key={id}
          className={notNeeded ? 'qm-stage qm-stage-spare' : 'qm-stage'}
          aria-label={label}
        >
          <h3>
            {label}
            {side && <SideChip side={side} />}
            {done && (
              <span role="img" aria-label="done">
                <Icon name="check" size={14} />
              </span>
            )}
          </h3>
          {notNeeded && <p className="qm-quiet-text">{notNeeded}</p>}
          <ul>
            {steps.map((step) => {
              // Null for a step of another kind, which is then drawn as a hand step with nothing
              // to drag. For an agent step it narrows the type, so that `skill` and `context` can
              // be read.
              const agent = step.kind === 'agent' ? step : null
              // A hand step doesn't wait for the agent: its press reaches `onStep` even when
              // `agentSetUp` is false.
              const setUp = agent !== null && !agentSetUp
              return (
                <SkillRow
                  key={step.key}
                  label={step.label}
                  hand={!agent}
                  next={step.key === next?.key}
                  missing={step.missing}
                  setUp={setUp}
                  drag={
                    agent
                      ? { skill: agent.skill, ...(agent.context && { context: agent.context }) }
                      : undefined
                  }
                  onPress={() => (setUp ? onSetup() : onStep(step))}
                />
              )
            })}
          </ul>
        </section>
      ))}
      {others.length > 0 && (
        <section className="qm-stage" aria-label="Other skills">
          <h3>Other skills</h3>
          <ul>
            {others.map(({ path, title }) => (
              <SkillRow
                key={path}
                label={title}
                hand={false}
                setUp={!agentSetUp}
                drag={{ skill: path }}
                onPress={() => (agentSetUp ? props.onRunSkill(path) : onSetup())}
              />
            ))}
          </ul>
        </section>
      )}
      <Button kind="quiet" small onClick={props.onEditSkills}>
        Edit skills…
      </Button>
    </div>
  )
}

/** The side of research that a stage belongs to. */
const SIDE_LABELS = { qual: 'Qual', quant: 'Quant' } as const

/**
 * The side picks both the text and the class: 'qual' gives “Qual” and qm-side-qual. Another side
 * needs an entry in SIDE_LABELS to compile, and a style of its own.
 */
const SideChip = ({ side }: { side: keyof typeof SIDE_LABELS }) => (
  <span className={`qm-side-chip qm-side-${side}`}>{SIDE_LABELS[side]}</span>
)
