/*
 * Shows the lines of an R session as a log that scrolls along, with a field below that sends typed
 * code to the same session. The lines, the running flag and the means to run and clear all come
 * from `session`; what is kept here is only the text being typed and the earlier entries. The log
 * scrolls to its end both when a line comes and when the content placed at its end changes size.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { withKeys } from '../../desktop/keys'
import { Button } from '../../kit/Button'
import './console.css'
import { shownLine } from './console-text'
import type { ShownRSession } from './use-r-session'
import { useRecall } from './use-recall'

/**
 * The field grows with its text up to this limit: 3 lines give 3 rows, 9 lines give 6.
 */
const MOST_ROWS = 6

interface ConsoleProps {
  session: ShownRSession
  /** Why nothing can run here. */
  disabled: string | null
  /** Stands at the log's end. */
  children?: ReactNode
}

/** What ran in the Analysis's own R, and a line to type more. */
export function Console({ session, disabled, children }: ConsoleProps) {
  const { lines, running, run, clear } = session
  const log = useRef<HTMLDivElement>(null)
  const end = useRef<HTMLDivElement>(null)
  const follow = () => log.current?.scrollTo({ top: log.current.scrollHeight })
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows what comes
  useEffect(() => {
    // Depends on the last line's key and on `running`, so a render that brings neither leaves the
    // log where somebody scrolled it.
    follow()
  }, [lines.at(-1)?.key, running])
  // What stands at the end asks R first, and shows later.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the log stays the same
  useEffect(() => {
    if (!end.current) return
    // The children can grow without a new line, which the effect above would not notice. Watching
    // their box scrolls them into sight, and the observer is dropped on unmounting.
    const observer = new ResizeObserver(follow)
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [])
  // The reason why nothing can run goes before whatever the session says.
  const state = disabled ?? stateLine(session)
  return (
    <section className="qm-console" aria-label="Console">
      <header>
        <h2>Console</h2>
        <span className="qm-quiet-text qm-cut" title={state}>
          {state}
        </span>
        <Button
          kind="quiet"
          small
          title="Clear the console and Scratch (R keeps what it holds)"
          disabled={lines.length === 0}
          onClick={clear}
        >
          Clear
        </Button>
      </header>
      <div ref={log} className="qm-console-log" role="log" aria-live="polite">
        {lines.length === 0 && !running && (
          <p className="qm-quiet-text">
            {withKeys(
              '⌘↵ runs the line or selection in this Analysis’s own R session, with the helper loaded. What you run here is scratch: only Run all saves outputs.',
            )}
          </p>
        )}
        {lines.map((line) => (
          <pre key={line.key} className={`qm-console-${line.kind}`}>
            {shownLine(line)}
          </pre>
        ))}
        {running && <pre className="qm-console-note">Running…</pre>}
        <div ref={end}>{children}</div>
      </div>
      <ConsoleInput disabled={disabled !== null} onRun={(code) => run({ code })} />
    </section>
  )
}

/**
 * A session that is off but has something running is already shown as starting, so the order of
 * the tests matters: the second line would otherwise call it not started.
 */
function stateLine({ state: { state, version }, running }: ShownRSession): string {
  if (state === 'starting' || (state === 'off' && running)) return 'Starting R…'
  if (state === 'off') return withKeys('Not started: ⌘↵ in the script, or type below')
  return `R ${version ?? ''}${running ? ' · running…' : ''}`
}

function ConsoleInput({ disabled, onRun }: { disabled: boolean; onRun(code: string): void }) {
  const [text, setText] = useState('')
  const recall = useRecall()
  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // While an input method is composing, Enter and the arrows belong to it and must not send or
    // recall anything.
    if (event.nativeEvent.isComposing) return
    const { value, selectionStart, selectionEnd } = event.currentTarget
    // Shift with Enter falls through and makes a new line, as the field does by itself.
    if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault()
      const code = text.trim()
      // The default is already prevented, so Enter on blank text does nothing at all.
      if (!code || disabled) return
      // The trimmed code is what is kept, and also what is run.
      recall.keep(code)
      setText('')
      onRun(code)
      return
    }
    // With Shift they select, with others they go far.
    if (event.shiftKey || event.altKey || event.ctrlKey || event.metaKey) return
    // Arrows recall only at the edge of the text: Up on its first line, Down on its last. In a
    // text of two lines with the caret in the second, a line break stands before the caret, so Up
    // gives null and moves the caret as usual.
    const step =
      event.key === 'ArrowUp' && !value.slice(0, selectionStart).includes('\n')
        ? 1
        : event.key === 'ArrowDown' && !value.slice(selectionEnd).includes('\n')
          ? -1
          : null
    if (!step) return
    const entry = recall.step(step, value)
    // With no entry to show, the key keeps its normal effect and the text stays.
    if (entry === null) return
    event.preventDefault()
    setText(entry)
  }
  return (
    <label className="qm-console-input">
      <span aria-hidden="true">&gt;</span>
      <textarea
        aria-label="R code to run"
        placeholder={disabled ? '' : 'Type R and press Return'}
        spellCheck={false}
        disabled={disabled}
        rows={Math.min(MOST_ROWS, text.split('\n').length)}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={onKeyDown}
      />
    </label>
  )
}
