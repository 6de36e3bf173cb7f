import { turnOn } from './turn'

/** Stand for colons that are said, in a file that tells by other signs who speaks. */
const SAID_COLONS: Record<string, string> = { ':': '\ue000', '：': '\ue001' }

export const withSaidColons = (line: string): string =>
  line.replace(/:(?=\s|$)|：/g, (colon) => SAID_COLONS[colon]!)

export const withOwnColons = (text: string): string =>
  text.replaceAll(SAID_COLONS[':']!, ':').replaceAll(SAID_COLONS['：']!, '：')

/** Also those of times, and glued ones. */
export const withAllColonsSaid = (line: string): string =>
  line.replace(/[:：]/g, (colon) => SAID_COLONS[colon]!)

/** "The bus at 18:30 was late.", but not `<00:01.500>` */
export const withSaidTimeSigns = (line: string): string =>
  line.replace(/(?<=\d):(?=\d)(?![\d:.]*>)/g, SAID_COLONS[':']!)

/**
 * Where people take turns on the lines in `begun`, all other colons are said, but where one of the `speakers`
 * begins in another way. Above the first turn stand facts: "Interviewer: Max".
 */
export function withOthersSaid(
  lines: readonly string[],
  begun: ReadonlySet<number>,
  speakers: ReadonlySet<string>,
): string[] {
  const [first = 0] = begun
  const isTurn = (line: string, index: number) =>
    begun.has(index) || (index > first && speakers.has(turnOn(line, index)?.name ?? ''))
  return lines.map((line, index) => (isTurn(line, index) ? line : withSaidColons(line)))
}
