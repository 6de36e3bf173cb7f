import { useState } from 'react'
import { unreadableText } from '../../core/kernel/model/unreadable-files'
import { type Quillmoor, quillmoorTelling } from '../bridge/quillmoor'
import { useBriefNotice } from './BriefNotice'
import { Button } from './Button'
import './export-menu.css'
import { Icon } from './icons/Icon'
import { Popover } from './Popover'
import { useWork } from './use-work'

export interface ExportAction {
  label: string
  hint: string
  /**
   * Gives what to say once it is done; nothing when the researcher changed their mind. Asks through
   * what it is given, so that files that couldn't be read are told too.
   */
  run(quillmoor: Quillmoor): Promise<string | null>
}

interface ExportMenuProps {
  actions: readonly ExportAction[]
  title: string
  /** Stands at the menu's foot. */
  note?: string
  /** It is what its view is for. */
  primary?: boolean
  onError(problem: unknown): void
}

/** Ways to give something to others. */
export function ExportMenu({ actions, title, note, primary = false, onError }: ExportMenuProps) {
  const [open, setOpen] = useState(false)
  const [busy, run] = useWork(onError)
  const [notice, say] = useBriefNotice()
  /** Also once the notice is gone. */
  const [last, setLast] = useState<string | null>(null)
  const choose = (action: ExportAction) => {
    setOpen(false)
    run(async () => {
      const missing = new Set<string>()
      const teller = quillmoorTelling((files) => {
        for (const file of files) missing.add(unreadableText(file))
      })
      const done = await action.run(teller)
      if (done) say([done, ...missing].join(' '))
      if (done) setLast(done)
    })
  }
  return (
    <Popover
      open={open}
      onClose={() => setOpen(false)}
      label="Export"
      role="menu"
      className="qm-export-menu"
      trigger={
        <>
          <Button
            small
            kind={primary ? 'primary' : 'filled'}
            disabled={busy}
            title={title}
            aria-haspopup="menu"
            aria-expanded={open}
            onClick={() => setOpen(!open)}
          >
            {busy ? 'Exporting…' : 'Export'} <Icon name="chevron-down" size={14} />
          </Button>
          {notice}
        </>
      }
    >
      {actions.map((action) => (
        <button
          key={action.label}
          type="button"
          role="menuitem"
          className="qm-menu-item"
          onClick={() => choose(action)}
        >
          <span>
            {action.label}
            <small>{action.hint}</small>
          </span>
        </button>
      ))}
      {note && <p className="qm-quiet-text">{note}</p>}
      {last && <p className="qm-quiet-text qm-selectable">{last}</p>}
    </Popover>
  )
}

/** Names a saved file, and the folder where it is. */
export function savedText(path: string | null): string | null {
  const [, folder, name] = /^(.*)[\\/]([^\\/]+)$/.exec(path ?? '') ?? []
  return path && `Saved ${name ?? path}${folder ? ` in ${folder}` : ''}.`
}
