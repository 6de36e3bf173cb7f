import { ActionPanel, type ActionPanelProps } from './ActionPanel'

/** Asks once more before something goes. */
export const ConfirmPanel = ({
  question,
  ...panel
}: { question: string } & Omit<ActionPanelProps, 'children' | 'danger' | 'title'>) => (
  <ActionPanel danger {...panel}>
    <p>{question}</p>
  </ActionPanel>
)
