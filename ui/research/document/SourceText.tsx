import { memo, useDeferredValue, useEffect, useMemo, useRef } from 'react'
import type { SourceFormat } from '../../../core/reading/model/formats'
import type { InlineRun } from '../../../core/records/model/inline-runs'
import type { MarkdownBlock } from '../../../core/records/model/markdown-blocks'
import { paragraphsOf, rangeOfRuns, runRange } from '../../../core/records/model/markdown-blocks'
import type { Passages, Range } from '../../../core/records/model/passages'
import type { Code, Note, SourceAnchor } from '../../../core/records/model/records'
import { keepEqual } from '../../kit/keep-equal'
import { scrollToMiddle } from '../../kit/scroll-motion'
import type { AgentBridge } from '../../kit/view'
import { listMarkers } from '../kit/list-markers'
import { MarkdownElement } from '../kit/MarkdownElement'
import { QuoteBar } from '../kit/QuoteBar'
import { withRunMarks } from '../kit/RunPieces'
import { useSelectedWords } from '../kit/use-selected-words'
import { cutAtMarks, type Mark } from '../notes/cut-at-marks'
import { hasSelectedWords, NoteMark, pressedNote } from '../notes/NoteMark'
import { type CodesById, codesById } from '../notes/tags'
import { marksByBlock } from './block-marks'
import { keepsLines } from './own-lines'
import { PARAGRAPH, paragraphProps, rangeOfParagraph } from './paragraph-element'
import { type PassageSelection, readPassage } from './passage-selection'

export type PassageNote = Note & { anchor: SourceAnchor }

interface SourceTextProps {
  passages: Passages
  format: SourceFormat
  /** Those whose passage is in the text, in its order. */
  notes: readonly PassageNote[]
  codes: readonly Code[]
  /** Id of the open Note. */
  selected: string | null
  /** The paragraph last pressed. */
  cursor: Range | null
  agent: AgentBridge
  onSelection(selection: PassageSelection | null): void
  onCursor(paragraph: Range): void
  onOpenNote(note: Note): void
  onQuote(): void
  onAsk(): void
}

/**
 * A Document to read, with its Notes marked. Every piece of text knows its
 * place in the file, so that selected words become an exact passage.
 */
export function SourceText(props: SourceTextProps) {
  const { passages, format, notes, codes, selected, cursor, agent } = props
  const { blocks } = passages
  const box = useRef<HTMLDivElement>(null)
  const words = useSelectedWords(box, (box) => readPassage(box, passages), props.onSelection)
  const byId = useMemo(() => codesById(codes), [codes])
  const markers = useMemo(() => listMarkers(blocks), [blocks])
  const parts = useMemo(() => partsOf(blocks), [blocks])
  const hasOwnLines = useMemo(() => keepsLines(blocks, format), [blocks, format])
  const first = useMemo(() => blocks.findIndex(runRange), [blocks])
  // A long text shows its beginning at once, and the rest while somebody looks at that.
  const isWhole = useDeferredValue(true, selected !== null)
  const marks = useBlockMarks(blocks, notes)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the Note's passage may come with the rest
  useEffect(() => {
    if (!selected) return
    const mark = box.current?.querySelector(`[data-notes~="${CSS.escape(selected)}"]`)
    if (mark) scrollToMiddle(mark)
  }, [selected, isWhole])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys N and H do the same
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys N and H do the same
    <div
      ref={box}
      className="qm-selectable qm-source-text"
      onClick={(event) => {
        const pressed = pressedNote(event)
        const note = pressed && notes.find(({ id }) => id === pressed)
        if (note) return props.onOpenNote(note)
        const paragraph = (event.target as Element).closest<HTMLElement>(PARAGRAPH)
        if (paragraph && !hasSelectedWords()) props.onCursor(rangeOfParagraph(paragraph))
      }}
    >
      {(isWhole ? parts : parts.slice(0, FIRST_PARTS)).map((part) => (
        <div
          key={part.from}
          className="qm-markdown"
          style={{ containIntrinsicHeight: part.height }}
        >
          {part.blocks.map((block, index) => {
            const at = part.from + index
            const own = marks[at] ?? NO_MARKS
            const isHere =
              cursor !== null && block.start <= cursor.start && cursor.start < block.end
            const current = isHere ? paragraphAt(block, cursor.start) : null
            return (
              <Block
                key={block.start}
                block={block}
                marker={markers[at]}
                hasOwnLines={hasOwnLines(block)}
                marks={own}
                codes={byId}
                selected={own.some(({ note }) => note.id === selected) ? selected : null}
                current={current}
                entry={!cursor && at === first ? paragraphAt(block, block.start) : current}
              />
            )
          })}
        </div>
      ))}
      {words && (
        <QuoteBar place={words} onQuote={props.onQuote} agent={agent} onAsk={props.onAsk} />
      )}
    </div>
  )
}

const NO_MARKS: readonly Mark[] = []

/** Where the paragraph begins that a place in a block is in. */
function paragraphAt(block: MarkdownBlock, offset: number): number | null {
  const paragraphs = paragraphsOf(block)
  return (paragraphs.findLast(({ start }) => start <= offset) ?? paragraphs[0])?.start ?? null
}

const PART = 40
const FIRST_PARTS = 2

/** The browser lays out only the parts near the window, and takes the others' heights from here. */
function partsOf(blocks: readonly MarkdownBlock[]) {
  const parts = []
  for (let from = 0; from < blocks.length; from += PART) {
    const part = blocks.slice(from, from + PART)
    const length = part.at(-1)!.end - part[0]!.start
    parts.push({
      from,
      blocks: part,
      height: `auto ${Math.round(length * 0.36 + part.length * 12)}px`,
    })
  }
  return parts
}

/** What didn't change stays the same, so that only the paragraphs of new Notes are drawn again. */
function useBlockMarks(blocks: readonly MarkdownBlock[], notes: readonly PassageNote[]) {
  const last = useRef<Record<number, Mark[]>>({})
  return useMemo(() => {
    const marks = notes.map((note) => ({ note, start: note.anchor.start, end: note.anchor.end }))
    last.current = keepEqual(last.current, marksByBlock(blocks, marks))
    return last.current
  }, [blocks, notes])
}

interface BlockProps {
  block: MarkdownBlock
  marker: string | undefined
  hasOwnLines: boolean
  marks: readonly Mark[]
  codes: CodesById
  selected: string | null
  /** Where the marked paragraph begins, if it is in here. */
  current: number | null
  /** The same for that to which Tab leads, and from which the arrows lead on. */
  entry: number | null
}

const Block = memo(function Block(props: BlockProps) {
  const { block, marker, current, entry } = props
  const asParagraph = (range: Range | undefined) => range && paragraphProps(range, current, entry)
  const isTable = block.kind === 'table'
  return (
    <MarkdownElement
      block={block}
      marker={marker}
      data-own-lines={props.hasOwnLines || undefined}
      {...(!isTable && asParagraph(runRange(block)))}
      row={(cells) => ({ ...asParagraph(rangeOfRuns(cells.flat())) })}
      render={(runs) => runs.map((run) => <RunText key={run.start} run={run} {...props} />)}
    />
  )
})

/** A run of text, cut where Notes begin and end. */
function RunText({
  run,
  marks,
  codes,
  selected,
}: Pick<BlockProps, 'marks' | 'codes' | 'selected'> & { run: InlineRun }) {
  const pieces = cutAtMarks(run.start, run.start + run.text.length, marks)
  return withRunMarks(
    run,
    pieces.map(({ start, end, marks }) => {
      const text = run.text.slice(start - run.start, end - run.start)
      return marks.length === 0 ? (
        <span key={start} data-s={start}>
          {text}
        </span>
      ) : (
        <NoteMark key={start} data-s={start} marks={marks} codes={codes} selected={selected}>
          {text}
        </NoteMark>
      )
    }),
  )
}
