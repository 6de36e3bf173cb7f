import { AgentGlyph } from './AgentGlyph'
import { Button } from './Button'
import { Icon } from './icons/Icon'
import { Empty } from './states'
import type { CallToAction } from './view'
import './next-step.css'

/** Who takes a step: the researcher's hand, or the agent. */
export const StepIcon = ({ hand }: { hand: boolean }) =>
  hand ? <Icon name="hand" size={14} /> : <AgentGlyph />

/** The research journey's next step, as the view's one primary button. */
export const CtaButton = ({ cta, className = '' }: { cta: CallToAction; className?: string }) => (
  <Button
    kind="primary"
    className={`qm-cta ${className}`.trim()}
    title={cta.title}
    disabled={cta.disabled}
    onClick={cta.run}
  >
    <StepIcon hand={cta.hand} />
    <span className="qm-cut">{cta.label}</span>
    <Icon name="play" size={10} />
  </Button>
)

/** An empty list, and the way forward. */
export const EmptyStep = ({ why, cta }: { why: string; cta: CallToAction }) => (
  <Empty>
    <p>{why}</p>
    <CtaButton cta={cta} />
  </Empty>
)
