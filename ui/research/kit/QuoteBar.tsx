import type { ReactNode } from 'react'
import { Button } from '../../kit/Button'
import { SelectionBar } from '../../kit/SelectionBar'
import type { AgentBridge } from '../../kit/view'
import { AskAgentButton } from './AskAgentButton'
import type { WordsPlace } from './use-selected-words'

interface QuoteBarProps {
  place: WordsPlace
  onQuote(): void
  agent: AgentBridge
  onAsk(): void
  /** More that can be done with the words. */
  children?: ReactNode
}

/** Takes selected words into a new Note, or to the agent. */
export const QuoteBar = ({ place, onQuote, agent, onAsk, children }: QuoteBarProps) => (
  <SelectionBar top={place.top} left={place.left}>
    <Button
      kind="quiet"
      small
      icon="comment"
      shortcut="H"
      title="Quote the selected words in a new note (H)"
      onClick={onQuote}
    >
      Note
    </Button>
    {children}
    <AskAgentButton agent={agent} shortcut="a" onAsk={onAsk} />
  </SelectionBar>
)
