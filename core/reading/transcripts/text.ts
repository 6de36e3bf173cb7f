import type { ParsedTranscript, TranscriptFormat } from '../../sessions/model/transcript'
import { withAsidesApart } from './around/asides'
import { withoutBullets } from './around/bullets'
import { withClosingAside } from './around/closing-lines'
import { withHeadingsAside } from './around/headings-between'
import { insetLines, withInsetSaid } from './around/inset-lines'
import { withoutLineNumbers } from './around/line-numbers'
import { withLettersInNames, withoutLetters } from './forms/names-without-letters'
import { withTurnsApart } from './forms/turns-in-line'
import { inUsualForm } from './forms/usual-form'
import { withNamesBeside } from './lines/named-line'
import { withPlainSigns } from './lines/plain-signs'
import { timedSegments } from './segments/timed-segments'
import { untimedSegments } from './segments/untimed-segments'
import { withOwnNames, withPlainNames } from './speakers/plain-names'
import { startsWebVtt, writtenLines } from './subtitles/cues'
import { parseWebVtt } from './subtitles/subtitles'

/**
 * Lines of text in any of the ways people write who said what, and when. Each step changes the lines to what the
 * next one knows; words and names have their own signs back at the end. In a part of a transcript, in whose others
 * `known` speak, one line with a name is enough to tell that people speak.
 */
export function parseTranscriptText(
  text: string,
  format: TranscriptFormat,
  known?: ReadonlySet<string>,
): ParsedTranscript {
  const written = text.replace(/^\ufeff/, '')
  if (startsWebVtt(writtenLines(written)[0]!.trim()))
    return { format, timed: true, segments: parseWebVtt(written) }
  const own = withClosingAside(withLettersInNames(withTurnsApart(writtenLines(written))))
  // What stands before the names: numbers, bullets, rare signs
  const inset = insetLines(own)
  const signs = withPlainSigns(withoutBullets(withoutLineNumbers(withInsetSaid(own, inset))))
  // `[0:05] Ana: words`, and who speaks for certain
  const usual = inUsualForm(signs.lines)
  const speakers = new Set([...usual.speakers, ...(known ?? [])])
  // Of all that stands before a colon, who speaks
  const plain = withPlainNames(withHeadingsAside(usual.lines, speakers, inset), speakers)
  const lines = withNamesBeside(plain.lines, plain.speakers)
  const timed = timedSegments(lines, plain.speakers)
  const segments = withOwnNames(timed ?? untimedSegments(lines, known !== undefined), {
    asWritten: (text) => withoutLetters(signs.asWritten(plain.asWritten(text))),
  })
  return { format, timed: timed !== null, segments: withAsidesApart(segments, timed !== null) }
}
