import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react'
import { useKeys } from '../../desktop/use-desktop'
import { Dialog } from '../../kit/Dialog'
import { Icon } from '../../kit/icons/Icon'
import { useAsOpened } from '../../kit/use-as-opened'
import { type FileIndex, findEntries, type PaletteEntry } from './find-entries'
import './palette.css'

interface PaletteProps {
  commands: readonly PaletteEntry[]
  files: FileIndex
  onOpenFile(path: string): void
  onClose(): void
}

/** One box for every command and every file. */
export function CommandPalette({ onOpenFile, onClose, ...now }: PaletteProps) {
  const { shortcutText } = useKeys()
  const [query, setQuery] = useState('')
  const [at, setAt] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  const commands = useAsOpened(now.commands, query)
  // They are read as it opens.
  const files = useAsOpened(now.files, now.files.paths.length > 0 ? query : null)

  const entries = useMemo(
    () => findEntries(query, { commands, files, onOpenFile }),
    [commands, files, onOpenFile, query],
  )

  // biome-ignore lint/correctness/useExhaustiveDependencies: each move of the mark scrolls to it
  useEffect(() => {
    list.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' })
  }, [at])

  const choose = (index: number) => {
    const entry = entries[index]
    if (!entry) return
    onClose()
    entry.run()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return
    const keys: Record<string, () => void> = {
      ArrowDown: () => setAt(Math.min(at + 1, entries.length - 1)),
      ArrowUp: () => setAt(Math.max(at - 1, 0)),
      Enter: () => choose(at),
      Escape: onClose,
    }
    const act = keys[event.key]
    if (!act) return
    event.preventDefault()
    act()
  }

  return (
    <Dialog label="Command palette" heading={null} className="qm-palette" onClose={onClose}>
      <div className="qm-palette-query">
        <Icon name="search" />
        <input
          data-autofocus
          role="combobox"
          aria-label="Command"
          aria-expanded="true"
          aria-controls="qm-palette-list"
          aria-activedescendant={entries[at] ? `qm-entry-${at}` : undefined}
          placeholder="Type a command or a file name"
          spellCheck={false}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value)
            setAt(0)
          }}
          onKeyDown={onKeyDown}
        />
      </div>
      <div ref={list} id="qm-palette-list" className="qm-palette-list" role="listbox">
        {entries.length === 0 && <p className="qm-quiet-text">No matches</p>}
        {entries.map(({ id, label, key, detail, file }, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are those of the field above
          // biome-ignore lint/a11y/useFocusableInteractive: the focus stays in the field above
          <div
            key={id}
            id={`qm-entry-${index}`}
            role="option"
            aria-selected={index === at}
            onMouseMove={() => setAt(index)}
            onClick={() => choose(index)}
          >
            <Icon name={file ? 'file' : 'terminal'} size={14} />
            <span className={file ? 'qm-mono qm-cut' : 'qm-cut'}>{label}</span>
            {detail && <span className="qm-quiet-text qm-cut">{detail}</span>}
            {key && <kbd>{shortcutText(key)}</kbd>}
          </div>
        ))}
      </div>
    </Dialog>
  )
}
