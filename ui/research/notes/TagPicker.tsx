/*
 * A combobox that finds a code by typing and hands its id to the parent, or hands over a typed
 * name to create. The text, the open state and the marked option are kept here, and the options
 * are worked out from them at each render. Keys go through `act`, which says whether it used them;
 * Enter and a choice in the list both end in `choose`.
 */
import { type KeyboardEvent, type Ref, useId, useState } from 'react'
import type { Code } from '../../../core/records/model/records'
import { useAsOpened } from '../../kit/use-as-opened'
import { CodeOptions, optionId } from './CodeOptions'
import { codeOptions, firstOption } from './code-options'

interface TagPickerProps {
  ref?: Ref<HTMLInputElement>
  codes: readonly Code[]
  /** Ids of tags that are on already. */
  applied: readonly string[]
  /** What the digits reach while the field is empty. */
  quick: readonly Code[]
  onPick(id: string): void
  onCreate(name: string): void
}

/** The field that puts codes on an open Note. */
export function TagPicker({ ref, codes, applied, quick, onPick, onCreate }: TagPickerProps) {
  const list = useId()
  const [text, setText] = useState('')
  const [open, setOpen] = useState(false)
  /** The option that the researcher went to. */
  const [marked, mark] = useState<number | null>(null)
  const offered = useAsOpened(codes, open ? text : null)
  const options = codeOptions(offered, applied, text)
  // Until the researcher goes to an option, a suggested one is active. `??` keeps a marked index
  // of 0.
  const active = marked ?? firstOption(offered, options, text)
  const shown = open && options.length > 0

  // The mark is an index into the old options, so new text has to clear it or it could point at
  // another code.
  const type = (next: string) => {
    setText(next)
    mark(null)
    setOpen(true)
  }
  const choose = (index: number) => {
    const option = options[index]
    if (!option) return
    // Clears the field but leaves the list open, ready for the next tag.
    type('')
    if ('code' in option) onPick(option.code.id)
    else onCreate(option.create)
  }

  /** False leaves the key to the field. */
  const act = ({ key, currentTarget }: KeyboardEvent<HTMLInputElement>): boolean => {
    // Digits are shortcuts only in an empty field: 3 picks `quick[2]`. With two quick codes, 3
    // finds nothing and is typed as text, as is any digit after the first character.
    const digit = text === '' && /^[1-9]$/.test(key) ? quick[Number(key) - 1] : undefined
    // The order of the tests matters. ArrowDown opens a closed list before it moves the mark, and
    // Escape first clears the text and leaves the field only on the next press.
    if (digit) onPick(digit.id)
    else if (key === 'ArrowDown' && !open) setOpen(true)
    else if (key === 'ArrowDown') mark(Math.min(active + 1, options.length - 1))
    else if (key === 'ArrowUp') mark(Math.max(active - 1, 0))
    else if (key === 'Enter' && text.trim()) choose(active)
    else if (key === 'Escape' && text) type('')
    else if (key === 'Enter' || key === 'Escape') currentTarget.blur()
    else return false
    return true
  }

  return (
    <span className="qm-tag-picker qm-popover-anchor">
      <input
        ref={ref}
        className="qm-field"
        value={text}
        placeholder="Add tag (T) · 1–9 quick tags"
        aria-label="Add a tag"
        role="combobox"
        aria-expanded={shown}
        aria-controls={list}
        aria-activedescendant={shown && options[active] ? optionId(list, active) : undefined}
        onChange={(event) => type(event.target.value)}
        onBlur={() => setOpen(false)}
        onKeyDown={(event) => {
          const free = !event.metaKey && !event.ctrlKey && !event.altKey
          // Shortcuts with a modifier pass through, and so do keys of an input method, where Enter
          // confirms a word and must not choose a tag.
          if (!free || event.nativeEvent.isComposing || !act(event)) return
          event.preventDefault()
          // Keeps a key used here from also setting off key handlers further up the page.
          event.stopPropagation()
        }}
      />
      {shown && (
        <CodeOptions id={list} options={options} active={active} onChoose={choose} onHover={mark} />
      )}
    </span>
  )
}
