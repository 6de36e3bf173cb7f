import { TranscriptFormatError } from '../../../sessions/model/transcript'
import { expectedTimeLine, RANGE_LINE } from '../lines/clock-time'

export interface Cue {
  block: Block
  timeLine: number
}

interface Block {
  lines: string[]
  /** Of its first line, from 1. */
  number: number
}

export const writtenLines = (text: string): string[] => text.split(/\r\n|\r|\n/)

const hasArrow = (line: string | undefined): boolean => line?.includes('-->') ?? false

/**
 * Runs of lines between empty ones. A line of blanks is a cue without words in
 * automatic captions; it only ends a block when the next cue begins behind it.
 */
function blocksOf(text: string): Block[] {
  const lines = writtenLines(text)
  const blocks: Block[] = []
  let block: Block | null = null
  for (const [index, line] of lines.entries()) {
    const [next, second] = [lines[index + 1], lines[index + 2]]
    const isBlank = line.trim() === ''
    const isEnd = line === '' || (isBlank && (hasArrow(next) || (next !== '' && hasArrow(second))))
    if (isEnd) block = null
    else if (block && beginsCue(line, block)) {
      const own = takeNumber(block)
      block = { lines: [...own, line.trim()], number: index + 1 - own.length }
      blocks.push(block)
    } else if (block) block.lines.push(line.trim())
    else if (!isBlank) {
      block = { lines: [line.trim()], number: index + 1 }
      blocks.push(block)
    }
  }
  return blocks
}

const isNumber = (line: string | undefined): boolean => /^\d+$/.test(line ?? '')

const isComment = ({ lines }: Block): boolean => /^(?:NOTE|STYLE|REGION)(?:\s|$)/.test(lines[0]!)

/** Of another file, where somebody put two into one. */
const isHeader = ({ lines }: Block): boolean => startsWebVtt(lines[0]!) && !lines.some(hasArrow)

/** Some programs leave out the empty line between two cues. */
const beginsCue = (line: string, block: Block): boolean =>
  RANGE_LINE.test(line.trim()) && !isComment(block) && block.lines.some((each) => hasArrow(each))

/** Takes the next cue's number off the end of a block whose own cue has one. */
function takeNumber({ lines }: Block): string[] {
  const timeLine = lines.findIndex(hasArrow)
  const isNumbered = isNumber(lines[timeLine - 1]) && lines.length > timeLine + 1
  return isNumbered && isNumber(lines.at(-1)) ? lines.splice(-1) : []
}

export const startsWebVtt = (line: string): boolean => /^WEBVTT(?:\s|$)/.test(line)

export function webVttCues(text: string): Cue[] {
  if (!startsWebVtt(writtenLines(text)[0] ?? ''))
    throw new TranscriptFormatError('Line 1: a WebVTT file starts with WEBVTT.')
  const [header, ...blocks] = blocksOf(text)
  const cues = blocks
    .filter((block) => !isComment(block) && !isHeader(block))
    .map((block): Cue => {
      const timeLine = block.lines.slice(0, 2).findIndex(hasArrow)
      if (timeLine < 0)
        throw new TranscriptFormatError(
          `Line ${block.number}: a cue needs a time line like 00:00:01.000 --> 00:00:04.000.`,
        )
      return { block, timeLine }
    })
  // Some programs leave out the empty line between the header and the first cue.
  const inHeader = header!.lines.findIndex(hasArrow)
  if (inHeader > 0) cues.unshift({ block: header!, timeLine: inHeader })
  if (cues.length === 0) throw new TranscriptFormatError('It has no cues.')
  return cues
}

export function srtCues(text: string): Cue[] {
  const cues = blocksOf(text).map((block): Cue => {
    const timeLine = isNumber(block.lines[0]) ? 1 : 0
    if (!hasArrow(block.lines[timeLine])) throw expectedTimeLine(block.number + timeLine, ',')
    return { block, timeLine }
  })
  if (cues.length === 0) throw new TranscriptFormatError('It has no subtitles.')
  return cues
}
