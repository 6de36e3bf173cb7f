import { decode } from '../../base/character-references'
import { TranscriptFormatError, type TranscriptSegment } from '../../sessions/model/transcript'
import { expectedTimeLine, RANGE_LINE, timeRange } from './clock-time'
import { type DraftLine, finish, withoutBlankRuns } from './drafts'
import { type Spoken, withSpeaker } from './speaker-name'

interface Block {
  lines: string[]
  /** Of its first line, from 1. */
  number: number
}

export const cueLines = (text: string): string[] => text.split(/\r\n|\r|\n/)

const hasArrow = (line: string | undefined): boolean => line?.includes('-->') ?? false

/**
 * Runs of lines between empty ones. A line of blanks is a cue without words in
 * automatic captions; it only ends a block when the next cue begins behind it.
 */
function blocksOf(text: string): Block[] {
  const lines = cueLines(text)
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

/** Some programs leave out the empty line between two cues. */
const beginsCue = (line: string, block: Block): boolean =>
  RANGE_LINE.test(line.trim()) && !isComment(block) && block.lines.some((each) => hasArrow(each))

/** Takes the next cue's number off the end of a block whose own cue has one. */
function takeNumber({ lines }: Block): string[] {
  const timeLine = lines.findIndex(hasArrow)
  const isNumbered = isNumber(lines[timeLine - 1]) && lines.length > timeLine + 1
  return isNumbered && isNumber(lines.at(-1)) ? lines.splice(-1) : []
}

/** The text after a WebVTT voice tag or a `Name:` before it. */
function cueText(lines: string[]): Spoken {
  const written = lines.join(' ')
  const voice = /<v(?:\.[^\s>]*)?\s+([^<>]*)>/.exec(written)?.[1]
  const plain = written
    .replace(/<[^<>]*>/g, '')
    // A tag that was cut off, but not the words of "I <3 it".
    .replace(/<\/?[a-z]*$/i, '')
    .replace(/\{\\[^{}]*\}/g, '')
  const text = withoutBlankRuns(decode(plain))
  return voice === undefined ? withSpeaker(text) : { speaker: decode(voice).trim() || null, text }
}

function cue({ lines, number }: Block, timeLine: number, separator: string): DraftLine {
  const times = timeRange(lines[timeLine] ?? '', number + timeLine, separator)
  const { speaker, text } = cueText(lines.slice(timeLine + 1))
  return { ...times, speaker, text: [text] }
}

export const startsWebVtt = (line: string): boolean => /^WEBVTT(?:\s|$)/.test(line)

export function parseWebVtt(text: string): TranscriptSegment[] {
  if (!startsWebVtt(cueLines(text)[0] ?? ''))
    throw new TranscriptFormatError('Line 1: a WebVTT file starts with WEBVTT.')
  const [header, ...blocks] = blocksOf(text)
  const cues = blocks
    .filter((block) => !isComment(block))
    .map((block) => {
      const timeLine = block.lines.slice(0, 2).findIndex(hasArrow)
      if (timeLine < 0)
        throw new TranscriptFormatError(
          `Line ${block.number}: a cue needs a time line like 00:00:01.000 --> 00:00:04.000.`,
        )
      return cue(block, timeLine, '.')
    })
  // Some programs leave out the empty line between the header and the first cue.
  const inHeader = header!.lines.findIndex(hasArrow)
  if (inHeader > 0) cues.unshift(cue(header!, inHeader, '.'))
  if (cues.length === 0) throw new TranscriptFormatError('It has no cues.')
  return finish(cues)
}

export function parseSrt(text: string): TranscriptSegment[] {
  const cues = blocksOf(text).map((block) => {
    const timeLine = isNumber(block.lines[0]) ? 1 : 0
    if (!hasArrow(block.lines[timeLine])) throw expectedTimeLine(block.number + timeLine, ',')
    return cue(block, timeLine, ',')
  })
  if (cues.length === 0) throw new TranscriptFormatError('It has no subtitles.')
  return finish(cues)
}
