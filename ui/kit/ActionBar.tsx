import type { ReactNode } from 'react'
import './action-bar.css'
import { AgentGlyph } from './AgentGlyph'
import { Button } from './Button'
import type { ViewProps } from './view'

/** A request to the agent that is made often. */
export interface QuickRequest {
  label: string
  /** Why it can't be made now. */
  missing?: string
  run(): void
}

/** The row over a view: its own buttons, then the way to the file or folder behind it. */
export const ActionBar = ({
  file,
  folder = false,
  quick = [],
  onOpenFile,
  onCommand,
  children,
}: {
  /** Workspace path. */
  file: string
  folder?: boolean
  quick?: readonly QuickRequest[]
  children?: ReactNode
} & Pick<ViewProps, 'onOpenFile' | 'onCommand'>) => (
  <div className="qm-action-bar" role="toolbar" aria-label="Actions">
    {children}
    {quick.map(({ label, missing, run }) => (
      <Button key={label} small disabled={missing !== undefined} title={missing} onClick={run}>
        <AgentGlyph /> {label}
      </Button>
    ))}
    <Button
      kind="quiet"
      small
      className="qm-action-bar-file"
      title={folder ? `Show ${file} in Files` : `Open ${file} as text`}
      onClick={() => (folder ? onCommand('files.reveal', file) : onOpenFile(file))}
    >
      Open as file
    </Button>
  </div>
)
