/*
 * Draws a transcript in blocks of lines, where a block that is neither near nor needed is only an
 * empty box of about the right height. Each block decides for itself whether to show its lines,
 * and hands each line only its own marks. Blocks and lines are memoized, so props that keep their
 * identity spare the rest of a long transcript a new drawing.
 */
import { memo, useRef } from 'react'
import { clock } from '../../../core/base/time'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { useNear } from '../kit/use-near'
import type { CodesById } from '../notes/tags'
import { MarkedText } from './MarkedText'
import type { LineMark } from './transcript-marks'

interface LinesProps {
  segments: readonly TranscriptSegment[]
  /** By the line's index. */
  marks: Readonly<Record<number, readonly LineMark[]>>
  /** Lines that must be there, wherever the others are. */
  needed: readonly number[]
  codes: CodesById
  /** Id of the open Note. */
  selected: string | null
  timed: boolean
  seekable: boolean
}

/** Lines come into the page in blocks, once they are near: hours of talk open at once. */
const BLOCK = 40

export const Lines = ({ needed, ...lines }: LinesProps) =>
  Array.from({ length: Math.ceil(lines.segments.length / BLOCK) }, (_, block) => (
    <Block
      // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
      key={block}
      {...lines}
      from={block * BLOCK}
      needed={needed.some((line) => Math.floor(line / BLOCK) === block)}
    />
  ))

interface BlockProps extends Omit<LinesProps, 'needed'> {
  from: number
  needed: boolean
}

const Block = memo(function Block({
  from,
  needed,
  segments,
  marks,
  selected,
  ...look
}: BlockProps) {
  const element = useRef<HTMLDivElement>(null)
  const near = useNear(element)
  // The last block may be shorter, as `slice` stops at the end.
  const lines = segments.slice(from, from + BLOCK)
  // A hidden block keeps a guessed height so that the scrollbar stays roughly right. A text of 100
  // characters counts as three rows: 28 + 24 × 3 = 100 pixels.
  const shown = near || needed
  return (
    <div ref={element} style={shown ? undefined : { height: sum(lines.map(guessHeight)) }}>
      {shown &&
        lines.map((segment, at) => {
          // Marks are kept by the index in the whole transcript, so the place in the block is
          // added to `from`. The open Note's id goes only to lines that it marks; for the others
          // `selected` stays null, and opening another Note doesn't redraw them.
          const own = marks[from + at] ?? NO_MARKS
          return (
            <Line
              // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
              key={at}
              index={from + at}
              segment={segment}
              marks={own}
              selected={own.some(({ note }) => note.id === selected) ? selected : null}
              {...look}
            />
          )
        })}
    </div>
  )
})

/**
 * One shared array, since a new `[]` at each drawing would defeat the `memo` of `Line`.
 */
const NO_MARKS: readonly LineMark[] = []

/** Pixels, roughly. */
const guessHeight = ({ text }: TranscriptSegment) => 28 + 24 * Math.ceil(text.length / 44)

const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0)

interface LineProps extends Pick<LinesProps, 'codes' | 'selected' | 'timed' | 'seekable'> {
  index: number
  segment: TranscriptSegment
  marks: readonly LineMark[]
}

const Line = memo(function Line(props: LineProps) {
  const { index, segment, marks, codes, selected, timed, seekable } = props
  const { start, speaker, text } = segment
  return (
    <div
      className="qm-line"
      data-line={index}
      tabIndex={-1}
      title={seekable ? `Play from ${clock(start)}` : undefined}
    >
      {timed && <span className="qm-line-time">{clock(start)}</span>}
      <span className="qm-line-speaker">{speaker}</span>
      <p data-text>
        <MarkedText text={text} marks={marks} codes={codes} selected={selected} />
      </p>
    </div>
  )
})
