/*
 * Shows a folder's entries as a listbox and turns keys and mouse presses into selections. The
 * parent owns the selection and gets it as a list of names, whose last one is the entry that the
 * keys move from. Where a stretch began and the letters typed so far are kept in refs, since
 * nothing drawn depends on them.
 */
import { useEffect, useRef } from 'react'
import type { FolderEntry } from '../../app/bridge/channels/desktop'
import { formatBytes } from '../../core/base/text'
import { Icon } from '../kit/icons/Icon'

interface FileListProps {
  /** Empty until it is known. */
  folder: string
  entries: readonly FolderEntry[]
  /** Names. */
  selected: readonly string[]
  /**
   * Without it, Shift and Ctrl are ignored and each pick replaces the one before.
   */
  many: boolean
  onSelect(names: string[]): void
  /** A double click, or Return. */
  onOpen(entry: FolderEntry): void
  onUp(): void
}

/** Letters typed within this time are one word. */
const TYPING_MS = 800
const day = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' })

/** A folder's content, worked with like any desktop's: arrows, first letters, Return, Shift and Ctrl. */
export function FileList({
  folder,
  entries,
  selected,
  many,
  onSelect,
  onOpen,
  onUp,
}: FileListProps) {
  const list = useRef<HTMLDivElement>(null)
  const typed = useRef({ text: '', at: 0 })
  /** Where a stretch of selected entries began. */
  const anchor = useRef(0)
  // The entry picked last, which needn't be the lowest one; -1 when nothing is selected or the
  // name isn't among the entries.
  const last = entries.findIndex(({ name }) => name === selected.at(-1))

  // biome-ignore lint/correctness/useExhaustiveDependencies: another folder begins at its top
  useEffect(() => {
    // Both would otherwise outlive the folder, and a Shift stretch would start from an index that
    // belonged to the old one.
    anchor.current = 0
    typed.current = { text: '', at: 0 }
    list.current?.scrollTo(0, 0)
  }, [folder])
  useEffect(() => {
    if (last >= 0) list.current?.children[last]?.scrollIntoView({ block: 'nearest' })
  }, [last])

  // An index with no entry changes nothing, so callers may pass the -1 of a failed search or of an
  // empty folder.
  const select = (index: number, { stretch = false, toggle = false } = {}) => {
    const name = entries[index]?.name
    if (name === undefined) return
    if (many && stretch) {
      // With the anchor at 5 and `index` 2, this takes entries 2 to 5 and puts entry 2 last, so
      // the next Shift and arrow up goes on to 1. The anchor stays where it is, which lets a
      // stretch shrink again.
      const [from, to] = [anchor.current, index].sort((one, other) => one - other)
      const names = entries.slice(from, (to ?? index) + 1).map((entry) => entry.name)
      onSelect([...names.filter((other) => other !== name), name])
      return
    }
    anchor.current = index
    if (many && toggle && selected.includes(name))
      onSelect(selected.filter((other) => other !== name))
    else onSelect(many && toggle ? [...selected, name] : [name])
  }

  const typeLetter = (letter: string) => {
    const now = Date.now()
    // The time counts from the letter before: "r" and then "e" 300 ms later look for "re", but
    // after a full second for "e" alone.
    const text = now - typed.current.at < TYPING_MS ? typed.current.text + letter : letter
    typed.current = { text, at: now }
    select(entries.findIndex(({ name }) => name.toLowerCase().startsWith(text.toLowerCase())))
  }

  return (
    <div
      ref={list}
      role="listbox"
      aria-label="Files"
      aria-busy={!folder}
      aria-multiselectable={many}
      aria-activedescendant={last < 0 ? undefined : `qm-file-${last}`}
      tabIndex={0}
      className="qm-file-list"
      data-autofocus
      onKeyDown={(event) => {
        const { key, shiftKey: stretch } = event
        const command = event.ctrlKey || event.metaKey
        // With nothing selected `last` is -1, so both arrows begin at entry 0.
        if (key === 'ArrowDown') select(Math.min(last + 1, entries.length - 1), { stretch })
        else if (key === 'ArrowUp' && event.altKey) onUp()
        else if (key === 'ArrowUp') select(Math.max(last - 1, 0), { stretch })
        else if (key === 'Home') select(0, { stretch })
        else if (key === 'End') select(entries.length - 1, { stretch })
        else if (key === 'Backspace') onUp()
        else if (key === 'Enter' && entries[last]) onOpen(entries[last])
        else if (many && command && key.toLowerCase() === 'a')
          onSelect(entries.filter(({ folder }) => !folder).map(({ name }) => name))
        else if (key.length === 1 && !command && !event.altKey) typeLetter(key)
        else return
        // Reached only by keys that were used here; the rest, such as Tab, returned above and keep
        // what the browser does with them.
        event.preventDefault()
      }}
    >
      {entries.map((entry, index) => (
        <div
          key={entry.name}
          id={`qm-file-${index}`}
          role="option"
          tabIndex={-1}
          aria-selected={selected.includes(entry.name)}
          title={entry.name}
          onMouseDown={(event) => {
            // The list keeps the focus, and with it the keys.
            event.preventDefault()
            list.current?.focus()
            const toggle = event.ctrlKey || event.metaKey
            // With Shift and Ctrl both held the stretch wins, as `select` looks at it first.
            select(index, { stretch: event.shiftKey, toggle })
          }}
          onDoubleClick={() => onOpen(entry)}
        >
          <Icon name={entry.folder ? 'folder' : 'file'} size={14} />
          <span className="qm-cut">{entry.name}</span>
          <span>{entry.folder ? '' : formatBytes(entry.size)}</span>
          <span>{day.format(entry.modified)}</span>
        </div>
      ))}
      {folder && !entries.length && (
        // A list has to have something in it for whoever hears the page.
        <div role="option" tabIndex={-1} aria-disabled aria-selected={false}>
          <span className="qm-quiet-text">Nothing here to pick.</span>
        </div>
      )}
    </div>
  )
}
