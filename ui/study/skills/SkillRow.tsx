import { useId } from 'react'
import { StepIcon } from '../../kit/NextStep'
import { isPressedAgain } from '../../kit/second-press'
import { type DraggedSkill, SKILL_MIME } from '../../kit/skills'

interface SkillRowProps {
  label: string
  /** Done by the researcher; else the agent does it. */
  hand: boolean
  /** The journey's one next step. */
  next?: boolean
  /** Why it can't be taken yet. */
  missing?: string | undefined
  /** It needs an agent, and none is set up: pressing it leads there. */
  setUp: boolean
  drag?: DraggedSkill | undefined
  onPress(): void
}

/** A step or skill: pressed, or dragged onto the terminal, it is typed into the agent. */
export function SkillRow({ label, hand, next, missing, setUp, drag, onPress }: SkillRowProps) {
  const noteId = useId()
  const note = missing ?? (setUp ? 'Set up an agent' : undefined)
  const draggable = drag !== undefined && !note
  return (
    <li>
      <button
        type="button"
        className="qm-skill"
        aria-disabled={note !== undefined}
        aria-describedby={note && noteId}
        title={draggable ? 'Click or drag onto the terminal to type it into the agent' : undefined}
        draggable={draggable}
        onDragStart={({ dataTransfer }) => {
          dataTransfer.setData(SKILL_MIME, JSON.stringify(drag))
          dataTransfer.effectAllowed = 'copy'
        }}
        onClick={(event) => {
          if (!missing && !isPressedAgain(event)) onPress()
        }}
      >
        <StepIcon hand={hand} />
        <span className="qm-cut">{label}</span>
        {next && <span className="qm-skill-next">Next</span>}
        {note && (
          <span id={noteId} className="qm-skill-note">
            {note}
          </span>
        )}
      </button>
    </li>
  )
}
